/*
 * Runs the older sites page: a list of site cards, a map with pins and a snapshot of the selected
 * site. refreshAll loads the sites into the shared page object, and drawAll redraws the three
 * parts from it. Ring and radius edits go through a debounced save, while a moved pin is saved at
 * once; after either succeeds the sites are loaded again. The map is loaded separately, so
 * page.map may still be undefined when something is drawn, and calls to it use ?. for that reason.
 */
import { html, nothing, render } from 'lit-html';
import { companyIdOf, type MeRecord, signedInUser } from '../../runtime/me.ts';
import { apiData, newestWins, reasonOf } from '../../runtime/request.ts';
import { wireActions } from '../../ui/actions.ts';
import { byId, input } from '../../ui/by-id.ts';
import { askYesNo, tell } from '../../ui/dialogs.ts';
import { failedLoad } from '../../ui/list-card.ts';
import { markMapUnavailable } from '../../ui/map/unavailable.ts';
import { positionFix } from '../../ui/position.ts';
import { whenUnanswered } from '../../ui/unanswered.ts';
import { type Position, readRadius, type SiteRecord, siteStatus, statusTones } from '../records.ts';
import { archiveSite, changeSite, listSites } from '../requests.ts';
import { patchSelectedSiteDebounced, reportSaving, type SiteEdit, withUnsavedEdits } from '../site-edits.ts';
import { createActions } from './create.ts';
import { growingList } from './growing-list.ts';
import { contractOf, hasRing, jobOf, passes, pinOf, statusTag } from './reading.ts';
import { page, selectedSite } from './state.ts';

let pinMode: 'all' | 'one' = 'all';
/**
 * Changed through setEditingPin, which keeps the button's text in step. While it is false, presses
 * and drops on the map save nothing.
 */
let isEditingPin = false;
let isLoaded = false;
let failure = '';
const startRefresh = newestWins();
const list = growingList(byId('siteList'), renderList);

async function start() {
  wire();
  renderList();
  if (import.meta.env.DEV) await (await import('../development-session.ts')).ensureLocalSession();
  void apiPing();
  // Map and sites load side by side, and each handles its own failure, so neither stops the other.
  // The first site is selected after both, when there may be a map to move to it.
  await Promise.all([openMap(), refreshAll()]);
  selectFirst();
}

/**
 * Also picks the first site when the selected id is no longer in the list, since selectedSite then
 * finds nothing.
 */
const selectFirst = () => void (!selectedSite() && page.sites[0] && selectSite(page.sites[0].id));

async function tryAgain() {
  await refreshAll();
  selectFirst();
}

async function openMap() {
  try {
    const kit = await import('./map.ts');
    page.map = kit.openMap(byId('map'), {
      onPress: movePin,
      isAwaited: () => isEditingPin,
      onDrop: movePin,
      onSelect: ({ id }) => selectSite(id),
    });
    // The sites may have arrived before the map, and drawAll had no map to put them on then.
    renderPins();
  } catch {
    markMapUnavailable(byId('map'));
  }
  byId('map').classList.remove('bv-skeleton');
}

/**
 * A reply without ok set to true shows "error", and a request that fails shows "offline". The rest
 * of the page does not wait for this.
 */
async function apiPing() {
  const pill = byId('apiPill');
  const show = (text: string, isGood: boolean) => {
    pill.textContent = `API: ${text}`;
    pill.classList.add(isGood ? 'good' : 'bad');
  };
  try {
    const { ok, gcs_enabled } = await apiData<{ ok?: boolean; gcs_enabled?: boolean }>('/api/storage/ping');
    show(ok === true ? `online (GCS ${gcs_enabled ? 'ON' : 'OFF'})` : 'error', ok === true);
  } catch {
    show('offline', false);
  }
}

/** Reads user and sites anew. The selection is held by its id and stays. */
async function refreshAll() {
  // Refreshes can overlap, after a save and a click for instance. The check follows the waiting,
  // so a slower, older answer neither replaces newer sites nor reports its failure over them.
  const isNewest = startRefresh();
  try {
    // Without a signal there is no user either, and this request tells the reason.
    page.companyId = companyIdOf((await signedInUser()) ?? (await apiData<MeRecord>('/api/users/me')));
    if (!page.companyId) throw new Error('No company scope on this account');
    const sites = await listSites(page.companyId);
    if (!isNewest()) return;
    // The reply may predate edits that are still waiting to be saved, and drawing it as it came
    // would put the old values back in the fields.
    page.sites = withUnsavedEdits(sites);
    isLoaded = true;
    failure = '';
  } catch (error) {
    if (!isNewest()) return;
    // page.sites is left as it was, so sites loaded earlier stay in the list below the failure
    // message.
    failure = reasonOf(error);
  }
  drawAll();
}

/**
 * The snapshot comes before the pins: renderPins ends in ensureSelectedFence, which reads the
 * fence fields that renderSnapshot has just filled. The other way round, the ring of the
 * previously selected site would be drawn.
 */
function drawAll() {
  renderList();
  renderSnapshot();
  renderPins();
}

const passing = () => page.sites.filter((site) => passes(site, input('statusFilter').value, input('siteSearch').value));

function renderList() {
  const cards = list.begun(passing()).map(
    (site) =>
      html`<button type="button" aria-pressed=${site === selectedSite()} @click=${() => selectSite(site.id)}>
        <span>
          <b>${site.site_name}</b>
          <span class="bv-meta">Job: ${jobOf(site)} · Contract: ${contractOf(site)}</span>
          <span class="bv-meta">${site.address || 'No address yet'}</span>
        </span>
        <span class="bv-badge ${statusTones[siteStatus(site)]}">${statusTag(site)}</span>
      </button>`,
  );
  // Busy lasts until the first load has either succeeded or failed; later refreshes do not bring
  // it back.
  byId('siteList').ariaBusy = String(!isLoaded && !failure);
  const none = isLoaded ? 'No sites yet. Click + New Site.' : 'Loading...';
  render(
    html`${failure ? failedLoad(failure, tryAgain) : nothing}
    ${cards.length > 0 || failure ? cards : html`<p>${none}</p>`}`,
    byId('siteList'),
  );
}

function renderPins() {
  const selected = selectedSite();
  // Mode "one" still obeys the filters: a selected site that they exclude leaves the map without
  // pins. With nothing selected, it shows the same pins as "all".
  const shown = pinMode === 'one' && selected ? passing().filter((site) => site === selected) : passing();
  page.map?.showSites(shown, selected);
  ensureSelectedFence();
}

function renderSnapshot() {
  const site = selectedSite();
  const pin = site && pinOf(site);
  // The keys are the ids of the elements that take the text. Without a site each value is
  // undefined and is shown as "-".
  const lines: Record<string, string | undefined> = {
    snapStatus: site && statusTag(site),
    snapJob: site && jobOf(site),
    snapContract: site && contractOf(site),
    snapCreated: site?.date_created && new Date(site.date_created).toLocaleString(),
    snapMobile: site && (site.is_mobile === true ? `Yes (Parent ${site.parent_contract_no || '-'})` : 'No'),
    snapHospital: site?.nearest_ae,
    snapMuster: site?.muster_point,
    snapContact: site?.emergency_contact,
  };
  for (const [id, text] of Object.entries(lines)) byId(id).textContent = text || '-';
  byId('positionLine').textContent = pin ? `${pin.lat.toFixed(5)}, ${pin.lng.toFixed(5)}` : 'No geo yet';
  input('fenceEnabled').checked = site !== undefined && hasRing(site);
  const radius = input('fenceRadius');
  // A save leads to a refresh and so back here. The radius field is left alone while it has the
  // focus, or the number would change under the typing.
  if (radius !== document.activeElement) radius.value = String(readRadius(site?.geofence_radius_m));
  // Without a selected site there is no pin to move, so editing ends with the selection.
  if (!site) setEditingPin(false);
}

/**
 * Takes the ring from the two fields and not from the record, so it follows the typing before
 * anything is saved. The position does come from the record, which is why calling this puts a
 * dragged pin back. Null takes the place of a ring or edit pin that is not to be shown.
 */
function ensureSelectedFence() {
  const site = selectedSite();
  const pin = site ? pinOf(site) : null;
  page.map?.showRing(input('fenceEnabled').checked ? pin : null, readRadius(input('fenceRadius').value));
  page.map?.showEditPin(isEditingPin ? pin : null);
}

export function selectSite(id: SiteRecord['id'] | undefined) {
  // Ids are held as text, as selectedSite compares them; undefined becomes the empty text and
  // clears the selection.
  page.selectedId = String(id ?? '');
  drawAll();
  const site = selectedSite();
  const pin = site && pinOf(site);
  // Moves the map after the redraw. A site without a pin leaves the view where it was.
  if (pin) page.map?.goTo(pin, 14);
}

function fenceChanged(edit: SiteEdit) {
  if (!selectedSite()) return;
  ensureSelectedFence();
  // The stored values are read with hasRing and readRadius, as the page itself reads them, so a
  // stored "1" and true both come out as true.
  patchSelectedSiteDebounced(page.selectedId, edit, (stored) => ({
    geofence_enabled: hasRing(stored),
    geofence_radius_m: readRadius(stored.geofence_radius_m),
  }));
}

/**
 * Does not redraw the map. toggleEditPin calls ensureSelectedFence itself, and within drawAll
 * renderPins follows.
 */
function setEditingPin(isOn: boolean) {
  isEditingPin = isOn;
  byId('editPin').textContent = isOn ? 'Stop editing' : 'Edit pin';
}

async function toggleEditPin() {
  if (!selectedSite()) return tell('Select a site first.');
  setEditingPin(!isEditingPin);
  ensureSelectedFence();
}

const movePin = (position: Position) => void (isEditingPin && setSelectedPinAndSave(page.selectedId, position));

/** The site is named by the caller: another one may be selected when the device has found its position. */
async function setSelectedPinAndSave(id: string, { lat, lng }: Position) {
  try {
    await changeSite(id, { lat, lng });
  } catch (error) {
    // Where it was dropped, the pin would pass for saved.
    ensureSelectedFence();
    return tell(`Pin save failed: ${reasonOf(error)}`);
  }
  await refreshAll();
  // Another site may have been selected during the save; moving the map back to this one would
  // then take the user away from it.
  if (page.selectedId === id) selectSite(id);
}

/**
 * Failure is told here and becomes null, so callers need no catch of their own and just stop on
 * null.
 */
const devicePosition = () =>
  positionFix().catch(async () => {
    await tell('Location blocked / unavailable.');
    return null;
  });

async function showMyLocation() {
  const position = await devicePosition();
  if (position) page.map?.goTo(position, 15);
}

async function captureLocation() {
  // Read before the wait, so the position goes to the site that was selected when the button was
  // pressed.
  const id = page.selectedId;
  const position = await devicePosition();
  if (!position) return undefined;
  if (!id) return tell('Select a site first (or create one), then capture location into it.');
  return setSelectedPinAndSave(id, position);
}

async function deleteSite() {
  const site = selectedSite();
  if (!site) return tell('Select a site first.');
  if (
    !(await askYesNo(`Delete site "${site.site_name}"?\nThis removes it from the portal list.`, {
      verb: 'Delete site',
      isDestructive: true,
    }))
  )
    return undefined;
  try {
    await archiveSite(site.id);
  } catch (error) {
    return tell(reasonOf(error) || 'Delete failed');
  }
  // Clears the snapshot, ring and pin editing at once, so nothing can be edited on the archived
  // site while the list is loading.
  selectSite(undefined);
  return refreshAll();
}

async function openProfilePage() {
  if (!selectedSite()) return tell('Select a site first.');
  location.assign(`/subcontractor/site-profile?site_pk=${encodeURIComponent(page.selectedId)}`);
}

/**
 * The list does not depend on the mode, so the buttons and the pins are all that change.
 */
function choosePins(mode: typeof pinMode) {
  pinMode = mode;
  byId('showAll').setAttribute('aria-pressed', String(mode === 'all'));
  byId('showOne').setAttribute('aria-pressed', String(mode === 'one'));
  renderPins();
}

function wire() {
  const filter = () => {
    // Comes before renderList, which takes its cards from list.begun.
    list.startAgain();
    renderList();
    renderPins();
  };
  input('statusFilter').addEventListener('change', filter);
  input('siteSearch').addEventListener('input', filter);
  const [enabled, radius] = [input('fenceEnabled'), input('fenceRadius')];
  enabled.addEventListener('change', () => fenceChanged({ geofence_enabled: enabled.checked }));
  radius.addEventListener('input', () => fenceChanged({ geofence_radius_m: readRadius(radius.value) }));
  reportSaving((state, error) => {
    // The fresh load replaces the local records with what is now stored. A failed save loads
    // nothing and is told to the user.
    if (state === 'saved') void refreshAll();
    if (state === 'failed') void tell(`Save failed: ${reasonOf(error)}`);
  });
  whenUnanswered(refreshAll);
  wireActions(document.body, {
    ...createActions(async (created) => {
      // Loading comes first, because selectSite looks the id up in page.sites and would not find
      // the new site there yet.
      await refreshAll();
      selectSite(created?.id);
    }),
    showAll: { run: () => choosePins('all') },
    showOne: { run: () => choosePins('one') },
    showMyLocation: { run: showMyLocation, busy: 'Locating…' },
    captureLocation: { run: captureLocation, busy: 'Locating…' },
    toggleEditPin: { run: toggleEditPin },
    deleteSite: { run: deleteSite },
    openProfilePage: { run: openProfilePage },
  });
}

void start();
