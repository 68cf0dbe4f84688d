import { backendBase } from '../../runtime/base.ts';
import { companyIdOf, type MeRecord, signedInUser, wasUnanswered } from '../../runtime/me.ts';
import { reasonOf } from '../../runtime/request.ts';
import { type Action, wireActions } from '../../ui/actions.ts';
import { byId, write } from '../../ui/by-id.ts';
import { openBeforeChoosing } from '../../ui/choices.ts';
import { tell } from '../../ui/dialogs.ts';
import { _linkRadiusNumberAndRange } from '../../ui/map/radius.ts';
import { toggleMenu } from '../../ui/menu.ts';
import { showProgress } from '../../ui/message-line.ts';
import { pause } from '../../ui/timing.ts';
import { readSitePk } from '../records.ts';
import { loadSite } from '../requests.ts';
import { showError } from './banner.ts';
import { refreshDashboard } from './dashboard.ts';
import {
  openKestrelboxFromProfile,
  openKestrelboxInductionsFolder,
  openKestrelboxSafetyFolder,
} from './drive-folders.ts';
import { form as profileForm } from './form.ts';
import { updateHeaderFromOverview } from './header.ts';
import { openWhatTheAddressSays, wireDestinations } from './navigation.ts';
import {
  applyFenceVisual,
  locateLoadedSite,
  openNearestHospitalDirections,
  place,
  showMapWhenSeen,
  whenPlaceChanges,
} from './place.ts';
import { askBackend } from './requests.ts';
import { hasUnsavedEdits, saveNowImmediate, scheduleAutoSave } from './saving.ts';
import { site } from './open-site.ts';
import { initCommercialSubTabs, initSafetySubTabs, initTabs, showChosen } from './tabs.ts';

const sitesHub = '/subcontractor/sites-hub';
const patienceBeforeLeaving = 3000;

async function start() {
  site.sitePk = readSitePk(new URLSearchParams(location.search).get('site_pk'));
  if (!site.sitePk) {
    await tell('Missing site_pk');
    return location.assign(sitesHub);
  }
  wireFrame();
  showChosen();
  // The guard renews an expired sign-in; a request that did not wait for it would fail.
  site.me = await signedInUser();
  // It leads whoever is signed out to the sign-in. Without a signal it waits, and this page says so.
  if (!site.me && !wasUnanswered()) return;
  site.me ??= await askBackend<MeRecord>('/api/users/me');
  site.companyId = companyIdOf(site.me);
  write('companyBadge', site.companyId || '-');

  site.record = (await loadSite(site.sitePk)) ?? {};
  profileForm.fill(site.record);
  updateHeaderFromOverview(site.record);
  wireAutoSave();
  site.isStarting = false;
  showProgress('saveToast', 'Tip: drag the pin or click the map to set location. Changes auto-save.');
  void locateLoadedSite();
  await openWhatTheAddressSays(false);
}

function wireFrame() {
  initTabs();
  initSafetySubTabs();
  initCommercialSubTabs();
  wireDestinations();
  wireButtons();
  showMapWhenSeen();
  const base = backendBase();
  write('configStatus', `API: ${base || '(missing — runtime-config failing)'}`);
  if (!base) {
    showError('runtime-config failed to load. API base is missing, so backend calls will fail until fixed.');
  }
}

/** The form opens for typing when it shows what is stored, and not before. */
function wireAutoSave() {
  const form = document.getElementById('siteForm') as HTMLFormElement;
  form.querySelector('fieldset')!.disabled = false;
  _linkRadiusNumberAndRange('p_geofence_radius_m', 'p_geofence_radius_m_range');
  form.addEventListener('input', ({ target }) => {
    // The map's own controls stand among the fields.
    if (!(target as Element).id.startsWith('p_')) return;
    applyFenceVisual();
    scheduleAutoSave();
  });
  for (const list of form.querySelectorAll('select')) list.addEventListener('keydown', openBeforeChoosing);
  form.addEventListener('submit', (event) => {
    event.preventDefault();
    void saveNowImmediate();
  });
  whenPlaceChanges(scheduleAutoSave);
  place.locateByPostcode();
}

async function fixPinFromAddress() {
  if (site.isStarting || !(await place.locate())) return;
  if (await saveNowImmediate()) await tell('Pin updated from address.');
}

/** What the frame's buttons do; the word stands on a button while its request runs. */
const actions: Record<string, Action> = {
  saveNowImmediate: { run: saveNowImmediate, busy: 'Saving…' },
  geocodeAddress: { run: () => place.locate(), busy: 'Searching…' },
  fixPinFromAddress: { run: fixPinFromAddress, busy: 'Searching…' },
  openNearestHospitalDirections: { run: openNearestHospitalDirections },
  openKestrelboxFromProfile: { run: openKestrelboxFromProfile },
  openKestrelboxSafetyFolder: { run: openKestrelboxSafetyFolder },
  openKestrelboxInductionsFolder: { run: openKestrelboxInductionsFolder },
  refreshDashboard: { run: refreshDashboard },
  startAgain: { run: () => location.reload() },
};

/** On a phone the dashboard begins with the figures that ask for somebody. */
function toggleFigures() {
  const areAllShown = document.querySelector('.tiles')!.classList.toggle('all');
  const button = document.getElementById('allFigures')!;
  button.setAttribute('aria-expanded', String(areAllShown));
  button.textContent = areAllShown ? 'Show key figures' : 'Show all figures';
}

/** At the desk the line of alerts and counters shows what fits. */
function togglePulse() {
  const button = byId('morePulse');
  const isOpen = button.getAttribute('aria-expanded') !== 'true';
  button.setAttribute('aria-expanded', String(isOpen));
  button.textContent = isOpen ? 'Fewer figures' : 'More figures';
}

function wireButtons() {
  byId('morePulse').addEventListener('click', togglePulse);
  byId('additions').addEventListener('click', toggleMenu);
  document.getElementById('allFigures')!.addEventListener('click', toggleFigures);
  wireActions(document.body, actions);
  document.getElementById('goBack')?.addEventListener('click', goBack);
}

/** The list of sites must not show what the last edit has just changed. */
async function goBack(event: Event) {
  if (!hasUnsavedEdits()) return;
  event.preventDefault();
  await Promise.race([saveNowImmediate(), pause(patienceBeforeLeaving)]);
  location.assign(sitesHub);
}

start().catch(async (error) => {
  const text = `Failed to load: ${reasonOf(error)}`;
  showError(text);
  write('hdrSiteName', 'Site');
  document.getElementById('startAgain')!.hidden = false;
  for (const line of document.querySelectorAll('[data-panel] > p')) line.textContent = 'Not loaded.';
  await tell(text);
});
