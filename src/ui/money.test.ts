import { expect, test } from 'vitest';
import { formatGBPFromPence } from './money.ts';

test.each([
  [99, 0, '£1'],
  [150, 0, '£2'],
  [-150, 0, '-£2'],
  [125_000, 0, '£1,250'],
  [125_000, 2, '£1,250.00'],
  [undefined, 0, '£0'],
  ['twelve', 0, '—'],
])('%s pence with %i decimals: %s', (pence, decimals, text) => expect(formatGBPFromPence(pence, decimals)).toBe(text));
