/*
 * Brings the sites hub to life: it connects the controls, then starts the storage check, the map
 * and the sign-in without letting one wait for another. The list and the users depend on
 * hub.companyId, which loadMe() fills in, so refresh() asks for them only after that. The map and
 * the list can arrive in either order, and openMap() therefore draws from the list already held. A
 * map that fails to load leaves the rest of the page working.
 */
import { companyIdOf, getLastMe, loadMe as loadSignedIn, type MeRecord } from '../../runtime/me.ts';
import { apiData, apiResponse, reasonOf } from '../../runtime/request.ts';
import { readStoredJson, removeStored } from '../../runtime/stored.ts';
import { safeArray } from '../../runtime/text.ts';
import { whileBusy } from '../../ui/busy.ts';
import { byId, input } from '../../ui/by-id.ts';
import { markMapUnavailable } from '../../ui/map/unavailable.ts';
import { whenBack } from '../../ui/today.ts';
import { whenUnanswered } from '../../ui/unanswered.ts';
import {
  ensureCreateDraftOverlays,
  isNewSiteAwaited,
  loadUsersForCompany,
  pressForNewSite,
  wireCreate,
} from './create.ts';
import { loadSites, renderSitesFromCache, showAllPins, showNoSites, wireList } from './list.ts';
import { deselect, isSelectedEdited, pressForSelected, selectSite, wireSelected } from './selected.ts';
import { hub } from './state.ts';

async function start() {
  // The controls are connected before the first request, so they answer while the data is still on
  // its way. The list gets its actions handed in from here.
  wireList({ select: selectSite, deselect, tryAgain: refresh });
  wireSelected();
  wireCreate();
  wireButtons();
  whenUnanswered(refresh);
  whenBack(() => loadSites({ inPlace: true }));
  void checkLindenpassStatus();
  void openMap();
  await refresh();
}

/** Without a signal at the start, nobody knows yet whose sites to ask for. */
async function refresh() {
  // Once the company is known, a refresh loads just the sites. Until then each refresh tries the
  // sign-in again.
  if (hub.companyId) return loadSites();
  if (await loadMe()) await Promise.all([loadSites(), loadUsersForCompany()]);
}

function wireButtons() {
  byId('back').addEventListener('click', () => history.back());
  const button = byId<HTMLButtonElement>('refreshSites');
  button.addEventListener('click', () => whileBusy(button, 'Loading...', refresh));
  for (const id of ['showAllPins', 'fitAllSites']) {
    byId(id).addEventListener('click', showAllPins);
  }
}

async function openMap() {
  const box = byId('mapBig');
  try {
    const { openHubMap } = await import('./map.ts');
    hub.map = await openHubMap(box, {
      // The selected site is asked first, and the new site only when that press was not used. One
      // press thus never moves both pins.
      onPress: (position) => void (pressForSelected(position) || pressForNewSite(position)),
      isAwaited: () => isSelectedEdited() || isNewSiteAwaited(),
      subject: () => hub.selectedSiteId,
    });
  } catch {
    return markMapUnavailable(box);
  } finally {
    // Runs after the early return in the catch as well, so the placeholder look goes whether or
    // not the map came.
    box.classList.remove('bv-skeleton');
  }
  // Sites that arrived before the map could not be given pins then; they are drawn now from the
  // list in memory.
  renderSitesFromCache();
  ensureCreateDraftOverlays();
}

/** False when nobody is signed in; the guard is then on its way to the sign-in page. */
async function loadMe(): Promise<boolean> {
  try {
    // Outside development this stays undefined, and the optional calls below do nothing.
    const development = import.meta.env.DEV ? await import('../development-session.ts') : undefined;
    await development?.ensureLocalSession();
    // The guard's own load comes first: it renews an expired sign-in.
    const signedIn = getLastMe() ?? (await loadSignedIn()) ?? (await apiData<MeRecord>('/api/users/me'));
    const me = (await development?.withLocalCompany(signedIn)) ?? signedIn;
    hub.companyId = companyIdOf(me);
    input('company_id').value = `${hub.companyId} - ${me.company?.company_name || hub.companyId}`;
    byId('companyBadge').textContent = hub.companyId || '-';
    const { email, uid, role } = me.user ?? {};
    byId('loginToast').textContent = `Logged in: ${email || uid || '-'} (${role || 'user'})`;
    if (!hub.companyId) showNoSites('No company scope on this account');
    // An account without a company also gives false: refresh() then loads neither sites nor users.
    return hub.companyId !== '';
  } catch (error) {
    input('company_id').value = 'Not logged in';
    byId('loginToast').textContent = reasonOf(error);
    showNoSites(reasonOf(error));
    return false;
  }
}

const offlineUpdates = 'kestrelbox_offline_updates';

/** Tells whether documents can be stored just now. */
async function checkLindenpassStatus() {
  // A request that fails and an answer that is not ok both count as offline, so a lost connection
  // does not reject here.
  const isOnline = await apiResponse('/api/storage/ping', { token: null }).then(
    ({ ok }) => ok,
    () => false,
  );
  byId('apiDot').style.background = isOnline ? '#22c55e' : '#ef4444';
  byId('apiStatus').lastElementChild!.textContent = isOnline ? 'API: online (storage ok)' : 'API: offline';
  // Returns before the stored updates are touched, so they are still there for a later start.
  if (!isOnline) return showSyncNotice('bad', 'Offline: changes will sync when online');
  const synced = storedUpdates();
  if (synced === 0) return;
  showSyncNotice('good', `Synced ${synced} file(s) after reconnect`);
  // Removed only after they were counted. The next start finds 0 and shows no notice, unless new
  // ones were stored meanwhile.
  removeStored(offlineUpdates);
}

function storedUpdates() {
  return safeArray(readStoredJson(offlineUpdates)).length;
}

function showSyncNotice(tone: 'good' | 'bad', text: string) {
  const notice = byId('syncNotif');
  notice.className = tone;
  notice.textContent = text;
  notice.hidden = false;
}

declare global {
  interface Window {
    /** Opens one site over the hub. No button here does: it is there for whatever embeds this page. */
    openSiteProfileModal?: (sitePk: number | string) => Promise<void>;
  }
}

// The dialog's code is loaded at the first call; later calls get the same module without loading
// it again.
window.openSiteProfileModal = async (sitePk) => {
  const { openSiteProfileModal } = await import('./profile-dialog.ts');
  await openSiteProfileModal(sitePk);
};

void start();
