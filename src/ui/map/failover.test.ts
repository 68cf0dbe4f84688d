import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type TileReports, withFailover } from './failover.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function watch(rules: { trustsLoaded: boolean; stallAfter?: number }) {
  const mounted: number[] = [];
  let reports!: TileReports;
  withFailover({ count: 3, ...rules }, (index, given) => {
    mounted.push(index);
    reports = given;
  });
  return {
    mounted,
    load: () => reports.loaded(),
    fail: (times: number) => Array.from({ length: times }).forEach(reports.failed),
  };
}

test('the fourth failed tile brings the next source, and the last source stays', () => {
  const tiles = watch({ trustsLoaded: true });
  tiles.fail(3);
  expect(tiles.mounted).toEqual([0]);
  tiles.fail(1);
  tiles.fail(9);
  tiles.fail(9);
  expect(tiles.mounted).toEqual([0, 1, 2]);
});

test.each([
  [true, [0]],
  [false, [0, 1]],
])('errors after a loaded tile, with trust in it %s', (trustsLoaded, mounted) => {
  const tiles = watch({ trustsLoaded });
  tiles.load();
  tiles.fail(4);
  expect(tiles.mounted).toEqual(mounted);
});

test('a silent source is left when its time is up, and one that answered is not', () => {
  const tiles = watch({ trustsLoaded: true, stallAfter: 6500 });
  vi.advanceTimersByTime(6499);
  expect(tiles.mounted).toEqual([0]);
  vi.advanceTimersByTime(1);
  expect(tiles.mounted).toEqual([0, 1]);
  tiles.load();
  vi.advanceTimersByTime(60_000);
  expect(tiles.mounted).toEqual([0, 1]);
});
