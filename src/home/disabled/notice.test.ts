// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { BVRenderModuleDisabled, type ModuleNotice } from './notice.ts';

/**
 * Renders into the jsdom document and gives back the text of each direct child of main, in order.
 * Each call replaces the body's children, so one case does not see the output of another.
 */
const shown = (notice?: ModuleNotice) => {
  BVRenderModuleDisabled(notice);
  return [...document.querySelectorAll('main > *')].map(({ textContent }) => textContent);
};
const hint = 'Ask your admin to enable this module.';

test('the notice says what it knows and falls back to the general words', () => {
  expect(shown()).toEqual(['Module not enabled yet', 'This module is not enabled yet.', hint, 'Back to Dashboard']);
  expect(document.querySelector('a')?.getAttribute('href')).toBe('/subcontractor/subcontractor-dashboard');
  expect(shown({ title: '', message: '<b>Soon</b>' }).slice(0, 2)).toEqual(['Module not enabled yet', '<b>Soon</b>']);
});

// Null and undefined bring the default, which shows the hint. The values false, 0 and '' pass
// through ?? and hide it, while 'no' is a non-empty string and counts as yes.
test.each([
  [undefined, true],
  [null, true],
  [false, false],
  [0, false],
  ['', false],
  ['no', true],
])('the hint with showAdminHint %j: %s', (showAdminHint, isShown) =>
  expect(shown({ showAdminHint }).includes(hint)).toBe(isShown),
);
