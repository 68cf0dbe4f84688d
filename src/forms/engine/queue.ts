import {
  formQueueKey as queueKey,
  hasSomebodyElseSignedIn,
  isOwnForm,
  markForm,
  unmarkForm,
} from '../../runtime/owner.ts';
import { type ApiOptions, apiResponse } from '../../runtime/request.ts';
import { getStoredToken } from '../../runtime/session.ts';
import { changeStoredList, readStoredRecords, removeStored, writeStored } from '../../runtime/stored.ts';
import { asText } from '../../runtime/text.ts';
import type { FormSubmission, SaveReply } from './definition.ts';

/**
 * Records that have not reached the backend wait on the device, oldest first, in one list for all forms.
 * Other windows read and write the same list, so every change reads it anew, under a lock.
 * A record goes out under the name of the company for which it was made, or under none.
 */

export const queuedForms = () => readStoredRecords(queueKey) as FormSubmission[];

const companyNamedIn = ({ assignment }: FormSubmission) => asText(assignment?.company_id);
const isOwn = (record: FormSubmission) => isOwnForm(record.created_at, companyNamedIn(record));
/** The code on a piece of equipment lets anybody hand in its inspection. */
const isFromCode = (record: FormSubmission) => Boolean(companyNamedIn(record) && record.assignment.assignment_id);

export const waitsForOthers = (record: FormSubmission) => !isOwn(record) && !isFromCode(record);

export const markCompany = (record: FormSubmission) => markForm(record.created_at, companyNamedIn(record));

export function unmarkUnlessQueued({ created_at }: FormSubmission) {
  if (!queuedForms().some((record) => record.created_at === created_at)) unmarkForm(created_at);
}

/** Records carry no id; two are the same when all of them is. */
function placeIn(records: FormSubmission[], wanted: FormSubmission) {
  const isSame = (record: FormSubmission) =>
    record.created_at === wanted.created_at && JSON.stringify(record) === JSON.stringify(wanted);
  return records.findIndex(isSame);
}

/** A record waits once. False when the device did not take it: the queue is then as it was. */
export const saveFormOffline = (record: FormSubmission): Promise<boolean> =>
  alone(
    () =>
      markCompany(record) &&
      leavingRoomToSignIn(() =>
        changeStoredList<FormSubmission>(queueKey, (records) =>
          placeIn(records, record) < 0 ? [...records, record] : records,
        ),
      ),
  );

/** On a device that is full to the brim nobody can sign in, and so nobody could send what waits there. */
function leavingRoomToSignIn(write: () => boolean) {
  const room = 'bv_roomToSignIn';
  const isWritten = writeStored(room, 'x'.repeat(20_000)) && write();
  removeStored(room);
  return isWritten;
}

/** Takes out this one record, wherever it stands by now. */
export const removeFromQueue = (delivered: FormSubmission) =>
  alone(() => {
    changeStoredList<FormSubmission>(queueKey, (records) => {
      const position = placeIn(records, delivered);
      return records.filter((_, other) => other !== position);
    });
    unmarkUnlessQueued(delivered);
  });

export interface Replay {
  delivered: number;
  /** The backend wants the user to sign in again first. */
  signedOut: boolean;
}

/**
 * Sends the waiting records one after another. A refused one stays and does not hold up the others.
 * Does nothing while this or another window is sending already.
 */
export const sendQueuedForms = (): Promise<Replay> =>
  ifNobodyElse(async () => {
    const replay: Replay = { delivered: 0, signedOut: false };
    for (const record of queuedForms()) {
      if (hasSomebodyElseSignedIn()) break;
      if (waitsForOthers(record)) continue;
      const outcome = await postForm(record);
      if (outcome.status === 401 && isOwn(record)) {
        replay.signedOut = true;
        // Without an account, forms that were opened from a code are still taken.
        if (getStoredToken()) break;
      }
      if (outcome.reply?.success !== true) continue;
      await removeFromQueue(record);
      replay.delivered++;
    }
    return replay;
  });

export interface Outcome {
  /** Undefined when no answer came, or none that can be read. */
  reply?: SaveReply;
  status?: number;
}

export async function postForm(record: FormSubmission): Promise<Outcome> {
  if (!isOwn(record)) return isFromCode(record) ? postWithoutAccount(record) : {};
  const outcome = await post(record);
  return outcome.status === 403 && isFromCode(record) ? postWithoutAccount(record) : outcome;
}

/** Another company's code needs no account, and the signed-in user's has no part in it. */
const postWithoutAccount = (record: FormSubmission) => post(record, { token: null, credentials: 'omit' });

async function post(record: FormSubmission, sender?: ApiOptions): Promise<Outcome> {
  const body = JSON.stringify(record);
  try {
    const response = await apiResponse('/api/save-form', {
      ...sender,
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body,
      patience: patienceFor(body),
    });
    const { status } = response;
    return { status, reply: await response.json().catch(() => undefined) };
  } catch {
    return {};
  }
}

/** A weak signal still carries some 20 KB a second. What takes longer than that hangs. */
const patienceFor = (body: string) => 30_000 + body.length / 20;

/** Browsers know no locks on pages without a secure address. There the windows do not wait for each other. */
const alone = async <T>(work: () => T | Promise<T>): Promise<T> =>
  navigator.locks ? navigator.locks.request(queueKey, work) : work();

let sending = false;

async function ifNobodyElse(work: () => Promise<Replay>): Promise<Replay> {
  const nothing = { delivered: 0, signedOut: false };
  if (navigator.locks) {
    return navigator.locks.request(`${queueKey}-replay`, { ifAvailable: true }, (lock) => (lock ? work() : nothing));
  }
  if (sending) return nothing;
  sending = true;
  return work().finally(() => (sending = false));
}
