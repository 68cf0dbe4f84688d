/*
 * Learns the mean and spread of a vibration metric at rest and decides when they are ready for
 * use. Samples enter through observe in order of time, in milliseconds. Readiness comes from
 * lasting stillness or from strong vibration that goes on too long to wait; from then on nothing
 * more is learned until reset.
 */
import { type Journal, Throttle } from './clock.ts';
import { quantile } from './metrics.ts';
import { DETECT } from './tuning.ts';

const stillnessWindowMs = 3500;
const stillForMs = 1500;

const seconds = (milliseconds: number) => (milliseconds / 1000).toFixed(1);

/** What this wrist and this sensor feel at rest. It is learned once for each connection. */
export class Baseline {
  isReady = false;
  mean = 0;
  #variance = 0;
  #learnedAt: number | undefined;
  #stillSince: number | undefined;
  #violentSince: number | undefined;
  readonly #recent = { times: [] as number[], metrics: [] as number[] };
  readonly #stabilizingLine = new Throttle(2500);
  readonly #journal: Journal;

  constructor(journal: Journal) {
    this.#journal = journal;
  }

  get deviation() {
    return Math.sqrt(Math.max(0, this.#variance));
  }

  /**
   * Moves with each learned sample. If a bypass came before anything was learned, mean and
   * deviation are both 0, and so is this.
   */
  get adaptiveThreshold() {
    return this.mean + DETECT.baselineK * this.deviation;
  }

  reset() {
    this.isReady = false;
    this.mean = this.#variance = 0;
    this.#learnedAt = this.#stillSince = this.#violentSince = undefined;
    this.#stabilizingLine.reset();
  }

  /** Tells how the baseline became ready, if this sample made it so. */
  observe(now: number, metric: number, offThresholdMg: number, mayLearn: boolean): 'bypassed' | 'still' | undefined {
    this.#remember(now, metric);
    if (this.isReady) return undefined;
    if (this.#isBypassed(now, metric)) return 'bypassed';

    // Held between 8 and 18 mg: an off threshold of 20 gives 12, one of 10 gives 8, one of 40
    // gives 18.
    const bound = Math.min(18, Math.max(8, 0.6 * offThresholdMg));
    // A quantile lets a few jolts pass without ending the stillness.
    const p90 = quantile(this.#recent.metrics, 0.9);
    const isStill = p90 <= bound;
    // The first moments of a tool come while the wrist still counts as still. Taken for rest, they would hide later work.
    if (isStill && mayLearn && metric <= bound) this.#learn(now, metric);
    if (this.#hasKeptStill(now, isStill)) return 'still';

    if (this.#stabilizingLine.isDue(now)) {
      const figures = `vibe=${metric.toFixed(1)}mg p90=${p90.toFixed(1)}mg bound=${bound.toFixed(0)}mg`;
      this.#journal.trace(`Stabilizing: ${figures} still=${isStill ? 'Y' : 'N'}`);
    }
    return undefined;
  }

  #remember(now: number, metric: number) {
    const { times, metrics } = this.#recent;
    times.push(now);
    metrics.push(metric);
    // The sample just added is never older than the window, so the list cannot run empty here.
    while (times[0]! < now - stillnessWindowMs) {
      times.shift();
      metrics.shift();
    }
  }

  #isBypassed(now: number, metric: number) {
    // One weaker sample clears the start, so the vibration must hold without a break.
    this.#violentSince = metric >= DETECT.bypassBaselineOnMg ? (this.#violentSince ?? now) : undefined;
    const held = now - (this.#violentSince ?? now);
    if (held < DETECT.bypassBaselineHoldMs) return false;
    this.#journal.log(`Baseline bypass (high vibration ${seconds(held)}s): vibe=${metric.toFixed(1)}mg`);
    return (this.isReady = true);
  }

  #hasKeptStill(now: number, isStill: boolean) {
    this.#stillSince = isStill ? (this.#stillSince ?? now) : undefined;
    const held = now - (this.#stillSince ?? now);
    if (held < stillForMs) return false;
    const learned = `mean=${this.mean.toFixed(1)} std=${this.deviation.toFixed(1)}`;
    this.#journal.log(`Baseline ready (still ${seconds(held)}s): ${learned}`);
    return (this.isReady = true);
  }

  /** An exponentially weighted mean and variance. */
  #learn(now: number, metric: number) {
    const elapsed = now - (this.#learnedAt ?? now);
    this.#learnedAt = now;
    // The weight follows the time passed, not the number of samples, and its cap keeps one sample
    // after a long gap from replacing the mean. Samples without a time difference still count a
    // little.
    const weight = elapsed > 0 ? Math.min(0.25, elapsed / DETECT.baselineTauMs) : 0.02;
    // Both at 0 means nothing is learned yet; the first sample becomes the mean outright.
    if (this.mean === 0 && this.#variance === 0) {
      this.mean = metric;
      return;
    }
    // Taken before the mean moves, as the variance needs it too. From mean 4 and variance 0, a
    // metric of 8 at weight 0.25 gives mean 5 and variance 3.
    const difference = metric - this.mean;
    this.mean += weight * difference;
    this.#variance = (1 - weight) * (this.#variance + weight * difference ** 2);
  }
}
