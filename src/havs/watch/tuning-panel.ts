import { input } from '../../ui/by-id.ts';
import { say, show } from '../words.ts';
import type { Detector } from './detector.ts';
import { log } from './log-panel.ts';
import {
  describeHolds,
  describeThresholds,
  DETECT_DEFAULTS,
  tunedByHand,
  tunedForMagnitude,
  type Tuning,
  tuningFields,
} from './tuning.ts';

/** The detector's settings follow the chosen tool until somebody has set them by hand. */
export class TuningPanel {
  #userTuningTouched = false;
  readonly #detector: Detector;

  constructor(detector: Detector) {
    this.#detector = detector;
  }

  autoTuneFor(magnitude: number | null) {
    if (this.#userTuningTouched || magnitude === null) return;
    this.#detector.tuning = tunedForMagnitude(this.#detector.tuning, magnitude);
    this.refreshDetectUi();
    log(`Auto-tune (tool): vib=${magnitude.toFixed(2)}m/s² ${describeThresholds(this.#detector.tuning)}`);
  }

  apply() {
    const typed = tunedByHand(this.#detector.tuning, ({ id }) => input(id).value);
    this.#tuneByHand(typed, 'Tuning applied');
  }

  reset() {
    this.#tuneByHand(DETECT_DEFAULTS, 'Tuning reset');
  }

  refreshDetectUi() {
    const { tuning } = this.#detector;
    show('debounceTxt', describeHolds(tuning));
    for (const { id, setting } of tuningFields) input(id).value = String(tuning[setting]);
  }

  #tuneByHand(tuning: Tuning, news: string) {
    this.#userTuningTouched = true;
    this.#detector.tuning = tuning;
    this.refreshDetectUi();
    const times = `hold=${tuning.onHoldMs}/${tuning.offHoldMs}ms min=${tuning.minOnMs}/${tuning.minOffMs}ms`;
    log(`Tuning: ${describeThresholds(tuning)} ${times}`);
    say(news);
  }
}
