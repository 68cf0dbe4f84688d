/*
 * Holds the form catalogues to fixed totals and to the pages on disk, then tries the role table,
 * the search, the hub filter and the compliance bands against known answers. Adding or removing a
 * form shifts several of these totals, so they have to be counted again with it. The page check
 * looks under `src/pages` from the working directory, so the tests must run from the project root.
 */
import { existsSync } from 'node:fs';
import { expect, test } from 'vitest';
import { bandOf } from './compliance/records.ts';
import { type DemoState, itemsOf, passes } from './hub/records.ts';
import { BRONTAVEL_FORMS, formKeys, formPath } from './records.ts';
import { allowedByTable, DEFAULT_RBAC, FORMS, formsMatching } from './roles/records.ts';

test('every form of the table has its page', () => {
  expect(formKeys.filter((key) => !existsSync(`src/pages${formPath(key)}.astro`))).toEqual([]);
});

test('the 27 checklists have codes of their own and ask 152 questions', () => {
  expect(new Set(BRONTAVEL_FORMS.map(({ id }) => id)).size).toBe(27);
  expect(BRONTAVEL_FORMS.flatMap(({ questions }) => questions).filter((text) => text.endsWith('?'))).toHaveLength(152);
});

test.each([
  ['Site Manager', 10],
  ['Operative', 9],
  ['Plant Manager', 8],
  ['Engineer', 7],
  ['Contracts', 2],
  ['Buyer', 0],
  ['operative', 10],
])('the role table allows %s %i forms', (role, count) => {
  // "operative" in small letters is no role of the table, so it counts as Admin and gets all 10,
  // while "Operative" loses the one audits form and gets 9.
  expect(FORMS.filter((form) => allowedByTable(form, role, DEFAULT_RBAC))).toHaveLength(count);
});

test('the library is searched by name, code and description', () => {
  expect([' HAVS ', 'inspection', 'form_005'].map((search) => formsMatching(search, '').length)).toEqual([1, 6, 2]);
});

const nothingStored: DemoState = { myForms: [], tasks: [], defects: [] };

test.each([
  [{}, 44],
  [{ site: 'Mill Lane' }, 44],
  [{ status: 'pending' }, 0],
  [{ search: 'loler' }, 2],
  [{ type: 'Environment' }, 1],
])('the hub narrowed to %o lists %i blank forms', (filter, count) => {
  expect(itemsOf('library', nothingStored).filter((item) => passes(item, filter))).toHaveLength(count);
});

test.each([
  [90, 'Compliant'],
  [89.6, 'At Risk'],
  [70, 'At Risk'],
  [69.9, 'Non-Compliant'],
  [undefined, 'Non-Compliant'],
])('a score of %s is %s', (compliance_score, text) => {
  const counts = { forms_required: 0, forms_completed: 0, forms_on_time: 0, forms_late: 0 };
  // Scores are banded unrounded: 89.6 stays "At Risk", and a missing score falls into the lowest
  // band.
  expect(bandOf({ ...counts, compliance_score }).text).toBe(text);
});
