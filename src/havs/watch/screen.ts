import type { Tone } from '../../ui/badge.ts';
import { byId } from '../../ui/by-id.ts';
import { show } from '../words.ts';
import type { DeviceProfile } from './packets.ts';

/** The displays that more than one part of the page writes. */

export function showStatus(state: string, subLine: string, tone: Tone = '') {
  show('havsState', state, tone);
  show('havsStateSub', subLine);
}

const detectionTexts = {
  need_sensor: 'Reading sensor… keep watch still',
  stabilizing: 'Stabilizing… keep still for ~3s',
  armed: 'Logging armed — waiting for vibration',
  armed_unassigned: 'Logging armed — tool UNASSIGNED',
  armed_at_work: 'Exposure logging active',
};

export function setDetectionUi(mode: keyof typeof detectionTexts) {
  if (mode.startsWith('armed')) show('havsStateSub', detectionTexts[mode]);
  else showStatus('Idle', detectionTexts[mode]);
}

export const setSensorBadge = (text: string) => show('sensorState', text);

export const showScale = (mgPerLsb: number) => show('mgPerLsb', mgPerLsb.toFixed(4));

let isShownConnected = false;

/** A button with `data-needs` works only while a device is connected: any, or one of the profile that it names. */
export function enableButtonsFor(profile: DeviceProfile) {
  for (const button of document.querySelectorAll<HTMLButtonElement>('button[data-needs]')) {
    button.disabled = !isShownConnected || !['link', profile].includes(button.dataset.needs!);
  }
}

/** With the device's name while it is connected. */
export function setConnected(profile: DeviceProfile, deviceName?: string) {
  isShownConnected = deviceName !== undefined;
  show('connection', isShownConnected ? 'Connected' : 'Not connected', isShownConnected ? 'good' : 'bad');
  show('deviceName', deviceName ?? '—');
  byId('connect').classList.toggle('primary', !isShownConnected);
  enableButtonsFor(profile);
}
