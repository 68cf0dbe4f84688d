/*
 * Checks how the older sites page reads a raw site record: its pin, ring fence, status label and
 * whether it passes the filters.
 */
import { expect, test } from 'vitest';
import { hasRing, passes, pinOf, statusTag } from './reading.ts';

test.each([
  [
    { lat: 95, lng: 1 },
    { lat: 95, lng: 1 },
  ],
  [{ lat: 0, lng: 0 }, null],
  [
    { latitude: '53.1', longitude: ' -2 ' },
    { lat: 53.1, lng: -2 },
  ],
])('%j has its pin at %j', (site, pin) => expect(pinOf({ id: 1, ...site })).toEqual(pin));

test.each([
  [undefined, false],
  [' Yes ', true],
  ['0', false],
  [true, true],
])('a ring fence of %j is on: %s', (geofence_enabled, isOn) => expect(hasRing({ id: 1, geofence_enabled })).toBe(isOn));

test('a search finds a site by what the page shows of it, and an unknown status only without a filter', () => {
  const site = { id: 1, site_id: 'NO-1', job_number: 'J-7', postcode: 'LS1 6EN', status: 'completed' };
  expect(statusTag(site)).toBe('Completed');
  // The search for "no-1" fails although site_id is "NO-1", because passes does not look at
  // site_id. The spaces around " ls1 " are trimmed away.
  expect([passes(site, 'all', ' ls1 '), passes(site, 'all', 'no-1'), passes(site, 'live', '')]).toEqual([
    true,
    false,
    false,
  ]);
});
