/*
 * Loads one site and its meta data into a modal form, and saves only what was changed. Nearly
 * every step waits for the backend or a search, and the dialog can be closed or show another site
 * meanwhile. So each action notes the site's key at its start and checks it again after waiting,
 * before it touches the form. The small map picker writes into the same address form, and a place
 * taken from it is saved at once.
 */
import { newestWins, reasonOf } from '../../runtime/request.ts';
import { wireActions } from '../../ui/actions.ts';
import { byId, input, typed } from '../../ui/by-id.ts';
import { closeWhenPressedBeside, tell } from '../../ui/dialogs.ts';
import { _linkRadiusNumberAndRange } from '../../ui/map/radius.ts';
import { keepEntriesOf } from '../../ui/unsent.ts';
import { addressForm } from '../address-form.ts';
import { driveLink } from '../drive-link.ts';
import { defaultRadius, type Position, rounded, type SiteRecord, sixDecimals } from '../records.ts';
import { changeSite, changeSiteMeta, loadSite, loadSiteMeta, patienceForNewer } from '../requests.ts';
import { isEmpty, siteForm } from '../site-form.ts';
import { showAssignments } from './assignments.ts';
import { loadSites } from './list.ts';
import { applyPickedLatLng, closeMapPicker, openMapPicker, setPickedLatLng } from './pick-location.ts';
import { focusSelected, selectSite } from './selected.ts';
import { hub } from './state.ts';

/** Edits one site without leaving the hub. */

document.body.append(byId<HTMLTemplateElement>('siteDialogs').content);

/**
 * The fields and dialogs come out of the template appended above, so that must happen first. A
 * position found by address also moves the pin of the small map, if that is open.
 */
const place = addressForm({ prefix: 'p_', onLocated: setPickedLatLng });
const form = siteForm(place);
const dialog = byId<HTMLDialogElement>('profileBackdrop');

/** The site in the dialog; none while it is closed. */
let _profileSitePk = '';
/** The site that the form's values belong to. Nothing is saved while it is another one. */
let filledSitePk = '';
/**
 * The empty key is ruled out because both variables are empty at the start, and a closed dialog
 * would otherwise count as filled.
 */
const isFilledFor = (sitePk: string) => sitePk !== '' && sitePk === _profileSitePk && sitePk === filledSitePk;
const startLoad = newestWins();

export async function openSiteProfileModal(sitePk: number | string) {
  // Kept as a string, since the keys are compared with `===` and a 7 would not equal a '7'.
  _profileSitePk = String(sitePk);
  void selectSite({ id: _profileSitePk }, 'map');
  dialog.showModal();
  await loadSiteProfile();
}

/** The form opens for typing when it shows this site, and not what is left of an earlier one. */
async function loadSiteProfile() {
  const sitePk = _profileSitePk;
  const isNewest = startLoad();
  // Both checks are needed. Closing the dialog changes the key but starts no load; closing it and
  // opening the same site again restores the key, and only `isNewest` tells the older answer
  // apart.
  const isWanted = () => isNewest() && sitePk === _profileSitePk;
  // Emptied before the first wait, so that saving is refused while the fields still hold the
  // earlier site.
  filledSitePk = '';
  setOpenForTyping(false);
  showFailure('');
  const reload = async () => void (sitePk === _profileSitePk && (await loadSiteProfile()));
  // Started alongside the site and awaited only at the end, so that slow assignments do not hold
  // up the form.
  const assignments = showAssignments(sitePk, isWanted, reload);
  try {
    // Both answers are needed: if either fails, the form stays closed for typing and the failure
    // is shown.
    const [site = {}, meta] = await Promise.all([
      loadSite(sitePk) as Promise<Partial<SiteRecord> | undefined>,
      loadSiteMeta(sitePk),
    ]);
    if (!isWanted()) return;
    form.fill({ ...site, contract_no: '' });
    form.showMeta(meta);
    // Writes straight into the inputs, so it has to follow `fill`, which would otherwise overwrite
    // the zeros.
    showUnsetPosition(site);
    place.isLocated();
    filledSitePk = sitePk;
    setOpenForTyping(true);
  } catch (error) {
    if (isWanted()) showFailure(`The site did not load: ${reasonOf(error)}`);
  }
  await assignments;
}

function setOpenForTyping(isOpen: boolean) {
  byId<HTMLFieldSetElement>('profileFields').disabled = !isOpen;
  // The close button is left out, so the dialog can be left while loading or after a failure.
  for (const button of dialog.querySelectorAll<HTMLButtonElement>('[data-do]:not([data-do="closeSiteProfile"])')) {
    button.disabled = !isOpen;
  }
}

function showFailure(text: string) {
  byId('profileFailure').textContent = text;
  byId('profileFailure').hidden = !text;
}

/** A position of two zeros is shown for what it is, so that it can be put right here. */
function showUnsetPosition({ lat, latitude, lng, longitude }: Partial<SiteRecord>) {
  const given = [lat ?? latitude, lng ?? longitude];
  // The blank string is ruled out by hand because `Number('')` is 0. A latitude of 0 with a
  // longitude of 12 is not unset, as both must be zero.
  const isUnset = given.every((value) => value !== undefined && value !== '' && Number(value) === 0);
  if (isUnset) input('p_lat').value = input('p_lng').value = sixDecimals(0);
}

export function closeSiteProfile() {
  _profileSitePk = '';
  dialog.close();
}

function readEntered() {
  const { record, meta } = form.readEntered();
  const radius = Number.parseInt(input('p_geofence_radius_m').value, 10);
  // Only a radius that is part of the changes is replaced. "75.5" becomes 75, and an empty field
  // becomes the default radius.
  if ('geofence_radius_m' in record) record.geofence_radius_m = Number.isNaN(radius) ? defaultRadius : radius;
  return { record, meta };
}

async function saveSiteProfile() {
  const sitePk = _profileSitePk;
  if (!isFilledFor(sitePk)) return;
  await place.locateIfDue();
  // Finding the address may have taken a while, and the fields could belong to another site by
  // now.
  if (!isFilledFor(sitePk)) return;
  let { record, meta } = readEntered();
  const isSaved = form.beginSave();
  try {
    if (!isEmpty(record)) await changeSite(sitePk, record);
    if (!isEmpty(meta)) {
      // Read again just before writing, so that the typed changes are applied to the newest meta
      // data and not to what was loaded when the dialog opened.
      const newer = await loadSiteMeta(sitePk, patienceForNewer);
      // Unread contacts may be out of date, and the dialog may show another site by now: then only the typed ones go.
      if (newer && isFilledFor(sitePk)) meta = form.readMeta(newer);
      await changeSiteMeta(sitePk, meta);
    }
    // Reached only after the needed requests have succeeded. Another site's form must not be
    // marked as saved, though the save itself went to the right one through `sitePk`.
    if (isFilledFor(sitePk)) {
      isSaved();
      form.metaIsSaved(meta);
    }
  } catch (error) {
    return tell(`Save failed: ${reasonOf(error)}`);
  }
  // Not awaited, so the message does not wait for the list.
  void loadSites();
  await tell('Saved.');
}

/** Saved at once, and therefore no entry that closing the dialog would discard. */
async function savePlace(sitePk: string, position: Position, address = '') {
  // Only the parts sent here are marked as saved; other typed entries remain unsaved.
  const isSaved = form.beginSave(address ? ['position', 'address'] : ['position']);
  // Spreading an empty string adds no key, so without an address the stored one is left as it is.
  await changeSite(sitePk, { ...rounded(position), ...(address && { address }) });
  if (isFilledFor(sitePk)) isSaved();
}

async function fixProfilePinFromAddress() {
  const sitePk = _profileSitePk;
  if (!sitePk) return tell('Open a site profile first');
  // Stops without a message of its own when nothing was located, or when the dialog has moved on
  // and the position would go to the wrong site.
  if (!(await place.locate()) || !isFilledFor(sitePk)) return;
  const position = place.position();
  if (!position) return tell('No lat/lng after geocode.');
  try {
    await savePlace(sitePk, position);
  } catch (error) {
    return tell(`Fix pin failed: ${reasonOf(error)}`);
  }
  await focusSelected();
  await tell('Pin updated from address.');
}

async function openProfilePinPicker() {
  if (!_profileSitePk) return tell('Open a site profile first');
  openMapPicker(place);
}

/** Goes out together with the address found there. */
async function takePickedPlace() {
  // Noted before the wait, because the picker may still be busy when the dialog below it changes.
  const sitePk = _profileSitePk;
  if (!(await applyPickedLatLng())) return;
  const position = place.position();
  if (position && isFilledFor(sitePk)) {
    try {
      await savePlace(sitePk, position, form.read().address);
      void loadSites();
    } catch (error) {
      await tell(`Pin save failed: ${reasonOf(error)}`);
    }
  }
  // Without a pin the picker stays open for another try. After a failed save it closes, and the
  // picked place is still in the form.
  closeMapPicker();
}

async function openProfileKestrelbox() {
  // Taken from the fields as they stand, so an unsaved change of name goes into the link too.
  const siteId = typed('p_site_id');
  const siteName = typed('p_site_name');
  if (!siteId || !siteName) return tell('Site ID / name missing');
  window.open(driveLink(hub.companyId, siteId, siteName), '_blank', 'noopener');
}

const picker = byId<HTMLDialogElement>('modalBackdrop');

wireActions(dialog, {
  closeSiteProfile: { run: closeSiteProfile },
  openProfileKestrelbox: { run: openProfileKestrelbox },
  openProfilePinPicker: { run: openProfilePinPicker },
  fixProfilePinFromAddress: { run: fixProfilePinFromAddress, busy: 'Searching…' },
  saveSiteProfile: { run: saveSiteProfile, busy: 'Saving…' },
});
wireActions(picker, {
  closeMapPicker: { run: closeMapPicker },
  applyPickedLatLng: { run: takePickedPlace, busy: 'Saving…' },
});
function hasEntries() {
  // While a site loads or after a failed load, the fields hold nothing worth keeping, so closing
  // need not ask.
  if (!isFilledFor(_profileSitePk)) return false;
  const { record, meta } = form.readEntered();
  return !isEmpty({ ...record, ...meta });
}

closeWhenPressedBeside(dialog, keepEntriesOf(dialog, hasEntries));
closeWhenPressedBeside(picker, closeMapPicker);
// Escape closes a dialog without calling `closeSiteProfile`. Clearing the key here as well makes
// answers still on their way count as unwanted.
dialog.addEventListener('close', () => void (_profileSitePk = ''));
place.locateByPostcode();
_linkRadiusNumberAndRange('p_geofence_radius_m', 'p_geofence_radius_m_range');
