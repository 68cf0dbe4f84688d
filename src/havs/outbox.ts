import { sessionKeys } from '../runtime/session.ts';
import { changeStoredList, readStored, readStoredRecords } from '../runtime/stored.ts';
import type { WearableEvent } from './records.ts';
import { ingestKeyStore } from './requests.ts';

/**
 * A session that is lost makes the day's exposure read too low, and the warning come late or never.
 * So the event that closes a session lies on the device from before it is sent until the backend has answered for it.
 */

interface Waiting {
  event: WearableEvent;
  /** Whose credentials can send it: phones are shared. */
  sender: string;
  /** The session is still open on some page, which renews this as long as it lives. */
  notBefore?: number;
}

const key = 'bv_waitingWearableEvents';
const sharedPhone = 'ingest key';

/** What the device had no room for; it lasts as long as the page. */
let inMemory: Waiting[] = [];
/** However long this page has slept, it knows that its own session goes on. */
let startOfOpenSession: string | undefined;

const signedIn = () => readStored(sessionKeys.email).toLowerCase();

const isOfSession = (event: WearableEvent) => (waiting: Partial<Waiting>) => waiting.event?.start_ts === event.start_ts;

const without = (event: WearableEvent) => (list: Waiting[]) => list.filter((waiting) => !isOfSession(event)(waiting));

/** One event is kept for each session: the latest. */
export function keep(event: WearableEvent, notBefore?: number) {
  const sender = readStored(ingestKeyStore) ? sharedPhone : signedIn();
  const waiting = { event, sender, notBefore };
  startOfOpenSession = notBefore ? event.start_ts : undefined;
  inMemory = without(event)(inMemory);
  if (!changeStoredList<Waiting>(key, (list) => [...without(event)(list), waiting])) inMemory.push(waiting);
}

export function forget(event: WearableEvent) {
  inMemory = without(event)(inMemory);
  changeStoredList<Waiting>(key, without(event));
}

/** The finished sessions that whoever holds the phone now can send, oldest first. */
export function waitingEvents(): WearableEvent[] {
  const senders = readStored(ingestKeyStore) ? [signedIn(), sharedPhone] : [signedIn()];
  const stored = readStoredRecords<Waiting>(key).filter(
    (kept) => !inMemory.some(({ event }) => isOfSession(event)(kept)),
  );
  return [...stored, ...inMemory]
    .flatMap(({ event, sender = '', notBefore = 0 }) => {
      const isTheirs = senders.includes(sender) || event?.operative_email?.toLowerCase() === signedIn();
      const isOver = notBefore <= Date.now() && event?.start_ts !== startOfOpenSession;
      return event?.start_ts && isTheirs && isOver ? [event] : [];
    })
    .sort((one, other) => one.start_ts.localeCompare(other.start_ts));
}

export const isOnlyInMemory = () => inMemory.some(({ notBefore }) => !notBefore);
