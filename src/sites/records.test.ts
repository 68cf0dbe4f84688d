import { expect, test } from 'vitest';
import { positionOf, readRadius, readSitePk, siteStatus } from './records.ts';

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
