/*
 * Shows and saves the start value of a company's job numbers, with a preview of the next one.
 * `initJobNumberUI` must first find the company's id, which the requests then carry; only after
 * that does it lift `inert` from the form and call `refresh`. A successful `save` ends in
 * `refresh` too, so the preview comes from the backend and is not worked out here.
 */
import { companyIdOf, signedInUser } from '../runtime/me.ts';
import { signInAddress } from '../runtime/next.ts';
import { apiFetch, type JudgedOptions, newestWins } from '../runtime/request.ts';
import { asRecord, firstText } from '../runtime/text.ts';
import { whileBusy } from '../ui/busy.ts';
import { byId, input, write } from '../ui/by-id.ts';
import { markInvalid } from '../ui/field-error.ts';
import { messageBoxes } from '../ui/message-boxes.ts';
import { setPanelToast, showProgress } from '../ui/message-line.ts';
import { whenSubmitted } from '../ui/submit.ts';

/** Where the company's job numbers start, and which one the next site gets. */

const start = input('jobNumberStart');
const line = 'jobNumberMsg';
const startRefresh = newestWins();
let company_id = '';

/**
 * The default is built anew at each call, so it carries the `company_id` found since the page
 * loaded.
 */
async function ask(what: 'settings' | 'preview', options: JudgedOptions = { query: { company_id } }) {
  const { ok, status, data } = await apiFetch(`/api/company/job-number/${what}`, options);
  if (status === 401) location.replace(signInAddress());
  return { ok, data: asRecord(data) };
}

/** False when the numbering could not be read. */
async function refresh() {
  const isNewest = startRefresh();
  const typed = start.value;
  // At first the empty preview says so, and a line that comes and goes would move the page.
  if (byId('jobNumberPreview').textContent !== '—') showProgress(line, 'Loading…');
  // Both replies are needed: if either request throws, the empty list leaves both undefined, and
  // the test below reports it.
  const [settings, preview] = await Promise.all([ask('settings'), ask('preview')]).catch(() => []);
  // An overtaken load gives false as well, so a `save` waiting on it does not announce success
  // over the newer one.
  if (!isNewest()) return false;
  if (!settings?.ok || !preview?.ok) {
    setPanelToast(line, 'Failed to load job numbering', false);
    return false;
  }
  // The stored value goes in only if the field is unchanged since the request: with 2001 there at
  // the start, a 2005 typed meanwhile stays.
  if (start.value === typed) start.value = firstText(asRecord(settings.data.settings).job_number_start_raw) || typed;
  write('jobNumberPreview', String(preview.data.job_number || '—'));
  showProgress(line, '');
  return true;
}

async function save() {
  const job_number_start = start.value.trim();
  if (!job_number_start) {
    markInvalid(start);
    return setPanelToast(line, 'Enter a start value (e.g. 2001 or 2025-001)', false);
  }
  showProgress(line, 'Saving…');
  const reply = await ask('settings', { method: 'PATCH', body: { company_id, job_number_start } }).catch(
    () => undefined,
  );
  if (!reply?.ok || reply.data.success !== true) {
    const reason = firstText(reply?.data.error, reply?.data.detail);
    return setPanelToast(line, reason ? `Save failed: ${reason}` : 'Save failed', false);
  }
  // A failed refresh has left its own message, which this one must not cover.
  if (await refresh()) setPanelToast(line, 'Saved. Preview updated.');
}

async function initJobNumberUI() {
  company_id = companyIdOf(await signedInUser());
  byId('jobNumbering').hidden = !company_id;
  if (!company_id) return;
  input('company').value = company_id;
  byId('jobNumbering').inert = false;
  await refresh();
}

const rulesLine = messageBoxes({ saved: byId('rulesMsg') });
whenSubmitted(byId('defaultRules'), () => rulesLine.show('saved', 'Rules saved (demo only).', 2000));
whenSubmitted(byId('jobNumbering'), () => whileBusy(byId('saveStart'), 'Saving…', save));
byId('refreshPreview').addEventListener('click', refresh);
void initJobNumberUI();
