/*
 * Builds the objects of the watch page once, when the module loads, and joins them through
 * callbacks. Many callbacks name parts that are declared further down, so none may run before the
 * whole module has been evaluated. Parts handed over directly, such as the detector to the tuning
 * panel or the messenger to the exposure, must already exist at that point, which fixes the order
 * of those declarations. A lost link and a changed tool each touch several parts, so their steps
 * are gathered in functions at the end.
 */
import { typed } from '../../ui/by-id.ts';
import { say, show } from '../words.ts';
import { Attribution } from './attribution.ts';
import { deviceClock } from './clock.ts';
import { Detector } from './detector.ts';
import { Exposure } from './exposure.ts';
import { operativeEmail, siteReference } from './fields.ts';
import { Link } from './link.ts';
import { log, trace } from './log-panel.ts';
import { Messenger } from './messenger.ts';
import { setConnected, setDetectionUi, setSensorBadge, showStatus } from './screen.ts';
import { Sensor } from './sensor.ts';
import { Sessions } from './sessions.ts';
import { Silence } from './silence.ts';
import { TuningPanel } from './tuning-panel.ts';
import { Uploads } from './uploads.ts';

/** The parts of the watch page and who tells whom: link → sensor → detector → sessions → uploads → exposure → wrist. */

export const link: Link = new Link({
  profile: () => sensor.decoder.profile,
  log,
  frame(bytes) {
    setSensorBadge(
      link.accStreaming ? `${lockedOn()}${detector.baseline.isReady ? '' : ', stabilizing'}` : 'Not streaming',
    );
    sensor.receive(bytes);
  },
  lost: endLink,
});

export const sensor: Sensor = new Sensor(deviceClock, {
  log,
  trace,
  battery: (charge) => show('battery', charge),
  measured(figures) {
    // Comes first because it also looks for a gap that no timer has noticed yet. The old session
    // is then closed at its last frame before the new figures reach the detector and the record.
    silence.heard();
    show('rmsNow', `${figures.metricMg.toFixed(1)} mg`);
    detector.updateStateMachine(figures);
    sessions.record(figures.metricMg);
  },
});

export const detector: Detector = new Detector(deviceClock, {
  log,
  trace,
  armed: (hasBaseline) => setDetectionUi(armedMode(hasBaseline)),
  // The promise is dropped on purpose: detection goes on with the next frame while the session is
  // still being uploaded.
  committed: (state, metric) => void (state === 'ON' ? sessions.commitHAVSOn(metric) : sessions.commitHAVSOff()),
});

export const silence: Silence = new Silence({
  began(lastHeard) {
    // The session ends when the watch was last heard, not when the silence was noticed. With a
    // last frame at 10:00:00 and the gap found at 10:01:00, it ends at 10:00:00.
    sessions.endAtLastFrame(lastHeard);
    detector.interrupt();
    messenger.scheduleWatchHavsState('OFF');
    showStatus('Idle', 'No data from the watch');
    show('rmsNow', '—');
  },
  ended: () => setDetectionUi(armedMode(detector.baseline.isReady)),
});

export const tuningPanel = new TuningPanel(detector);

export const attribution: Attribution = new Attribution({
  picked(magnitude) {
    // The thresholds are set for the new tool before toolChanged asks the detector to enable
    // itself.
    tuningPanel.autoTuneFor(magnitude);
    sessions.correctTool();
    toolChanged();
  },
  dropped: toolChanged,
  canAsk: () => link.isConnected,
});

export const messenger = new Messenger(link, log);
export const exposure = new Exposure(link, messenger, (isUnnamed) => attribution.backendLacksTool(isUnnamed));
export const uploads = new Uploads(exposure);
export const sessions = new Sessions({
  link,
  messenger,
  metrics: sensor.metrics,
  silence,
  attribution,
  exposure,
  uploads,
});

export const lockedOn = () => `Locked @${sensor.decoder.layout.offset}/${sensor.decoder.layout.endian}`;

function armedMode(hasBaseline: boolean) {
  // Whoever was at work when the link came is not told to keep still.
  if (!hasBaseline && !sessions.isOpen) return 'stabilizing';
  // A missing tool outranks work in progress: an open session without a tool shows
  // 'armed_unassigned', even while the baseline is not ready.
  if (!attribution.current) return 'armed_unassigned';
  return sessions.isOpen ? 'armed_at_work' : 'armed';
}

function toolChanged() {
  detector.maybeEnableDetection();
  // A card that cannot be sent to the wrist must not undo or hold up the change of tool, so its
  // failure is dropped.
  syncUserToWatch().catch(() => {});
}

export async function syncUserToWatch() {
  if (link.isWristband) {
    say('User card sync not mapped for Wristband');
    return log('Wristband: user card sync not mapped; skipping.');
  }
  const tool = typed('toolName');
  await messenger.syncIdentityToWatch({ email: operativeEmail(), site: siteReference(), tool });
  say('User card mapping pending — sent Brontavel card via messages');
}

/** The tool, the profile, the scale and the wrist log outlive the link. */
function endLink() {
  log('Disconnected');
  // Must precede finalizeOpenSession. It still knows the last frame, so an unnoticed silence
  // closes the session at that time; the next call then finds nothing open and cannot book the gap
  // as work.
  silence.streamEnded();
  void sessions.finalizeOpenSession('disconnect');
  exposure.linkLost();
  setSensorBadge('—');
  setConnected(sensor.decoder.profile);
  // Follows streamEnded, which may close a gap and write a detection text to the same display.
  showStatus('Idle', 'Waiting for watch');
  detector.linkLost();
  messenger.forgetHavsState();
  sensor.reset();
  sessions.counter.freeze();
}
