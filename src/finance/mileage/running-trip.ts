import { hasSomebodyElseSignedIn } from '../../runtime/owner.ts';
import { readStoredRecord, removeStored, writeStored } from '../../runtime/stored.ts';
import { signedInUid } from '../../runtime/token.ts';
import type { MileageTrip } from '../records.ts';
import { type StoredMileageTrip, tripBegunBy, type TripStart } from './trip-rules.ts';

/** The running trip outlives the page. A van's phone is shared: nobody sees, stops or overwrites another's trip. */

type Kept = StoredMileageTrip & { user_id?: string };

/** The page's own user, also when another has signed in since. */
let uid = signedInUid();
const driver = () => (uid ||= signedInUid());
export const isDriverSignedIn = () => !hasSomebodyElseSignedIn() && driver() === signedInUid();

const key = 'bv_mileage_active_trip';
const asideKey = (user: string) => `${key}:${user}`;
const isAnothers = ({ id, user_id }: Partial<Kept>) => Boolean(id && user_id && user_id !== driver());

/** A trip that the device had no room for can still be stopped while the page is open. */
let unkept: StoredMileageTrip | undefined;
export const isTripUnkept = () => unkept !== undefined;

export function runningTrip() {
  const own = [key, asideKey(driver())]
    .map((name) => readStoredRecord<Kept>(name))
    .find((trip) => trip.id && !isAnothers(trip));
  return unkept ?? (own as StoredMileageTrip | undefined);
}

export function keepTrip(trip: StoredMileageTrip) {
  const present = readStoredRecord<Kept>(key);
  const isFree = !isAnothers(present) || writeStored(asideKey(present.user_id!), JSON.stringify(present));
  const isKept = isFree && writeStored(key, JSON.stringify({ ...trip, user_id: driver() }));
  if (isKept) removeStored(asideKey(driver()));
  unkept = isKept ? undefined : trip;
}

export function forgetTrip() {
  unkept = undefined;
  removeStored(asideKey(driver()));
  if (!isAnothers(readStoredRecord<Kept>(key))) removeStored(key);
}

/** A start is noted before it goes out, for its answer may be lost, or the page closed before it comes. */
const startKey = () => `bv_mileage_unanswered_start:${driver()}`;
let unkeptStart: TripStart | undefined;

export function unansweredStart() {
  const start = readStoredRecord<TripStart>(startKey());
  return unkeptStart ?? (start.started_at ? (start as TripStart) : undefined);
}

export function noteStart(start: TripStart | undefined) {
  removeStored(startKey());
  unkeptStart = start && !writeStored(startKey(), JSON.stringify(start)) ? start : undefined;
}

export function takeUp(start: TripStart, { id, started_at, start_location }: MileageTrip) {
  keepTrip({ ...start, id, started_at, start_location: start_location ?? start.start_location });
  noteStart(undefined);
}

/** True when one of the trips is the answer that never came. */
export function takeUpUnanswered(trips: readonly MileageTrip[]) {
  const start = unansweredStart();
  const trip = start && !runningTrip() && tripBegunBy(start, trips);
  if (trip) takeUp(start, trip);
  return Boolean(trip);
}
