/** Several people sign on one device. A number belongs to a name, and neither stays when the other is somebody else's. */

export interface Signer {
  number: string;
  name: string;
}

const lettersOf = (name: string) =>
  name
    .normalize('NFD')
    .replace(/[^\p{L}]/gu, '')
    .toLowerCase();

export const isSameName = (one: string, other: string) => lettersOf(one) === lettersOf(other);

/** A name is put right by one letter, or by a part that was missing or too much. Another person's differs in more. */
export function isCorrected(before: string, now: string) {
  let [one, other] = [lettersOf(before), lettersOf(now)];
  while (one && one[0] === other[0]) [one, other] = [one.slice(1), other.slice(1)];
  while (one && one.at(-1) === other.at(-1)) [one, other] = [one.slice(0, -1), other.slice(0, -1)];
  const isSwapped = one.length === 2 && one === other[1]! + other[0];
  return !one || !other || (one.length === 1 && other.length === 1) || isSwapped;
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
  // Where no name is known, the address stands in its place.
  const isStill = isShared
    ? isSameName(before.name, name)
    : before.name.includes('@') || isCorrected(before.name, name);
  return !before.name || isStill ? before.number : '';
}

/** Whether the name is known to be somebody's with another number. */
export function isAnothers(name: string, number: string, people: readonly Signer[]) {
  const namesakes = people.filter((person) => isSameName(person.name, name));
  return namesakes.length > 0 && namesakes.every((person) => person.number !== number);
}
