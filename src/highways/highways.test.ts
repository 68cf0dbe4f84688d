import { expect, test } from 'vitest';
import { completed, coordinatesOf, type HighwaysJob, packStatus, withRequirements } from './records.ts';
import { defaultChecks, kitFor, merge, starterRams } from './suggestions.ts';

const photo = { data: 'data:,', ts: '', lat: null, lng: null };
const three = [photo, photo, photo];

test.each([
  ['no pack at all', undefined, {}, 0],
  ['three photos before', { photos: { before: three } }, {}, 25],
  ['a requirement of none, which is the usual one', { photos: { before: [photo] } }, { photos_before: 0 }, 0],
  ['a stricter template', { photos: { before: three, after: three } }, { photos_after: 4 }, 25],
  ['checks before but none after', { qa: { pre: ['a', 'b'] } }, {}, 0],
  [
    'an unsigned RAMS, kit and signatures',
    { rams: { text: 'x' }, kit: { plant: ['Van'] }, sigs: { operative: 'x' } },
    {},
    0,
  ],
  [
    'everything',
    { photos: { before: three, after: three }, rams: { signedBy: 'A' }, qa: { pre: ['a'], post: ['b'] } },
    {},
    100,
  ],
])('a pack with %s', (_, pack, template, pct) => {
  expect(packStatus(completed({ pack } as Partial<HighwaysJob>), withRequirements(template)).pct).toBe(pct);
});

test('the meridian is a place, and half a position is none', () => {
  expect(coordinatesOf({ ...photo, lat: 51.4779, lng: 0 })).toBe('51.47790, 0.00000');
  expect(coordinatesOf({ ...photo, lat: 51.4779 })).toBe('');
});

test('suggestions follow the type of work, and add nothing twice', () => {
  expect(starterRams({ workType: 'Cable pull / jointing', locationText: '' })).toMatch(
    /- Leave safe\n\nCable works: .*\n$/,
  );
  expect(starterRams({ workType: 'Sign fault repair', locationText: '' })).toMatch(/- Leave safe\n$/);
  expect(kitFor('Feeder pillar works').materials).toEqual(['Consumables']);
  const checks = { pre: ['Mine', 'TM requirement confirmed'], post: [] };
  merge(checks, defaultChecks);
  merge(checks, defaultChecks);
  expect([checks.pre[0], checks.pre.length, checks.post.length]).toEqual(['Mine', 5, 4]);
});
