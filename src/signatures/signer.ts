import { isCorrected, isSameName } from '../people/records.ts';

/** Several people sign on one device. A number belongs to a name, and neither stays when the other is somebody else's. */

export interface Signer {
  number: string;
  name: string;
}

interface Device {
  /** Those who are asked to sign, and whoever is signed in. */
  people: readonly Signer[];
  /** On a phone of one's own nobody else signs, so a name that is put right keeps its number. */
  isShared: boolean;
}

/** The number for a name that has come to stand where `before` stood. Empty when it is nobody's, or one of two. */
export function numberFor(name: string, before: Signer, { people, isShared }: Device) {
  const numbers = people.filter((person) => isSameName(person.name, name)).map(({ number }) => number);
  if (numbers.includes(before.number)) return before.number;
  if (numbers.length > 0) return new Set(numbers).size === 1 ? numbers[0]! : '';
  if (isShared && before.name && !isSameName(before.name, name)) return '';
  // A link gives the number alone, and the list, which may come later, tells whose it is.
  const listed = isShared && people.find((person) => person.number === before.number)?.name;
  const whose = listed || before.name;
  // Where no name is known, the address stands in its place.
  return !whose || whose.includes('@') || isCorrected(whose, name) ? before.number : '';
}

/** Whether the name is known to be somebody's with another number. */
export function isAnothers(name: string, number: string, people: readonly Signer[]) {
  const namesakes = people.filter((person) => isSameName(person.name, name));
  return namesakes.length > 0 && namesakes.every((person) => person.number !== number);
}
