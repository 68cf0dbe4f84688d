import { expect, test } from 'vitest';
import { daysBetween, formatDay, readDate } from './dates.ts';

test.each([
  ['2026-03-01', '01/03/2026'],
  ['2026-02-30', '2026-02-30'],
  ['soon', 'soon'],
  [null, '—'],
])('the day %j reads %s', (day, text) => {
  expect(formatDay(day)).toBe(text);
});

test('days are counted by the calendar, whatever the hour', () => {
  expect(daysBetween(readDate('2026-03-28T23:30')!, readDate('2026-03-30')!)).toBe(2);
});
