import { expect, test } from 'vitest';
import { countOnSite, peopleOnSite, positionOf, readRadius, readSitePk, siteStatus } from './records.ts';

test.each([
  [
    { lat: 53.4, lng: -2.2 },
    { lat: 53.4, lng: -2.2 },
  ],
  [
    { latitude: ' 53.4 ', longitude: '-2.2' },
    { lat: 53.4, lng: -2.2 },
  ],
  [
    { lat: null, latitude: 53.4, lng: null, longitude: -2.2 },
    { lat: 53.4, lng: -2.2 },
  ],
  [
    { lat: 0, lng: 5 },
    { lat: 0, lng: 5 },
  ],
  [{ lat: 0, lng: 0 }, null],
  [{ lat: '', lng: -2.2 }, null],
  [{ lat: 'north', lng: -2.2 }, null],
  [{ lat: 91, lng: 0 }, null],
  [{ lat: 53, lng: -181 }, null],
  [{}, null],
])('the position of %j', (site, position) => expect(positionOf({ id: 1, ...site })).toEqual(position));

test.each([
  [undefined, 'live'],
  ['  ', 'live'],
  [' ACTIVE ', 'live'],
  ['HOLD', 'hold'],
  ['Completed', 'completed'],
])('status %j reads as %s', (status, read) => expect(siteStatus({ status })).toBe(read));

test.each([
  ['300', 300],
  ['30.7', 30],
  [0, 250],
  [-5, 250],
  ['', 250],
  ['wide', 250],
  [null, 250],
])('radius %j reads as %i m', (value, radius) => expect(readRadius(value)).toBe(radius));

test.each([
  ['12', '12'],
  ['..', ''],
  ['12/meta', ''],
  [null, ''],
])('%j in a link names the site %j', (value, sitePk) => expect(readSitePk(value)).toBe(sitePk));

test('people are on the site where their phone was last, each once', () => {
  const report = (user_email: string | undefined, minute: number, site_pk: number | string, on_site = true) => ({
    user_email,
    created_at: `2026-03-02T08:${minute}:00Z`,
    site_pk,
    on_site,
  });
  const reports = [
    report('stays@demo.example', 10, 7),
    report('Stays@demo.example', 40, '7'),
    report('left@demo.example', 10, 7),
    report('left@demo.example', 45, 7, false),
    report('moved@demo.example', 50, 8),
    report('moved@demo.example', 20, 7),
    report(undefined, 10, 7),
    report(undefined, 10, 7),
  ];
  expect(peopleOnSite(reports, '7')).toEqual([reports[1], reports[6], reports[7]]);
  expect([7, 8, 9].map((sitePk) => countOnSite(reports, sitePk))).toEqual([3, 1, undefined]);
});
