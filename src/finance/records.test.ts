import { expect, test } from 'vitest';
import { penceFromInputGBP } from './records.ts';

test.each([
  [' £12.50 ', 1250],
  ['1,2', 1200],
  ['5£', 500],
  ['19.99', 1999],
  ['0.125', 13],
  ['-0.005', 0],
  ['-50', -5000],
  ['1e3', 100_000],
  ['££5', null],
  ['', null],
  ['twelve', null],
  ['0x10', null],
  ['1e999', null],
])('%j is %j pence', (typed, pence) => {
  expect(penceFromInputGBP(typed)).toBe(pence);
});
