import { askYesNo, tell } from '../../ui/dialogs.ts';
import type { FormPage, FormSubmission } from './definition.ts';
import { postForm, queuedForms, saveFormOffline, sendQueuedForms } from './queue.ts';
import { buildPayload } from './record.ts';
import { resetForm } from './reset.ts';
import { withSmallerPhotos } from './smaller-photos.ts';
import { keptMeanwhile } from './unsent.ts';

/** Runs after the browser's own check of the required fields. Nothing is called saved before it is. */
export async function handleSubmit(page: FormPage): Promise<void> {
  if (!(await passesGates(page))) return;
  if (!page.value('gps_json')) page.captureGps();
  await page.settled();
  const record = buildPayload(page);

  if (!navigator.onLine) return keepForLater(page, record, 'Offline. Saved and will sync when online.');
  const { reply } = await keptMeanwhile(record, () => postForm(record));
  if (!reply) return keepForLater(page, record, 'Connection issue. Saved offline and will sync when online.');
  if (reply.success !== true) {
    return keepForLater(page, record, 'Server error. Saved offline and will sync when online.');
  }
  const { definition } = page;
  delete page.form.dataset.unsaved;
  await definition.taken?.(page, reply);
  await tell(definition.saved);
  if (definition.afterSaving === 'reset') resetForm(page);
  updateQueueChip(page);
  await definition.afterwards?.(page);
}

async function passesGates(page: FormPage) {
  for (const gate of page.definition.gates) {
    if ('run' in gate) {
      gate.run(page);
    } else if (gate.when(page)) {
      if ('confirm' in gate && (await askYesNo(gate.confirm))) continue;
      if ('alert' in gate) await tell(gate.alert);
      return false;
    }
  }
  return true;
}

async function keepForLater(page: FormPage, record: FormSubmission, text: string) {
  if (await keep(page, record)) await tell(text);
}

const noSpace = `NOT SAVED. This device has no space left for another form.

Keep this page open: your entries are still here. Press Sync where there is a signal to send the waiting forms, then save again.`;

/** False when the device did not take the record. The user has been told then. */
async function keep(page: FormPage, record: FormSubmission) {
  const isKept = (await saveFormOffline(record)) || (await saveFormOffline(await withSmallerPhotos(record)));
  updateQueueChip(page);
  if (isKept) delete page.form.dataset.unsaved;
  else await tell(noSpace);
  return isKept;
}

/** Keeps the form as it is: a draft may lack anything. */
export async function saveDraft(page: FormPage) {
  await page.settled();
  if (await keep(page, buildPayload(page, { draft: true }))) page.toast('Draft saved offline.');
}

export const signInNeeded = 'Sign in to send the waiting forms. Until then they are kept on this device.';

export async function trySyncForms(page: FormPage) {
  const { delivered, signedOut } = await sendQueuedForms();
  updateQueueChip(page);
  if (signedOut) page.toast(signInNeeded);
  else if (delivered > 0) page.toast('Some offline forms have been synced!');
}

export function updateQueueChip(page: FormPage) {
  page.set('queueText', `Queue: ${queuedForms().length}`);
}
