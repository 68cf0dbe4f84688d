import { signInAddress } from '../../runtime/next.ts';
import { reasonOf } from '../../runtime/request.ts';
import { pause } from '../../ui/timing.ts';
import type { FinalisingReason } from '../records.ts';
import { say } from '../words.ts';
import { tryAutofillOperative, tryAutofillSite } from './autofill.ts';
import type { Bluetooth } from './bluetooth.ts';
import { hasCredentials, isAutoToolDetectEnabled, linkIdentifiers } from './fields.ts';
import { chooseDevice } from './link.ts';
import { log } from './log-panel.ts';
import {
  attribution,
  detector,
  exposure,
  link,
  lockedOn,
  messenger,
  sensor,
  sessions,
  silence,
  syncUserToWatch,
  uploads,
} from './parts.ts';
import { setConnected, setDetectionUi, setSensorBadge } from './screen.ts';

/** A browser opens its device chooser only within about five seconds of a press, however slow the site's network is. */
const patienceMs = 3000;

const waitBrieflyFor = (work: Promise<unknown>) => Promise.race([work, pause(patienceMs)]);

/** Who works where, and with which tools. Never fails. */
export async function learnCircumstances() {
  await tryAutofillOperative();
  await tryAutofillSite();
  await attribution.refreshCatalogue();
  // On a slow network the watch is connected before these answers are there.
  if (link.isConnected) exposure.startDailyPolling();
}

export async function connectAuto() {
  const { bluetooth } = navigator;
  if (!bluetooth) return say('Web Bluetooth not available in this browser', 'bad');
  if (!hasCredentials()) {
    say('Please login to use HAVS Watch');
    log('Auth required: no ingest key and no bearer token present');
    return location.assign(signInAddress());
  }
  try {
    await waitBrieflyFor(learnCircumstances());
    attribution.takeLastTool();
    await openLink(bluetooth);
    await startLogging();
  } catch (error) {
    log(`Connect failed: ${reasonOf(error)}`);
    say('Connect failed — check watch pairing/advertising mode', 'bad');
  }
}

async function openLink(bluetooth: Bluetooth) {
  const { profile } = sensor.decoder;
  const identifiers = linkIdentifiers();
  log('Requesting Bluetooth device…');
  // Until a device is chosen nothing changes: a watch that is at work goes on if the chooser is dismissed.
  const device = await chooseDevice(bluetooth, profile, identifiers.service);
  await link.giveWayTo(device);
  beginAnew();
  await link.connect(device, identifiers);
  exposure.beginAnew();
  const name = link.deviceName ?? (link.isWristband ? 'Wristband' : 'S5');
  setConnected(profile, name);
  log(`Connected to ${name}`);
}

function beginAnew() {
  detector.disarm();
  setDetectionUi('need_sensor');
  sensor.reset();
  setSensorBadge(`${lockedOn()} (not streaming)`);
  sessions.counter.reset();
}

async function startLogging() {
  await link.startNotifications();
  await link.cmdStartAcc25Hz();
  silence.heard();
  if (!link.isWristband) await syncUserToWatch();
  exposure.startDailyPolling();
  void uploads.sendWaiting();
  messenger.forgetHavsState();
  messenger.scheduleWatchHavsState(detector.actualState);
  attribution.applyAutoToolModeUi();
  // Whoever leaves the question open, or closes it, and goes straight to work is logged all the same.
  detector.maybeEnableDetection();
  if (!attribution.isToolChosen && !isAutoToolDetectEnabled()) void attribution.openToolPrompt();
  say('Watch connected — logging ready', 'good');
}

/**
 * The session that ends may cross a limit, and its wearer has to feel that before the link goes. Its event is safe on
 * the device by then, so a bad signal need not hold up the button; but a warning that has begun is told to its end.
 */
export async function stopStream(reason: FinalisingReason) {
  await waitBrieflyFor(sessions.finalizeOpenSession(reason).then(() => exposure.settled()));
  await waitBrieflyFor(exposure.warned());
  if (link.accStreaming || reason === 'stop stream') await link.cmdStopStream().catch(() => {});
  silence.streamEnded();
}

export async function disconnect() {
  exposure.stopDailyPolling();
  if (!link.isConnected) return;
  await stopStream('manual disconnect');
  await link.disconnect();
}
