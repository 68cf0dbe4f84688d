/*
 * Runs tables of required keys against granted ones, and of raw values against the lists read from
 * them. Matching is case-sensitive, and a wildcard covers its own stem as well as what lies below
 * it.
 */
import { expect, test } from 'vitest';
import { hasPermission, normalizePermissions } from './permissions.ts';

// `admin.*` does not reach `administration.view`, because wildcards are compared by whole
// segments, not by leading letters.
test.each<[string, string[], boolean]>([
  ['forms.view', ['forms.view'], true],
  ['forms.view', [' forms.view '], true],
  ['Forms.view', ['forms.view'], false],
  ['admin.permissions.manage', ['admin.*'], true],
  ['admin.permissions.manage', ['admin.permissions.*'], true],
  ['admin', ['admin.*'], true],
  ['admin.permissions.manage', ['admin'], false],
  ['administration.view', ['admin.*'], false],
  ['anything.at.all', ['*'], true],
  ['', [], true],
  ['rams.view', [], false],
])('%s with %j granted: %s', (required, granted, expected) => {
  expect(hasPermission(required, granted)).toBe(expected);
});

test.each<[unknown, string[]]>([
  [undefined, []],
  [[' rams.view ', '', null], ['rams.view']],
  [{ permissions: ['rams.view'] }, ['rams.view']],
  [{ toolbox: true, rams: 1, forms: 'true' }, ['feature.toolbox']],
  [' * ', ['*']],
])('%j is read as %j', (sent, keys) => {
  expect(normalizePermissions(sent)).toEqual(keys);
});
