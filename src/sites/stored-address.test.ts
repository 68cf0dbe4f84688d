/*
 * Checks that a site's one-line address survives the way into the four form fields and back. Some
 * tests compare what addressParts makes of a record; the others change one field of that result,
 * as a user would, and compare the line that addressToSave gives.
 */
import { describe, expect, test } from 'vitest';
import { addressParts, addressToSave } from './stored-address.ts';

describe('the address of a site', () => {
  const parts = (line1: string, line2: string, line3: string, postcode: string) => ({ line1, line2, line3, postcode });

  // Without a separate postcode that fits, the last of several pieces becomes the postcode. Unless
  // it looks like one, it stays on the third line too: 'A, B,, C' gives C in both, and the empty
  // piece is dropped.
  test.each([
    ['nothing', {}, parts('', '', '', '')],
    ['a street alone', { address: '1 High St' }, parts('1 High St', '', '', '')],
    ['a street and a town', { address: '1 High St, Leeds' }, parts('1 High St', '', 'Leeds', 'Leeds')],
    ['three pieces', { address: 'A, B,, C' }, parts('A', 'B', 'C', 'C')],
    ['five pieces', { address: 'A, B, C, D, LS1 4AB' }, parts('A', 'B', 'C, D', 'LS1 4AB')],
    [
      'separate fields alone',
      { address_line1: 'A', address_town: 'Leeds', address_postcode: 'LS1 4AB' },
      parts('A', '', 'Leeds', 'LS1 4AB'),
    ],
    [
      'a separate field with a comma',
      { address: 'Unit 4, Mill Lane, Leeds, LS1 4AB', address_line1: 'Unit 4, Mill Lane', address_line3: 'Leeds' },
      parts('Unit 4, Mill Lane', '', 'Leeds', 'LS1 4AB'),
    ],
    [
      'a postcode corrected since',
      { address: '1 High St, Leeds, LS1 4AB', postcode: 'LS1 4A', address_line1: '2 High St' },
      parts('1 High St', 'Leeds', '', 'LS1 4AB'),
    ],
    [
      'a postcode removed since',
      { address: '1 High St, Leeds', postcode: 'LS1 4AB' },
      parts('1 High St', '', 'Leeds', 'Leeds'),
    ],
    [
      'a postcode behind its town',
      { address: '1 High St, Leeds LS1 4AB', postcode: 'LS1 4AB' },
      parts('1 High St', '', 'Leeds LS1 4AB', 'LS1 4AB'),
    ],
    [
      'a country behind the postcode',
      { address: '1 High St, Leeds, LS1 4AB, UK' },
      parts('1 High St', 'Leeds', 'LS1 4AB', 'UK'),
    ],
  ])('with %s fills the form', (_, site, expected) => expect(addressParts({ id: 1, ...site })).toEqual(expected));

  const stored = '1 High St, Leeds, LS1 4AB';
  // The third line starts empty here, because LS1 4AB is recognised as a postcode. Changing it to
  // LS1 4AC therefore leaves no old copy behind.
  test.each([
    ['nothing', {}, stored],
    ['the street', { line1: '2 High St' }, '2 High St, Leeds, LS1 4AB'],
    ['the postcode', { postcode: 'LS1 4AC' }, '1 High St, Leeds, LS1 4AC'],
    ['the third line', { line3: 'Yorkshire' }, '1 High St, Leeds, Yorkshire, LS1 4AB'],
  ])('keeps one postcode after a change of %s', (_, change, saved) => {
    const shown = addressParts({ id: 1, address: stored });
    expect(addressToSave(stored, shown, { ...shown, ...change })).toBe(saved);
  });

  // Leeds first fills both the third line and the postcode. Once the postcode differs, they no
  // longer count as a repeat, and Leeds keeps its line.
  test('keeps its town when a missing postcode is added', () => {
    const shown = addressParts({ id: 1, address: '1 High St, Leeds' });
    expect(addressToSave('1 High St, Leeds', shown, { ...shown, postcode: 'LS1 4AB' })).toBe(
      '1 High St, Leeds, LS1 4AB',
    );
  });
});

// In the last two rows the separate lines miss a piece, Flat 2 or Holbeck, so addressParts sets
// them aside and splits the address alone.
test.each([
  [{ address_line1: '2 Coney Street', address_line3: 'York' }, '2 Coney Street, York, YO1 9QL'],
  [{ address_line1: 'Unit 4, Mill Lane' }, 'Unit 4, Mill Lane, YO1 9QL'],
  [{ address_line1: 'Unit 4, Mill Lane', address_line2: 'York' }, 'Unit 4, Mill Lane, York, YO1 9QL'],
  [{ address_line2: 'Clifton' }, '2 Coney Street, Clifton, Water End, York, YO1 9QL'],
  [{ address_line1: '2 Coney Street', address_line3: 'York' }, 'Flat 2, 2 Coney Street, York, YO1 9QL'],
  [{ address_line1: 'Unit 4, Mill Lane', address_line3: 'Leeds' }, 'Unit 4, Mill Lane, Holbeck, Leeds, YO1 9QL'],
])('keeps each piece once where %j is also stored by itself', (lines, address) => {
  const shown = addressParts({ address, postcode: 'YO1 9QL', ...lines });
  // Without a change the stored text would come back as it is and the joining would go untested.
  // In each row the first digit of the address lies in the first field, so the same replacement
  // gives the expected line.
  const saved = addressToSave(address, shown, { ...shown, line1: shown.line1.replace(/\d/, '3') });
  expect(saved).toBe(address.replace(/\d/, '3'));
});

// Clifton is the last piece, but the second line holds it already, so it must not become the
// postcode as well.
test('keeps each piece once where no postcode is stored', () => {
  const address = '2 Coney Street, Clifton';
  const shown = addressParts({ address, address_line1: '2 Coney Street', address_line2: 'Clifton' });
  expect(addressToSave(address, shown, { ...shown, line1: '3 Coney Street' })).toBe('3 Coney Street, Clifton');
});

// Not all of these pass isPostcode: 'D02' is too short, 'Dublin 2' has a word and 'TBC' has no
// digit. They still leave the third line, because the record has a separate postcode and none of
// them may be a town.
test.each(['D02 X285', '75008', 'D02', 'Dublin 2', 'VLT 1117', '101', 'TBC'])(
  'a postcode changed to "%s" stays, and leaves nothing behind when it is changed again',
  (postcode) => {
    const address = `1 High Street, Leeds, ${postcode}`;
    // This postcode is not in the address, so it counts as out of date and the last piece is shown
    // instead.
    const shown = addressParts({ address, postcode: 'ZZ9 9ZZ' });
    const saved = (change: object) => addressToSave(address, shown, { ...shown, ...change });
    expect(shown.postcode).toBe(postcode);
    expect(saved({ line1: '2 High Street' })).toBe(`2 High Street, Leeds, ${postcode}`);
    expect(saved({ postcode: 'LS1 4AB' })).toBe('1 High Street, Leeds, LS1 4AB');
  },
);
