import type { Clock } from './clock.ts';
import { magnitudeOf, type Sample } from './decoder.ts';

/** The figures of the last second of samples. All accelerations are in milli-g. */

export interface MetricSnapshot {
  seq: number;
  fmt: string;
  /** Which figure is the metric: on a wrist always the high-pass one, which slow movements do not raise. */
  tag: string;
  metricMg: number;
  /** RMS about the mean, so without gravity. */
  dynMg: number;
  /** RMS of the changes from sample to sample. */
  deltaMg: number;
  hpMg: number;
  /** Small for a running tool, large for a sweeping arm. */
  hpFlat: number;
  /** Large for jerky work, such as digging. */
  spike: number;
  n: number;
  tMs: number;
}

export const noFigures: MetricSnapshot = {
  seq: 0,
  fmt: '',
  tag: '',
  metricMg: 0,
  dynMg: 0,
  deltaMg: 0,
  hpMg: 0,
  hpFlat: 0,
  spike: 0,
  n: 0,
  tMs: 0,
};

/** What moves the wrist without being vibration. */
export const armMovementOf = ({ dynMg, hpMg }: MetricSnapshot) => Math.max(0, dynMg - hpMg);

const windowMs = 1000;
const hpCutoffHz = 3;
const filterTimeConstant = 1 / (2 * Math.PI * hpCutoffHz);
const fewestForFigures = 10;
const fewestForCalibration = 20;

/** An insertion sort: for a few dozen numbers it is several times as fast as the built-in one, and it runs all day. */
function ascending(values: readonly number[]) {
  const sorted = values.slice();
  for (let next = 1; next < sorted.length; next++) {
    const value = sorted[next]!;
    let place = next;
    for (; place > 0 && sorted[place - 1]! > value; place--) sorted[place] = sorted[place - 1]!;
    sorted[place] = value;
  }
  return sorted;
}

const at = (sorted: number[], fraction: number) => sorted[Math.floor((sorted.length - 1) * fraction)] ?? 0;

/** Always one of the values: there is no interpolation. */
export const quantile = (values: readonly number[], fraction: number) => at(ascending(values), fraction);

function ratioToMedian(values: number[], fraction: number) {
  const sorted = ascending(values);
  return at(sorted, fraction) / Math.max(0.001, at(sorted, 0.5));
}

function rms(values: number[]) {
  let squares = 0;
  for (const value of values) squares += value * value;
  return Math.sqrt(squares / values.length);
}

interface Entry {
  t: number;
  x: number;
  y: number;
  z: number;
  /** The high-pass filter's output at this sample. */
  hx: number;
  hy: number;
  hz: number;
}

/** A first-order RC high-pass. A sample with none before it gives 0. */
function filtered(t: number, [x, y, z]: Sample, last?: Entry): Entry {
  if (!last) return { t, x, y, z, hx: 0, hy: 0, hz: 0 };
  const a = filterTimeConstant / (filterTimeConstant + Math.max(0.001, (t - last.t) / 1000));
  return { t, x, y, z, hx: a * (last.hx + x - last.x), hy: a * (last.hy + y - last.y), hz: a * (last.hz + z - last.z) };
}

function dynamicRms(window: Entry[]) {
  const sum = { x: 0, y: 0, z: 0 };
  for (const { x, y, z } of window) {
    sum.x += x;
    sum.y += y;
    sum.z += z;
  }
  const n = window.length;
  let squares = 0;
  for (const { x, y, z } of window) squares += (x - sum.x / n) ** 2 + (y - sum.y / n) ** 2 + (z - sum.z / n) ** 2;
  return Math.sqrt(squares / n);
}

export class Metrics {
  /** Outlives a disconnection: the event that closes the session still needs it. */
  lastMetricSnapshot = noFigures;
  readonly #clock: Clock;
  #window: Entry[] = [];
  /** The length of the filter's output for each entry of the window, and of the step between each two. */
  #highPass: number[] = [];
  #steps: number[] = [];

  constructor(clock: Clock) {
    this.#clock = clock;
  }

  /** The new figures, or nothing while there are too few samples. */
  pushAccSample(sample: Sample, fmt: string): MetricSnapshot | undefined {
    this.#slideWindow(sample);
    if (this.#window.length < fewestForFigures) return undefined;
    const hpMg = rms(this.#highPass);
    this.lastMetricSnapshot = {
      seq: this.lastMetricSnapshot.seq + 1,
      fmt,
      tag: 'hp',
      metricMg: hpMg,
      dynMg: dynamicRms(this.#window),
      deltaMg: rms(this.#steps),
      hpMg,
      hpFlat: ratioToMedian(this.#highPass, 0.9),
      spike: ratioToMedian(this.#steps, 0.95),
      n: this.#window.length,
      tMs: this.#clock.now(),
    };
    return this.lastMetricSnapshot;
  }

  #slideWindow(sample: Sample) {
    const last = this.#window.at(-1);
    const entry = filtered(this.#clock.monotonic(), sample, last);
    this.#window.push(entry);
    this.#highPass.push(magnitudeOf(entry.hx, entry.hy, entry.hz));
    if (last) this.#steps.push(magnitudeOf(entry.x - last.x, entry.y - last.y, entry.z - last.z));
    while (this.#window[0]!.t < entry.t - windowMs) {
      this.#window.shift();
      this.#highPass.shift();
      this.#steps.shift();
    }
  }

  /** What the sensor feels, in milli-g; at rest that is gravity. Nothing while there are too few samples to say. */
  medianMagnitude(): number | undefined {
    if (this.#window.length < fewestForCalibration) return undefined;
    return ascending(this.#window.map(({ x, y, z }) => magnitudeOf(x, y, z)))[this.#window.length >> 1];
  }

  emptyWindow() {
    this.#window = [];
    this.#highPass = [];
    this.#steps = [];
  }
}

export const describeFigures = ({ seq, fmt, tag, metricMg, dynMg, deltaMg, hpMg, hpFlat, spike, n }: MetricSnapshot) =>
  `Metric#${seq} fmt=${fmt || '?'} use=${tag} metric=${metricMg.toFixed(1)}mg dyn=${dynMg.toFixed(1)}mg ` +
  `delta=${deltaMg.toFixed(1)}mg hp=${hpMg.toFixed(1)}mg flat=${hpFlat.toFixed(2)} spike=${spike.toFixed(2)} n=${n}`;
