import { expect, test } from 'vitest';
import { openSignPage, countsOf } from './documents.ts';
import { kindLabel } from './entries.ts';
import { moment, readIds, startsWithYes } from './prompts.ts';

test.each([
  ['12, abc, 7x, , 12', [12, 7, 12]],
  ['1.5', [1]],
  ['John', []],
])('"%s" names the operatives %j', (answer, ids) => {
  expect(readIds(answer)).toEqual(ids);
});

test.each([
  ['NEAR_MISS', 'Near Miss'],
  [' near_miss ', 'Near Miss'],
  ['WORK_AT_HEIGHT', 'WORK AT HEIGHT'],
  ['Near Miss', 'NEAR MISS'],
  ['', 'Incident'],
  [null, 'Incident'],
])('the kind %j is shown as %s', (kind, label) => {
  expect(kindLabel(kind, { NEAR_MISS: 'Near Miss' }, 'Incident')).toBe(label);
});

test.each([
  [
    { outstanding_count: 0, signatures: { total: 5, signed: 2, pending: 3 } },
    { assigned: 5, signed: 2, outstanding: 0 },
    false,
  ],
  [{ signatures: { pending: 3 } }, { assigned: 0, signed: 0, outstanding: 3 }, true],
  [{}, { assigned: 0, signed: 0, outstanding: 0 }, false],
])('%j counts %j', (item, counts, canBeSigned) => {
  expect(countsOf(item)).toEqual(counts);
  expect('isWanted' in openSignPage && openSignPage.isWanted?.(item)).toBe(canBeSigned);
});

test.each([
  ['Yes', true],
  ['y', true],
  ['', false],
  ['only if asked', false],
])('"%s" to an investigation means %s', (answer, isRequired) => {
  expect(startsWithYes(answer)).toBe(isRequired);
});

test('a time that nobody has changed goes back as it came, and free text is not lost in a picker', () => {
  const stored = '2026-03-01T10:59:08.061Z';
  const { value, read } = moment(stored);
  expect(read?.(value)).toBe(stored);
  expect(read?.('2026-03-02T08:00')).toBe(new Date(2026, 2, 2, 8).toISOString());
  expect(read?.('')).toBeNull();
  expect(moment('after lunch on 3')).toEqual({ value: 'after lunch on 3', type: 'text' });
});
