/*
 * Brings the watch page to life: it restores stored settings into the fields, ties fields and
 * buttons to the parts, and guards against leaving during work. All of this runs once on loading.
 * Afterwards the page reacts to events, while a recurring catch-up fetches what is still unknown
 * about the company and its tools and sends waiting uploads. Settings travel from storage to the
 * field and the part that uses them, and changes by the user travel back to storage.
 */
import { isLocalDevelopment } from '../../runtime/page.ts';
import { settings } from '../../runtime/settings.ts';
import { readStored, writeStored } from '../../runtime/stored.ts';
import { signedOutEvent } from '../../runtime/wrapper.ts';
import { wireActions } from '../../ui/actions.ts';
import { byId, input } from '../../ui/by-id.ts';
import { openBeforeChoosing } from '../../ui/choices.ts';
import { debounce } from '../../ui/timing.ts';
import { isOnlyInMemory } from '../outbox.ts';
import { ingestKeyStore } from '../requests.ts';
import { siteWasTyped } from './autofill.ts';
import { connectAuto, disconnect, learnCircumstances } from './connecting.ts';
import { companyId, hasCredentials, ingestKey, isAutoToolDetectEnabled } from './fields.ts';
import { log } from './log-panel.ts';
import { profileOf } from './packets.ts';
import { attribution, detector, exposure, link, sensor, sessions, tuningPanel, uploads } from './parts.ts';
import { enableButtonsFor, setDetectionUi, showScale } from './screen.ts';
import { troubleshooting } from './troubleshooting.ts';

const profileStore = 'bv_deviceProfile';
const autoDetectStore = 'bv_autoToolDetect';
const catchUpEveryMs = 30_000;

function toggleAdvanced() {
  // Holds the state after the click: a panel that is hidden now is about to be shown.
  const isShown = byId('advanced').hidden === true;
  byId('advanced').hidden = !isShown;
  byId('advancedToggle').setAttribute('aria-expanded', String(isShown));
  if (isShown) byId('advanced').scrollIntoView({ block: 'start' });
}

function setDeviceProfile(name: string, { persist = true, silent = false } = {}) {
  const profile = profileOf(name);
  sensor.decoder.setProfile(profile);
  // Writes back the recognised profile, so the field never keeps a name that the decoder did not
  // take.
  input('deviceProfile').value = profile;
  // Has to follow setProfile, so that the scale on display is the one now in force.
  showScale(sensor.decoder.mgPerLsb);
  enableButtonsFor(profile);
  if (persist) writeStored(profileStore, profile);
  if (!silent) log(`Device profile set: ${profile}`);
}

function restoreIngestKey() {
  input('ingestKey').value = readStored(ingestKeyStore);
  // A stored key wins. The development key is filled in only on a local page, and only if the
  // settings hold one.
  if (ingestKey() || !settings.developmentIngestKey || !isLocalDevelopment()) return;
  input('ingestKey').value = settings.developmentIngestKey;
  writeStored(ingestKeyStore, ingestKey());
  log('Auto-filled dev ingest key (local dev)');
}

function restoreSettings() {
  tuningPanel.refreshDetectUi();
  restoreIngestKey();
  const profile = readStored(profileStore);
  // With nothing stored, the default profile is applied but not saved, so storage holds only what
  // somebody chose.
  setDeviceProfile(profile, { persist: Boolean(profile), silent: true });
  input('autoToolDetect').checked = readStored(autoDetectStore) === '1';
  attribution.applyAutoToolModeUi();
}

function listenToFields() {
  // Both the site and the company field use this one debounced function: several keystrokes within
  // 300 ms, even across the two, lead to a single request.
  const refreshCatalogue = debounce(() => void attribution.refreshCatalogue(), 300);
  input('ingestKey').addEventListener('input', () => writeStored(ingestKeyStore, ingestKey()));
  input('deviceProfile').addEventListener('change', () => setDeviceProfile(input('deviceProfile').value));
  input('deviceProfile').addEventListener('keydown', openBeforeChoosing);
  input('operativeEmail').addEventListener('input', () => detector.maybeEnableDetection());
  const named = () => {
    sessions.nameWearer();
    attribution.wearerNamed(sessions.isOpen);
  };
  // Waits until the field is finished, unlike the detector, which is asked at each keystroke. The
  // first name given to an open session sticks, so a half-typed address would otherwise become its
  // wearer.
  for (const event of ['change', 'blur']) input('operativeEmail').addEventListener(event, named);
  for (const id of ['operativeEmail', 'companyId']) input(id).addEventListener('input', () => exposure.beginAnew());
  input('sitePk').addEventListener('input', () => {
    siteWasTyped();
    refreshCatalogue();
  });
  input('companyId').addEventListener('input', refreshCatalogue);
  input('autoToolDetect').addEventListener('change', () => {
    writeStored(autoDetectStore, isAutoToolDetectEnabled() ? '1' : '0');
    attribution.modeChanged();
  });
}

/** Leaving the page ends the link and with it every warning, so neither a dead token nor a stray finger may do it. */
function stayWhileAtWork() {
  const stay = (event: Event) => {
    // Work that is held only in memory would be lost with the page, so it counts as a reason to
    // stay even without a link or session. On beforeunload, preventDefault makes the browser ask
    // the user first.
    if (link.isConnected || sessions.isOpen || isOnlyInMemory()) event.preventDefault();
  };
  addEventListener(signedOutEvent, stay);
  addEventListener('beforeunload', stay);
  // By now the page is going and no reply can be awaited, so the open session is put in the outbox
  // instead of being sent.
  addEventListener('pagehide', () => sessions.leavePage());
  // The browser's back button would bring back a page that shows a link and a session which are over.
  addEventListener('pageshow', ({ persisted }) => persisted && location.reload());
}

/** From the start, while there is a signal: without company and tools no session counts, and the trench may have none. */
async function catchUp() {
  // Only one of the two runs per round. If the tools are still unknown after the company has been
  // learned, the next round fetches them.
  if (hasCredentials() && !companyId()) await learnCircumstances();
  else if (hasCredentials() && !attribution.knowsCatalogue) await attribution.refreshCatalogue();
  await uploads.sendWaiting();
}

// The troubleshooting actions are spread last, so one that shares a name with an action above
// would replace it.
wireActions(document.body, {
  connect: { run: connectAuto, busy: 'Connecting…' },
  disconnect: { run: disconnect },
  changeTool: { run: () => attribution.openToolPrompt() },
  advanced: { run: toggleAdvanced },
  ...troubleshooting,
});
restoreSettings();
listenToFields();
stayWhileAtWork();
setDetectionUi('need_sensor');
log('Ready. Click “Auto-Connect Watch”.');

void catchUp();
addEventListener('online', catchUp);
// Requests can also fail while the browser believes itself online, and then no 'online' event
// follows; the timer tries again every 30 seconds.
setInterval(catchUp, catchUpEveryMs);
