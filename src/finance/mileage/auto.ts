import { readStored, writeStored } from '../../runtime/stored.ts';
import { write } from '../../ui/by-id.ts';
import { knowsPosition } from '../../ui/position.ts';
import { showStatus } from '../status.ts';
import { isDriverSignedIn, keepTrip, runningTrip } from './running-trip.ts';
import { type AutoState, maybeAutoStartOrStop, type TrackFix } from './trip-rules.ts';
import { isChanging, startTrip, stopTrip } from './trips.ts';

/** Follows the device while Auto is on, and does what the rules say. */

const setting = 'bv_mileage_auto_enabled';

let autoState: AutoState = {};
let autoWatchId: number | undefined;

export function followSetting(isOn = readStored(setting) === '1') {
  write('autoLabel', `Auto: ${isOn ? 'ON' : 'OFF'}`);
  if (isOn) startAutoWatch();
  else stopAutoWatch();
}

export function toggleAuto() {
  const isOn = autoWatchId === undefined && readStored(setting) !== '1';
  writeStored(setting, isOn ? '1' : '0');
  followSetting(isOn);
}

function startAutoWatch() {
  if (autoWatchId !== undefined) return;
  if (!knowsPosition()) return showStatus('Auto unavailable (no GPS)', 'bad');
  const options = { enableHighAccuracy: true, timeout: 15_000, maximumAge: 5000 };
  autoWatchId = navigator.geolocation.watchPosition(follow, null, options);
}

function stopAutoWatch() {
  if (autoWatchId !== undefined) navigator.geolocation.clearWatch(autoWatchId);
  autoWatchId = undefined;
  autoState = {};
}

function follow(position: GeolocationPosition) {
  if (!position.coords || isChanging()) return;
  // Whoever has the phone now is on a journey of their own.
  if (!isDriverSignedIn()) return void (autoState = {});
  const fix = posToFix(position);
  const before = runningTrip();
  const { state, trip, command } = maybeAutoStartOrStop({ state: autoState, trip: before }, fix);
  autoState = state;
  if (trip && trip !== before) keepTrip(trip);
  if (command === 'start') void startTrip(fix);
  if (command === 'stop') void stopTrip(fix);
}

const posToFix = ({ coords, timestamp }: GeolocationPosition): TrackFix => ({
  lat: coords.latitude,
  lng: coords.longitude,
  accuracy_m: coords.accuracy || null,
  speed_mps: Number.isFinite(coords.speed) ? coords.speed : null,
  ts_ms: timestamp || Date.now(),
});
