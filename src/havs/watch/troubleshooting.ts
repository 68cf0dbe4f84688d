import { reasonOf } from '../../runtime/request.ts';
import type { Action } from '../../ui/actions.ts';
import { saveFile } from '../../ui/save-file.ts';
import { say } from '../words.ts';
import { stopStream } from './connecting.ts';
import type { HavsState } from './detector.ts';
import { log } from './log-panel.ts';
import { buildWristbandSetTimePacket, commands } from './packets.ts';
import { detector, link, messenger, sensor, sessions, syncUserToWatch, tuningPanel } from './parts.ts';
import { showScale } from './screen.ts';
import { wristLogFileName } from './wrist-log.ts';

/** The buttons with which a device is tried out. */

const writing = (name: string, write: () => Promise<unknown>): Action => ({
  run: () => write().catch((error) => log(`${name} error: ${reasonOf(error)}`)),
});

function calibrate() {
  say(sensor.calibrateAssume1g());
  showScale(sensor.decoder.mgPerLsb);
}

async function syncTimeDateToWatch() {
  if (!link.isWristband) {
    say('Time/date sync pending — vendor packet not mapped yet');
    return log('Time/date sync: vendor packet not mapped; skipping.');
  }
  await link.writeCmd({ label: 'Wristband time set', bytes: buildWristbandSetTimePacket() });
  say('Time set (wristband)');
}

function force(state: HavsState) {
  const isAlready = state === 'ON' ? detector.actualState === 'ON' : detector.actualState !== 'ON' || !sessions.isOpen;
  if (isAlready) return say(`Already HAVS ${state}`);
  log(`MANUAL: Force HAVS ${state}`);
  detector.force(state, sensor.metrics.lastMetricSnapshot.metricMg);
}

function startWristLog() {
  sensor.wristLog.start(new Date());
  log(`Wrist log START (${sensor.decoder.profile})`);
  say('Wrist log started');
}

function downloadWristLog() {
  const { wristLog, decoder } = sensor;
  wristLog.isRecording = false;
  const file = {
    kind: 'brontavel_wrist_log',
    profile: decoder.profile,
    started_at: wristLog.startedAt,
    ended_at: new Date().toISOString(),
    device_name: link.deviceName,
    mg_per_lsb: decoder.mgPerLsb,
    accel_format: decoder.accelFormat,
    events: wristLog.events,
  };
  const name = wristLogFileName(file.device_name, file.profile, file.ended_at);
  saveFile(name, JSON.stringify(file, null, 2), 'application/json');
  log(`Wrist log STOP + downloaded (${file.events.length} events)`);
  say('Wrist log downloaded');
}

function clearWristLog() {
  sensor.wristLog.clear();
  log('Wrist log cleared');
  say('Wrist log cleared');
}

export const troubleshooting: Record<string, Action> = {
  calibrate: { run: calibrate },
  testVibration: writing('Vibe', () => (link.isWristband ? link.cmdWristbandVibePulse() : messenger.enqueueVibe(120))),
  testMessage: writing('Message', () => messenger.enqueueWatchText('BRONT')),
  startStream: writing('Stream', () => link.cmdStartAcc25Hz()),
  stopStream: { run: () => stopStream('stop stream') },
  syncTime: writing('Time', syncTimeDateToWatch),
  syncUser: writing('User card', syncUserToWatch),
  getBattery: writing('Battery', () => link.writeCmd(commands.getBattery)),
  getSteps: writing('Steps', () => link.writeCmd(commands.getSteps)),
  getMac: writing('MAC', () => link.writeCmd(commands.getMac)),
  getWearStatus: writing('Wear status', () => link.writeCmd(commands.getWearStatus)),
  startWristLog: { run: startWristLog },
  downloadWristLog: { run: downloadWristLog },
  clearWristLog: { run: clearWristLog },
  forceOn: { run: () => force('ON') },
  forceOff: { run: () => force('OFF') },
  applyTuning: { run: () => tuningPanel.apply() },
  resetTuning: { run: () => tuningPanel.reset() },
};
