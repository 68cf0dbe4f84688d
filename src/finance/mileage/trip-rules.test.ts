import { expect, test } from 'vitest';
import {
  fmtDurSeconds,
  maybeAutoStartOrStop,
  milesOf,
  type Step,
  type StoredMileageTrip,
  tripBegunBy,
} from './trip-rules.ts';

const milesPerDegree = (3958.7613 * Math.PI) / 180;
const place = (mile: number) => ({ lat: mile / milesPerDegree, lng: 0, accuracy_m: null });
const trip: StoredMileageTrip = {
  id: 1,
  auto: true,
  auto_miles: 0,
  start_location: place(0),
  last_fix: { ...place(0), ts_ms: 0 },
};

type Fix = [ms: number, mph: number | null, mile?: number];

const drive = (running: StoredMileageTrip | undefined, fixes: Fix[]) =>
  fixes.reduce<Step>(
    (step, [ts_ms, mph, mile = 0]) =>
      maybeAutoStartOrStop(step, { ...place(mile), ts_ms, speed_mps: mph && mph / 2.236936 }),
    { state: {}, trip: running },
  );

test.each<[string, StoredMileageTrip | undefined, Fix[], Step['command']]>([
  [
    'just 12 mph for 15 s',
    undefined,
    [
      [0, 12.001],
      [15_000, 12.001],
    ],
    'start',
  ],
  [
    'not quite 15 s',
    undefined,
    [
      [0, 30],
      [14_999, 30],
    ],
    undefined,
  ],
  [
    'one slow fix between',
    undefined,
    [
      [0, 30],
      [5000, 11.999],
      [10_000, 30],
      [20_000, 30],
    ],
    undefined,
  ],
  [
    'a device without speeds',
    undefined,
    [
      [0, null],
      [10_000, null, 0.1],
      [25_000, null, 0.25],
    ],
    'start',
  ],
  [
    'whose first fix counts as standing',
    undefined,
    [
      [0, null],
      [15_000, null, 0.2],
    ],
    undefined,
  ],
  [
    '3 mph for two minutes',
    trip,
    [
      [0, 3],
      [120_000, 3],
    ],
    'stop',
  ],
  [
    'a queue that moves on',
    trip,
    [
      [0, 0],
      [60_000, 4],
      [61_000, 0],
      [130_000, 0],
    ],
    undefined,
  ],
  [
    'standing on a trip started by hand',
    { ...trip, auto: false },
    [
      [0, 0],
      [600_000, 0],
    ],
    undefined,
  ],
])('%s', (_, running, fixes, command) => {
  expect(drive(running, fixes).command).toBe(command);
});

test.each<[string, Fix[], number]>([
  ['fixes too close in time', [[4999, 30, 1]], 0],
  [
    'there and back',
    [
      [5000, 30, 15],
      [10_000, 30, 0],
    ],
    30,
  ],
  [
    'a jump, and the road after it',
    [
      [5000, 30, 25],
      [10_000, 30, 27],
    ],
    2,
  ],
])('miles of %s', (_, fixes, miles) => {
  expect(drive(trip, fixes).trip!.auto_miles).toBeCloseTo(miles);
});

test('typed miles come first, then the larger of those added up and the straight line', () => {
  const driven = { ...trip, auto_miles: 30 };
  expect([milesOf(driven, place(0), 12.5), milesOf(driven, place(0)), milesOf(trip, null)]).toEqual([12.5, 30, null]);
  expect(milesOf(trip, place(7))).toBeCloseTo(7);
  const locked = drive({ ...trip, auto_miles: 0.3 }, [[3_600_000, 0, 45]]).trip!;
  for (const end of [place(45), null]) expect(milesOf(locked, end)).toBeCloseTo(45);
});

test.each([
  [{ started_at: '2026-06-01T08:00:00Z' }, true],
  [{ started_at: '2026-06-01 08:00:01' }, true],
  [{ started_at: '2026-06-01T07:00:00Z' }, false],
  [{ started_at: '2026-06-01T08:00:00Z', stopped_at: '2026-06-01T08:00:20Z' }, false],
  [{}, false],
])('whether %j is the trip of a start without an answer', (listed, isIt) => {
  expect(Boolean(tripBegunBy({ started_at: '2026-06-01T08:00:00.700Z' }, [{ id: 1, ...listed }]))).toBe(isIt);
});

test('durations are rounded down', () => {
  expect([59.9, 60, 3600, 3725, -4].map(fmtDurSeconds)).toEqual(['59s', '1m', '1h 0m', '1h 2m', '0s']);
});
