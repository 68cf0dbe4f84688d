import { expect, test } from 'vitest';
import { readIds, startsWithYes } from './changes.ts';
import { openSignPage, signatureFacts } from './documents.ts';
import { kindLabel } from './entries.ts';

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
    'Assigned 5 · Signed 2 · Outstanding 0',
    false,
  ],
  [{ signatures: { pending: 3 } }, 'Assigned 0 · Signed 0 · Outstanding 3', true],
  [{}, 'Assigned 0 · Signed 0 · Outstanding 0', false],
])('%j reads "%s"', (item, text, canBeSigned) => {
  expect(signatureFacts(item).line.join(' · ')).toBe(text);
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
