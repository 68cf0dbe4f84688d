import { formOnItsWayPrefix as prefix } from '../../runtime/owner.ts';
import { keysBeginningWith } from '../../runtime/storage.ts';
import { readStored, removeStored, writeStored } from '../../runtime/stored.ts';
import type { FormSubmission } from './definition.ts';
import { markCompany, postForm, saveFormOffline, unmarkUnlessQueued } from './queue.ts';

/**
 * A phone may close a page while it is sending. What is on its way therefore lies on the device too, with a lock
 * that ends with its page: the next replay finds the record without one and puts it into the queue.
 * A page that is being closed still hears that its request has failed, and then no more: so `send` must have put
 * the record into the queue before it returns.
 */
export async function keptMeanwhile<T>(record: FormSubmission, send: () => Promise<T>): Promise<T> {
  markCompany(record);
  if (!navigator.locks) return send().finally(() => unmarkUnlessQueued(record));
  const key = prefix + record.created_at;
  return navigator.locks.request(key, async () => {
    writeStored(key, JSON.stringify(record));
    return send().finally(() => {
      removeStored(key);
      unmarkUnlessQueued(record);
    });
  });
}

export async function recoverUnsent(): Promise<void> {
  for (const key of keysBeginningWith(prefix)) {
    await navigator.locks?.request(key, { ifAvailable: true }, async (lock) => {
      const text = lock && readStored(key);
      if (!text) return;
      const record: FormSubmission = JSON.parse(text);
      // On a full device it has no room in the queue beside itself, and would never be sent from there.
      const isSafe = (await saveFormOffline(record)) || (await postForm(record)).reply?.success === true;
      if (!isSafe) return;
      removeStored(key);
      unmarkUnlessQueued(record);
    });
  }
}
