/*
 * Checks event times against a fixed clock: today, an earlier day, unreadable text and a missing
 * time.
 */
import { expect, test, vi } from 'vitest';
import { fmtTimelineWhen } from './activity.ts';

test.each([
  ['2025-03-01T09:05:00', 'Today 09:05'],
  ['2025-02-28T17:40:00', '2025-02-28 17:40'],
  ['last week', 'last week'],
  [undefined, '—'],
])('an event of %j happened "%s"', (time, shown) => {
  vi.useFakeTimers({ now: new Date('2025-03-01T12:00:00') });
  expect(fmtTimelineWhen(time)).toBe(shown);
  vi.useRealTimers();
});
