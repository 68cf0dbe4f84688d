import { describe, expect, test } from 'vitest';
import { Detector } from './detector.ts';
import { type MetricSnapshot, noFigures, quantile } from './metrics.ts';
import { Sensor } from './sensor.ts';
import { DETECT_DEFAULTS, describeHolds, tunedByHand, tunedForMagnitude, type Tuning } from './tuning.ts';
import { mostEvents, WristLog, wristLogFileName } from './wrist-log.ts';

/** A wristband's sensor and the detector behind it, with a frame every 40 ms. */
function wrist() {
  let time = -40;
  const clock = { now: () => time, monotonic: () => time };
  const news: string[] = [];
  const figures = new Map<number, MetricSnapshot>();
  const journal = { log: (line: string) => news.push(`${time} ${line}`), trace() {} };
  const detector = new Detector(clock, { ...journal, armed() {}, committed: (state) => journal.log(state) });
  const measured = (snapshot: MetricSnapshot) => {
    figures.set(time, snapshot);
    detector.updateStateMachine(snapshot);
  };
  const sensor = new Sensor(clock, { ...journal, battery() {}, measured });
  sensor.decoder.setProfile('wristband');

  const each = (milliseconds: number, step: (index: number) => void) => {
    for (let index = 0; index < milliseconds / 40; index++) {
      time += 40;
      step(index);
    }
  };
  const play = (milliseconds: number, zOf: (index: number) => number) =>
    each(milliseconds, (index) => {
      const frame = new Uint8Array(20);
      new DataView(frame.buffer).setInt16(9, zOf(index), true);
      sensor.receive(frame);
    });
  /** Figures straight into the detector: a steady tool, unless told otherwise. */
  const feel = (milliseconds: number, metricMg: number, others: Partial<MetricSnapshot> = {}) =>
    each(milliseconds, () =>
      measured({ ...noFigures, metricMg, hpMg: metricMg, dynMg: metricMg, hpFlat: 1, spike: 1, ...others }),
    );
  return { sensor, detector, news, figures, play, feel };
}

test('stillness, a grinder, stillness and a swinging arm make one session', () => {
  const { detector, news, figures, play } = wrist();
  detector.maybeEnableDetection();
  play(6000, () => 1000);
  play(6000, (index) => (index % 2 === 0 ? 1100 : 900));
  play(6000, () => 1000);
  play(6000, (index) => 1000 + Math.round(400 * Math.sin(2 * Math.PI * index * 0.04)));

  expect(news).toEqual(['1880 Baseline ready (still 1.5s): mean=0.0 std=0.0', '8040 ON', '15960 OFF']);
  expect([...figures.keys()][0]).toBe(360);
  const about = (value: number) => expect.closeTo(value, 2);
  expect(figures.get(6520)).toMatchObject({ metricMg: about(52.9), dynMg: about(73.38), hpFlat: about(1.28) });
  expect(figures.get(8040)).toMatchObject({ metricMg: about(72.62), dynMg: 100, deltaMg: 200, spike: 1, n: 26 });
  expect(figures.get(23_960)!.metricMg).toBeGreaterThan(80);
});

describe('with a baseline', () => {
  function rested(tuning: Tuning = DETECT_DEFAULTS) {
    const resting = wrist();
    resting.detector.tuning = tuning;
    resting.feel(5000, 0);
    resting.news.length = 0;
    return resting;
  }

  test.each([
    ['at the threshold', 22, {}, 'ON'],
    ['below it', 21.9, {}, 'OFF'],
    ['jerky', 200, { spike: 8.1 }, 'OFF'],
    ['uneven', 119, { hpFlat: 2.7 }, 'OFF'],
    ['uneven but strong', 120, { hpFlat: 9 }, 'ON'],
    ['with a moving arm', 100, { dynMg: 161 }, 'OFF'],
    ['with a little of it', 100, { dynMg: 160 }, 'ON'],
    ['violent, whatever the arm does', 250, { dynMg: 900 }, 'ON'],
  ])('vibration that is %s', (_, metric, others, state) => {
    const { detector, feel } = rested();
    feel(2000, metric, others);
    expect(detector.actualState).toBe(state);
  });

  test('one sample out of line starts a hold anew; once ON, only the OFF threshold counts', () => {
    const { news, feel } = rested();
    feel(1480, 50);
    feel(40, 0);
    feel(1560, 50);
    feel(4000, 19, { spike: 20 });
    feel(2960, 18);
    feel(40, 19);
    feel(3040, 18);
    expect(news).toEqual(['8040 ON', '18080 OFF']);
  });

  test('a state lasts its least time, however short the holds', () => {
    const { news, feel } = rested({ ...DETECT_DEFAULTS, onHoldMs: 0, offHoldMs: 0 });
    feel(80, 50);
    feel(2520, 0);
    feel(4000, 50);
    expect(news).toEqual(['5040 ON', '7560 OFF', '10560 ON']);
  });
});

test('without a baseline the detector needs arming and a stronger vibration', () => {
  const { detector, feel } = wrist();
  feel(5000, 100);
  detector.maybeEnableDetection();
  feel(5000, 29);
  expect(detector.actualState).toBe('OFF');
  feel(1560, 30);
  expect(detector.actualState).toBe('ON');
});

test('somebody who is at work already needs no stillness', () => {
  const { news, feel } = wrist();
  feel(4000, 800);
  expect(news).toEqual(['1520 Baseline bypass (high vibration 1.5s): vibe=800.0mg', '3040 ON']);
});

test('a tool that starts before the wrist has rested hides no later work', () => {
  const { news, feel, detector } = wrist();
  detector.maybeEnableDetection();
  feel(1000, 0);
  for (const _ of ['first', 'later']) {
    feel(5000, 100);
    feel(8000, 0);
  }
  expect(news.map((line) => line.split(' ')[1])).toEqual(['ON', 'OFF', 'Baseline', 'ON', 'OFF']);
});

test('a noisy sensor raises the threshold above a low setting', () => {
  const { detector, feel } = wrist();
  detector.tuning = { ...DETECT_DEFAULTS, onThresholdMg: 5 };
  feel(5000, 9);
  feel(3000, 8.9);
  expect([detector.baseline.mean, detector.actualState]).toEqual([9, 'OFF']);
});

test('calibration takes twenty samples for one g', () => {
  const { sensor, play } = wrist();
  play(19 * 40, () => 2000);
  expect(sensor.calibrateAssume1g()).toMatch('Need more samples');
  play(40, () => 2000);
  expect(sensor.calibrateAssume1g()).toBe('Calibrated: mg/LSB ≈ 0.5000');
});

test('a quantile is one of the values', () => {
  const descending = Array.from({ length: 25 }, (_, index) => 25 - index);
  expect([0.5, 0.9, 0.95].map((fraction) => quantile(descending, fraction))).toEqual([13, 22, 23]);
});

test('tuning follows the tool, and takes from the user only what makes sense', () => {
  expect([3.5, 7.5, 7.6].map((ms2) => tunedForMagnitude(DETECT_DEFAULTS, ms2).onThresholdMg)).toEqual([14, 22, 30]);
  const typed: Record<string, string> = {
    onThresholdMg: ' 10 ',
    onHoldMs: '60001',
    offHoldMs: '2250',
    minOnMs: 'soon',
  };
  const tuning = tunedByHand(DETECT_DEFAULTS, ({ setting }) => typed[setting] ?? '');
  expect(tuning).toEqual({ ...DETECT_DEFAULTS, onThresholdMg: 10, offThresholdMg: 9, offHoldMs: 2250 });
  expect(describeHolds(tuning)).toBe('ON 1.5s / OFF 2.3s');
});

test('a full wrist log gives up its oldest events', () => {
  const log = new WristLog();
  log.start(new Date());
  for (let tMs = 0; tMs <= mostEvents; tMs++) log.push({ tMs, type: 'notify', len: 0, head: null, hex: '' });
  expect([log.events.length, log.events[0]!.tMs, log.events.at(-1)!.tMs]).toEqual([mostEvents, 1, mostEvents]);
  expect(wristLogFileName('S5 Pro/2', 's5', '2025-01-31T08:15:02.123Z')).toBe(
    'wrist-log_S5-Pro-2_s5_2025-01-31T08-15-02-123Z.json',
  );
});
