import { twoDigits } from '../../ui/dates.ts';
import type { FormPage, FormSubmission } from './definition.ts';
import { assignmentOf } from './shell.ts';

/** The record of what stands on the page now. Its members keep their order: readers of the records rely on it. */
export function buildPayload(page: FormPage, extra: { draft?: true } = {}): FormSubmission {
  const { code, codeFromLink, formName, refPrefix } = page.definition;
  return {
    form_name: formName,
    form_id: (codeFromLink && page.value('form_id')) || code,
    created_at: new Date().toISOString(),
    ...(refPrefix && { ref_no: ensureRef(page, refPrefix) }),
    assignment: assignmentOf(page),
    ...(refPrefix && { settings: { template_id: page.value('template_id') } }),
    geo: storedFix(page),
    ...page.definition.members(page),
    ...extra,
  };
}

let madeRef = '';

/** Made once: it stays in its field, so that a draft and the submission after it carry the same one. */
function ensureRef(page: FormPage, prefix: string) {
  if (!page.text('ref_no')) page.set('ref_no', (madeRef = prefix + utcStamp(new Date())));
  return page.text('ref_no');
}

/** The next record gets a reference of its own, unless somebody has entered one. */
export function forgetRef(page: FormPage) {
  if (madeRef && page.text('ref_no') === madeRef) page.set('ref_no', '');
}

const utcStamp = (now: Date) =>
  [now.getUTCFullYear(), now.getUTCMonth() + 1, now.getUTCDate(), now.getUTCHours(), now.getUTCMinutes()]
    .map(twoDigits)
    .join('');

function storedFix(page: FormPage) {
  try {
    return JSON.parse(page.value('gps_json'));
  } catch {
    return null;
  }
}
