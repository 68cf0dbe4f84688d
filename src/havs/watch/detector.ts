import { Baseline } from './baseline.ts';
import { type Clock, type Journal, Throttle } from './clock.ts';
import { armMovementOf, type MetricSnapshot } from './metrics.ts';
import { DETECT, DETECT_DEFAULTS, type Tuning } from './tuning.ts';

/** Decides when a tool starts and stops: thresholds with a gap between them, held for a time, and gates against the arm. */

export type HavsState = 'ON' | 'OFF';

export interface DetectorListener extends Journal {
  armed(hasBaseline: boolean): void;
  /** The state has changed already when this is told. */
  committed(state: HavsState, metric: number): void;
}

const armingDelayMs = { withBaseline: 2500, without: 1000 };

const passesSpikeGate = ({ spike }: MetricSnapshot) => spike <= DETECT.onMaxSpikeRatio;

const bypassesFlatness = ({ metricMg }: MetricSnapshot) => metricMg >= DETECT.onBypassHpFlatMg;
const passesFlatnessGate = (figures: MetricSnapshot) =>
  bypassesFlatness(figures) || figures.hpFlat <= DETECT.onMaxHpFlatRatio;

const mostArmMovement = ({ hpMg }: MetricSnapshot) =>
  hpMg >= DETECT.onBypassDynMinusHpHpMg
    ? Infinity
    : Math.max(DETECT.onMaxDynMinusHpMg, DETECT.onMaxDynMinusHpRatio * hpMg);
const passesArmGate = (figures: MetricSnapshot) => armMovementOf(figures) <= mostArmMovement(figures);

const feelsLikeTool = (figures: MetricSnapshot) =>
  passesSpikeGate(figures) && passesFlatnessGate(figures) && passesArmGate(figures);

export class Detector {
  actualState: HavsState = 'OFF';
  tuning: Tuning = DETECT_DEFAULTS;
  readonly baseline: Baseline;
  /** The state that is wanted, and since when without a break. */
  #candidate: { state: HavsState; since: number } | undefined;
  #effectiveFrom = Infinity;
  readonly #lastCommit = { ON: -Infinity, OFF: -Infinity };
  readonly #detectLine = new Throttle(2000);
  readonly #clock: Clock;
  readonly #listener: DetectorListener;

  constructor(clock: Clock, listener: DetectorListener) {
    this.#clock = clock;
    this.#listener = listener;
    this.baseline = new Baseline(listener);
  }

  /** Until it is armed again the detector only learns. */
  disarm() {
    this.#effectiveFrom = Infinity;
    this.baseline.reset();
    this.#detectLine.reset();
  }

  /** Without a commit: whoever lost the link closes the session. */
  linkLost() {
    this.actualState = 'OFF';
    this.disarm();
  }

  /** Without a commit too, but what was learned of this wrist still holds. */
  interrupt() {
    this.actualState = 'OFF';
    this.#candidate = undefined;
  }

  maybeEnableDetection() {
    const { isReady } = this.baseline;
    this.#effectiveFrom = this.#clock.now() + (isReady ? armingDelayMs.withBaseline : armingDelayMs.without);
    this.#listener.armed(isReady);
  }

  force(state: HavsState, metric: number) {
    this.#candidate = undefined;
    this.#commit(state, metric);
  }

  updateStateMachine(figures: MetricSnapshot) {
    const now = this.#clock.now();
    const readiness = this.baseline.observe(
      now,
      figures.metricMg,
      this.tuning.offThresholdMg,
      this.actualState !== 'ON',
    );
    if (readiness) this.maybeEnableDetection();
    if (readiness === 'bypassed') this.#effectiveFrom = now;
    if (now < this.#effectiveFrom) return;

    const wanted = this.#stateWantedBy(figures);
    if (this.#detectLine.isDue(now)) this.#listener.trace(this.#describe(figures, wanted, now));
    if (this.#candidate?.state !== wanted) this.#candidate = { state: wanted, since: now };
    else if (wanted !== this.actualState && this.#hasWaitedFor(wanted, this.#candidate.since, now)) {
      this.#commit(wanted, figures.metricMg);
    }
  }

  get #onThreshold() {
    const { isReady, adaptiveThreshold } = this.baseline;
    return Math.max(this.tuning.onThresholdMg, isReady ? adaptiveThreshold : DETECT.provisionalOnThresholdMg);
  }

  #stateWantedBy(figures: MetricSnapshot): HavsState {
    if (this.actualState === 'ON') return figures.metricMg <= this.tuning.offThresholdMg ? 'OFF' : 'ON';
    return figures.metricMg >= this.#onThreshold && feelsLikeTool(figures) ? 'ON' : 'OFF';
  }

  #hasWaitedFor(wanted: HavsState, since: number, now: number) {
    const { onHoldMs, offHoldMs, minOnMs, minOffMs } = this.tuning;
    return wanted === 'ON'
      ? now - since >= onHoldMs && now - this.#lastCommit.OFF >= minOffMs
      : now - since >= offHoldMs && now - this.#lastCommit.ON >= minOnMs;
  }

  #commit(state: HavsState, metric: number) {
    this.actualState = state;
    this.#lastCommit[state] = this.#clock.now();
    this.#listener.committed(state, metric);
  }

  #describe(figures: MetricSnapshot, wanted: HavsState, now: number) {
    const yes = (passes: boolean) => (passes ? 'Y' : 'N');
    const mg = (value: number) => (value === Infinity ? '∞' : value.toFixed(1));
    const candidate = this.#candidate;
    return [
      `Detect#${figures.seq} metric=${mg(figures.metricMg)}mg use=${figures.tag} fmt=${figures.fmt || '?'}`,
      `spike=${figures.spike.toFixed(2)} sok=${yes(passesSpikeGate(figures))}`,
      `flat=${figures.hpFlat.toFixed(2)} fok=${yes(passesFlatnessGate(figures))}${bypassesFlatness(figures) ? '(bypass)' : ''}`,
      `dh=${mg(armMovementOf(figures))} dhMax=${mg(mostArmMovement(figures))} dhok=${yes(passesArmGate(figures))}`,
      `base=${mg(this.baseline.mean)}±${mg(this.baseline.deviation)}`,
      `thrOn=${mg(this.#onThreshold)} thrOff=${mg(this.tuning.offThresholdMg)} wantNow=${wanted} actual=${this.actualState}`,
      `cand=${candidate ? `${candidate.state}@${((now - candidate.since) / 1000).toFixed(1)}s` : '—'}`,
    ].join(' ');
  }
}
