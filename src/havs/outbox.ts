import { pageUser } from '../runtime/owner.ts';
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

const isOfSession = (event: WearableEvent) => (waiting: Partial<Waiting>) => waiting.event?.start_ts === event.start_ts;

const without = (event: WearableEvent) => (list: Waiting[]) => list.filter((waiting) => !isOfSession(event)(waiting));

/** One event is kept for each session: the latest. */
export function keep(event: WearableEvent, notBefore?: number) {
  // A session that names nobody would be booked to whoever is signed in when it is sent.
  const sender = readStored(ingestKeyStore) && event.operative_email ? sharedPhone : pageUser();
  const waiting = { event, sender, notBefore };
  startOfOpenSession = notBefore ? event.start_ts : undefined;
  inMemory = without(event)(inMemory);
  if (!changeStoredList<Waiting>(key, (list) => [...without(event)(list), waiting])) inMemory.push(waiting);
}

/** A page that was taken for gone may have kept a later end of the same session meanwhile: that one stays. */
export function forget(event: WearableEvent) {
  const isLeft = (waiting: Waiting) => !isOfSession(event)(waiting) || waiting.event.end_ts! > event.end_ts!;
  inMemory = inMemory.filter(isLeft);
  changeStoredList<Waiting>(key, (list) => list.filter(isLeft));
}

/** The finished sessions that this page can send, oldest first. */
export function waitingEvents(): WearableEvent[] {
  const senders = readStored(ingestKeyStore) ? [pageUser(), sharedPhone] : [pageUser()];
  const stored = readStoredRecords<Waiting>(key).filter(
    (kept) => !inMemory.some(({ event }) => isOfSession(event)(kept)),
  );
  return [...stored, ...inMemory]
    .flatMap(({ event, sender = '', notBefore = 0 }) => {
      const isTheirs = senders.includes(sender) || event?.operative_email?.toLowerCase() === pageUser();
      const isOver = notBefore <= Date.now() && event?.start_ts !== startOfOpenSession;
      return event?.start_ts && isTheirs && isOver ? [event] : [];
    })
    .sort((one, other) => one.start_ts.localeCompare(other.start_ts));
}

export const isOnlyInMemory = () => inMemory.some(({ notBefore }) => !notBefore);

export const whenChangedElsewhere = (tell: () => void) =>
  addEventListener('storage', (change) => change.key === key && tell());

/** Every window sees the same sessions. A lock says which of them is sending one, and ends with its page. */
export const whileSending = async <T>({ start_ts }: WearableEvent, send: () => Promise<T>) =>
  navigator.locks ? navigator.locks.request(`${key}:${start_ts}`, send) : send();

async function unlessTaken<T>(name: string, work: () => Promise<T>) {
  if (!navigator.locks) return work();
  return navigator.locks.request(name, { ifAvailable: true }, (lock) => (lock ? work() : undefined));
}

/** One window at a time goes through what waits, for as long as `send` says that it should go on. */
export const sendEachWaiting = (send: (event: WearableEvent) => Promise<boolean>) =>
  unlessTaken(key, async () => {
    for (const { start_ts } of waitingEvents()) {
      const goesOn = await unlessTaken(`${key}:${start_ts}`, async () => {
        const event = waitingEvents().find((waiting) => waiting.start_ts === start_ts);
        return !event || send(event);
      });
      if (goesOn === false) return;
    }
  });
