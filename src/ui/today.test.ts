// @vitest-environment jsdom
import { afterEach, expect, it, vi } from 'vitest';
import { keepToday } from './today.ts';

afterEach(() => vi.useRealTimers());

it('moves a preset day on with the calendar, and leaves a chosen one', () => {
  vi.useFakeTimers({ now: new Date('2026-03-02T16:40') });
  const [preset, chosen] = [document.createElement('input'), document.createElement('input')];
  for (const field of [preset, chosen]) keepToday(field);
  chosen.value = '2026-02-27';

  vi.setSystemTime(new Date('2026-03-03T07:40'));
  expect(preset.value).toBe('2026-03-02');
  dispatchEvent(new Event('pointerdown'));
  expect([preset.value, chosen.value]).toEqual(['2026-03-03', '2026-02-27']);
});
