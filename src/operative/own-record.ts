import { pageUser } from '../runtime/owner.ts';
import { readStored, readStoredRecord, removeStored, writeStored } from '../runtime/stored.ts';

/**
 * A record on a device that several people share. It is shown only to whoever stored it, and the next person's record
 * does not destroy it: it moves aside, to a key with its owner's name.
 */
export function ownRecord<T extends object>(key: string) {
  const owner = pageUser();
  const keyAside = (of: string) => `${key}:${of}`;
  const inPlace = () => readStoredRecord<T & { storedBy: string }>(key);

  return {
    read(): Partial<T> {
      const record = inPlace();
      const isOwn = Object.keys(record).length > 0 && (record.storedBy ?? owner) === owner;
      return isOwn ? record : readStoredRecord<T>(keyAside(owner));
    },
    /** False when the device did not take it. */
    write(record: Partial<T>): boolean {
      const { storedBy = owner } = inPlace();
      if (storedBy !== owner && !writeStored(keyAside(storedBy), readStored(key))) return false;
      if (!writeStored(key, JSON.stringify({ ...record, storedBy: owner }))) return false;
      removeStored(keyAside(owner));
      return true;
    },
  };
}
