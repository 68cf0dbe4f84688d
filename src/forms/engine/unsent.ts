import { readStored, removeStored, writeStored } from '../../runtime/stored.ts';
import type { FormSubmission } from './definition.ts';
import { saveFormOffline } from './queue.ts';

/**
 * A phone may close a page while it is sending. What is on its way therefore lies on the device too, with a lock
 * that ends with its page: the next replay finds the record without one and puts it into the queue.
 */
const prefix = 'offlineFormSending-';

export async function keptMeanwhile<T>(record: FormSubmission, send: () => Promise<T>): Promise<T> {
  if (!navigator.locks) return send();
  const key = prefix + record.created_at;
  return navigator.locks.request(key, async () => {
    writeStored(key, JSON.stringify(record));
    return send().finally(() => removeStored(key));
  });
}

export async function recoverUnsent(): Promise<void> {
  for (const key of Object.keys(localStorage).filter((name) => name.startsWith(prefix))) {
    await navigator.locks?.request(key, { ifAvailable: true }, async (lock) => {
      const record = lock && readStored(key);
      if (record && (await saveFormOffline(JSON.parse(record)))) removeStored(key);
    });
  }
}
