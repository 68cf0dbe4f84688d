import { afterEach, expect, test } from 'vitest';
import { localDay, localTime, utcDay } from '../../ui/dates.ts';
import { comingSunday, thisMonday, weekEndingOn } from './dates.ts';

const zone = process.env.TZ;
afterEach(() => void (process.env.TZ = zone));

test.each([
  ['Wednesday', '2025-01-01T12:00', '2025-01-05', '2024-12-30'],
  ['Sunday', '2025-01-05T12:00', '2025-01-05', '2024-12-30'],
  ['Monday', '2025-01-06T12:00', '2025-01-12', '2025-01-06'],
  ['half past midnight on a Monday', '2025-01-06T00:30', '2025-01-12', '2025-01-06'],
  ['the night the clocks go forward', '2025-03-30T00:30', '2025-03-30', '2025-03-24'],
])('on a %s the week is the local one, in every time zone', (_, now, sunday, monday) => {
  for (const place of ['Europe/London', 'Pacific/Auckland', 'America/Los_Angeles']) {
    process.env.TZ = place;
    expect([comingSunday(new Date(now)), thisMonday(new Date(now))]).toEqual([sunday, monday]);
    expect(weekEndingOn(sunday).map(localDay).at(-1)).toBe(sunday);
    expect(localDay(weekEndingOn(sunday)[0]!)).toBe(monday);
  }
});

test('a record made after midnight in summer time carries the UTC day and the local time', () => {
  process.env.TZ = 'Europe/London';
  const now = new Date('2025-07-01T00:30');
  expect([utcDay(now), localTime(now)]).toEqual(['2025-06-30', '00:30']);
});
