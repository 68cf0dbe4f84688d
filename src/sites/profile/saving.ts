import { newestWins, reasonOf } from '../../runtime/request.ts';
import { autosave } from '../../ui/autosave.ts';
import { timeOfDay } from '../../ui/dates.ts';
import { setPanelToast, showProgress } from '../../ui/message-line.ts';
import { changeSite, changeSiteMeta, loadSite, loadSiteMeta } from '../requests.ts';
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
/** The form has taken over what others have changed, since these edits began. */
let isCurrent = false;

/** The whole form is sent. What nobody has touched here would undo another window's changes. */
async function readAnew() {
  const isNewest = startReading();
  const savesBefore = saves;
  const [record, meta] = await Promise.all([loadSite(site.sitePk), loadSiteMeta(site.sitePk)]);
  if (!isNewest() || savesBefore !== saves) return;
  if (record && form.takeNewer(record)) {
    setPinFromInputs();
    applyFenceVisual();
  }
  form.showMeta(meta);
  isCurrent = true;
}

async function save(isLeaving: boolean) {
  if (!isLeaving) await readAnew();
  const whole = { record: form.read(), meta: form.readMeta() };
  // Registers and folders of a site are filed under its name. One that never had any is saved without.
  if (!whole.record.site_name && site.record.site_name) throw new Error('The site needs a name.');
  const { record, meta } = isCurrent ? whole : form.readEntered();
  // The browser finishes these requests also when the page is gone.
  const options = { keepalive: true };
  const isSaved = form.beginSave();
  saves++;
  const changing = changeSite(site.sitePk, record, options);
  if (!isLeaving) await changing;
  await Promise.all([changing, Object.keys(meta).length > 0 && changeSiteMeta(site.sitePk, meta, options)]);
  saves++;
  isSaved();
  form.metaIsSaved(meta);
  isCurrent = false;

  const { latitude = site.record.lat, longitude = site.record.lng, ...named } = whole.record;
  Object.assign(site.record, named, { lat: latitude, lng: longitude });
  headerShows({ ...named, ...meta });
}
