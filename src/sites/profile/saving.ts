import { newestWins, reasonOf } from '../../runtime/request.ts';
import { autosave } from '../../ui/autosave.ts';
import { timeOfDay } from '../../ui/dates.ts';
import { setPanelToast, showProgress } from '../../ui/message-line.ts';
import { recordList } from '../../ui/record-list.ts';
import type { SiteMeta, SiteRecord } from '../records.ts';
import { changeSite, changeSiteMeta, loadSite, loadSiteMeta, patienceForNewer } from '../requests.ts';
import { isEmpty } from '../site-form.ts';
import { showError } from './banner.ts';
import { form } from './form.ts';
import { headerShows } from './header.ts';
import { site } from './open-site.ts';
import { applyFenceVisual, setPinFromInputs } from './place.ts';

/** Sends the profile form by itself, and says what became of it. */

const saving = autosave({
  pause: 850,
  save,
  begin: readAnew,
  show(state, error) {
    if (state === 'saving') showProgress('saveToast', 'Saving…');
    if (state === 'saved') setPanelToast('saveToast', `Saved at ${timeOfDay(new Date())}`);
    if (state === 'failed') setPanelToast('saveToast', 'Save failed', false);
    showError(state === 'failed' ? `Save failed: ${reasonOf(error)}` : '');
  },
});

export const scheduleAutoSave = () => saving.schedule();
export const saveNowImmediate = () => saving.saveNow();
export const hasUnsavedEdits = () => saving.hasUnsavedEdits();

let saves = 0;
/** Counts the saves begun and ended: when it has moved, an answer asked for before may be out of date. */
export const savesUntilNow = () => saves;

const startReading = newestWins();
/** What others have changed is in the form, as far as the last look has told. */
let isCurrent = false;
const loadNewerMeta = () => loadSiteMeta(site.sitePk, patienceForNewer);

/** Shows what others have changed meanwhile, but for what was entered here. */
async function readAnew() {
  const isNewest = startReading();
  const savesBefore = saves;
  isCurrent = false;
  const [record, meta] = await Promise.all([loadSite(site.sitePk, patienceForNewer), loadNewerMeta()]);
  if (!isNewest() || savesBefore !== saves) return;
  if (record) {
    // Whoever looks around on the map or drags the pin keeps their view, unless the site has moved.
    if (form.takeNewer(record).includes('position')) setPinFromInputs();
    applyFenceVisual();
  }
  form.showMeta(meta);
  isCurrent = meta !== undefined;
  showStored({ ...record, ...meta });
}

/** Records are filed under the site's name, and the way to the hospital begins at its pin: both must be today's. */
export const loadNewerDetails = recordList(readAnew, () => {});

function showStored(newer: Partial<SiteRecord & SiteMeta>) {
  Object.assign(site.record, newer);
  headerShows(newer);
}

async function save(isLeaving: boolean) {
  const { record, meta: typed } = form.readEntered();
  // Registers and folders of a site are filed under its name. One that never had any is saved without.
  if (record.site_name === '' && site.record.site_name) throw new Error('The site needs a name.');
  // The browser finishes these requests also when the page is gone.
  const options = { keepalive: true };
  const isSaved = form.beginSave();
  saves++;
  const changing = !isEmpty(record) && changeSite(site.sitePk, record, options);
  if (!isLeaving) await changing;
  const newer = isLeaving || isEmpty(typed) ? undefined : await loadNewerMeta();
  // Contacts go out together, unless what stands beside the typed ones may be out of date.
  const isAlone = isEmpty(typed) || !(isLeaving ? isCurrent : newer);
  const meta = isAlone ? typed : form.readMeta(newer);
  await Promise.all([changing, !isEmpty(meta) && changeSiteMeta(site.sitePk, meta, options)]);
  saves++;
  isSaved();
  form.metaIsSaved(meta);
  isCurrent = false;

  showStored({ ...record, ...meta });
}
