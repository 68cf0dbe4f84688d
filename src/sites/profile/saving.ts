import { reasonOf } from '../../runtime/request.ts';
import { autosave } from '../../ui/autosave.ts';
import { timeOfDay } from '../../ui/dates.ts';
import { setPanelToast, showProgress } from '../../ui/message-line.ts';
import { changeSite, changeSiteMeta } from '../requests.ts';
import { showError } from './banner.ts';
import { metaIsSaved, readForm, readMeta } from './form.ts';
import { headerShows } from './header.ts';
import { site } from './open-site.ts';

/** Sends the profile form by itself, and says what became of it. */

const saving = autosave({
  pause: 850,
  save,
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

async function save(isLeaving: boolean) {
  const { latitude, longitude, ...record } = readForm();
  // Registers and folders of a site are filed under its name.
  if (!record.site_name) throw new Error('The site needs a name.');
  const meta = readMeta();
  // The browser finishes these requests also when the page is gone.
  const options = { keepalive: true };
  saves++;
  const changing = changeSite(site.sitePk, { ...record, latitude, longitude }, options);
  if (!isLeaving) await changing;
  if (Object.keys(meta).length > 0) await Promise.all([changing, changeSiteMeta(site.sitePk, meta, options)]);
  await changing;
  saves++;

  Object.assign(
    site.record,
    record,
    latitude !== undefined && { lat: latitude },
    longitude !== undefined && { lng: longitude },
  );
  metaIsSaved(meta);
  headerShows({ ...record, ...meta });
}
