import { readStoredRecord, removeStored, writeStored } from '../../runtime/stored.ts';
import { signedInUid } from '../../runtime/token.ts';
import type { StoredMileageTrip } from './trip-rules.ts';

/** The running trip outlives the page. A van's phone is shared: nobody sees, stops or overwrites another's trip. */

type Kept = StoredMileageTrip & { user_id?: string };

const key = 'bv_mileage_active_trip';
const asideKey = (user: string) => `${key}:${user}`;
const isAnothers = ({ id, user_id }: Partial<Kept>) => Boolean(id && user_id && user_id !== signedInUid());

/** A trip that the device had no room for can still be stopped while the page is open. */
let unkept: StoredMileageTrip | undefined;

export function runningTrip() {
  const own = [key, asideKey(signedInUid())]
    .map((name) => readStoredRecord<Kept>(name))
    .find((trip) => trip.id && !isAnothers(trip));
  return unkept ?? (own as StoredMileageTrip | undefined);
}

/** False when the device did not take it. */
export function keepTrip(trip: StoredMileageTrip) {
  const present = readStoredRecord<Kept>(key);
  const isFree = !isAnothers(present) || writeStored(asideKey(present.user_id!), JSON.stringify(present));
  const isKept = isFree && writeStored(key, JSON.stringify({ ...trip, user_id: signedInUid() }));
  if (isKept) removeStored(asideKey(signedInUid()));
  unkept = isKept ? undefined : trip;
  return isKept;
}

export function forgetTrip() {
  unkept = undefined;
  removeStored(asideKey(signedInUid()));
  if (!isAnothers(readStoredRecord<Kept>(key))) removeStored(key);
}
