/*
 * Checks both guards on addresses from outside. `normalizeSafeNextPath` takes only a path and
 * returns it trimmed but otherwise unchanged; `sameSitePath` also takes a full address. The origin
 * is passed in, so no page location is needed.
 */
import { expect, test } from 'vitest';
import { normalizeSafeNextPath, sameSitePath } from './next.ts';

const origin = 'https://brontavel.example';

// `/.//evil.example` passes the checks on its first characters, but URL parsing drops the dot
// segment and leaves `//evil.example`, which would name another host.
test.each([
  ['/subcontractor/site-profile?site_pk=3&tab=rams#top', true],
  ['/login?next=%2F', true],
  ['', false],
  ['   ', false],
  ['portal', false],
  ['https://evil.example/', false],
  ['javascript:alert(1)', false],
  ['//evil.example', false],
  ['/\\evil.example', false],
  ['/\t/evil.example', false],
  ['/\n/evil.example', false],
  ['/\r/evil.example', false],
  ['/.//evil.example', false],
  ['/login', false],
  ['/old/login', false],
])('after signing in, %j is followed: %s', (next, followed) => {
  expect(normalizeSafeNextPath(next, origin)).toBe(followed ? next : '');
});

test('blanks around a path are dropped, and a missing one names no page', () => {
  expect(normalizeSafeNextPath('  /forms-library  ', origin)).toBe('/forms-library');
  expect(normalizeSafeNextPath(null, origin)).toBe('');
});

test('a way back may be a full address of this site', () => {
  expect(sameSitePath(`${origin}/sites?x=1#y`, origin)).toBe('/sites?x=1#y');
  // The parsed origin decides, so a longer host name, or this host as a user name before `@`, is
  // foreign.
  expect(sameSitePath(`${origin}.evil.example/sites`, origin)).toBe('');
  expect(sameSitePath('https://brontavel.example@evil.example/', origin)).toBe('');
});
