/*
 * Holds the list behind `stillDemonstration`, the file `.env` and the settings that the screens
 * read to one another.
 */
import { readFileSync } from 'node:fs';
import { parseEnv } from 'node:util';
import { expect, test } from 'vitest';
import { stillDemonstration } from './demonstration-settings.ts';

const demonstration = parseEnv(readFileSync('.env', 'utf8'));

test('a deployment must replace every value that names the demonstration', () => {
  // Found by value, not by name, so a new made-up value fails here until its setting is on the
  // list.
  const madeUp = Object.keys(demonstration).filter((name) =>
    /demo|\.example|127\.0\.0\.1|00000/i.test(demonstration[name]!),
  );
  // With nothing given the whole list comes back, which may hold more than these.
  expect(stillDemonstration({}, demonstration)).toEqual(expect.arrayContaining(madeUp));

  const own = Object.fromEntries(Object.keys(demonstration).map((name) => [name, 'own']));
  expect(stillDemonstration(own, demonstration)).toEqual([]);
  const copied = { ...own, PUBLIC_SIGN_IN_API_KEY: demonstration.PUBLIC_SIGN_IN_API_KEY };
  expect(stillDemonstration(copied, demonstration)).toEqual(['PUBLIC_SIGN_IN_API_KEY']);
});

test('every setting that the screens read is explained in .env', () => {
  const read = readFileSync('src/runtime/settings.ts', 'utf8').match(/PUBLIC_\w+/g)!;
  expect(read.filter((name) => !readFileSync('.env', 'utf8').includes(`${name}=`))).toEqual([]);
});
