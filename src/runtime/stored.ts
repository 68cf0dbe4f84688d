import { placeOf } from './owner.ts';
import { readKey, removeKey, type Store, writeKey } from './storage.ts';
import { parseJson } from './text.ts';

/**
 * What screens keep on the device. All of them share about 5 MB, and unsent inspections wait here too.
 * A key that belongs to a company or a person gives each their own: see `owner.ts`.
 */

export const readStored = (key: string, store?: Store) => readKey(placeOf(key), store);

/** False when the browser did not take the value. */
export const writeStored = (key: string, value: string, store?: Store) => writeKey(placeOf(key), value, store);

export const removeStored = (key: string, store?: Store) => removeKey(placeOf(key), store);

/** Undefined when nothing readable is kept under the key. */
export const readStoredJson = (key: string) => parseJson(readStored(key));

/** The records of a stored list. Any of their fields may be missing; a list that cannot be read has none. */
export function readStoredRecords<T extends object>(key: string): Partial<T>[] {
  const records = readStoredJson(key);
  return Array.isArray(records) ? records.filter((record) => typeof record === 'object' && record !== null) : [];
}

/** A stored record. Any of its fields may be missing; one that cannot be read has none. */
export function readStoredRecord<T extends object>(key: string): Partial<T> {
  const record = readStoredJson(key);
  return typeof record === 'object' && record !== null && !Array.isArray(record) ? record : {};
}

/**
 * The one way to write a stored list. It is read anew first, for other windows write it too.
 * False when the device did not take the change: the list is then as it was, and the user has to be told.
 */
export function changeStoredList<T extends object>(key: string, change: (records: T[]) => readonly T[]): boolean {
  return setAsideUnreadable(key) && writeStored(key, JSON.stringify(change(readStoredRecords(key) as T[])));
}

/** What this version cannot read may still be somebody's work: it goes only once it lies somewhere else. */
function setAsideUnreadable(key: string) {
  const stored = readStored(key);
  if (!stored || Array.isArray(parseJson(stored))) return true;
  if (!writeStored(`${key}-unreadable-${Date.now()}`, stored)) return false;
  removeStored(key);
  return true;
}
