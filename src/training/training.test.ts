import { describe, expect, test } from 'vitest';
import { CERTS, compute } from './commercial/compliance.ts';
import { expiryStatus, yearsLater } from './expiry.ts';
import { readScan } from './matrix/recognition.ts';

const today = new Date(2027, 2, 10, 14);
const [valid, due, past] = ['2028-01-01', '2027-03-20', '2027-01-01'];

test.each([
  ['2027-03-09', 'bad'],
  ['2027-03-10', 'warn'],
  ['2027-04-09', 'warn'],
  ['2027-04-10', 'good'],
  ['2028-01-01T12:00:00Z', 'good'],
  ['2099-02-30', 'na'],
  ['2099-02-30T12:00:00Z', 'na'],
  ['01/02/2099', 'na'],
  ['level 2099', 'na'],
  [null, 'na'],
])('an expiry of %s is %s', (expiry, status) => expect(expiryStatus(expiry, today)).toBe(status));

test('a suggested expiry never spills from February into March', () => {
  expect(yearsLater(3, new Date(2028, 1, 29))).toBe('2031-02-28');
});

test('a scan’s stand-ins and doubles are sorted out', () => {
  const scan = {
    scheme: ' Certificate ',
    inferred_expiry: valid,
    qualifications: ['SMSTS', '', 'SMSTS', 'First Aid'],
    sides: [{ text: 'a' }, { text: 'b' }],
  };
  expect(readScan(scan)).toMatchObject({
    recognition: { docType: 'certificate', front: null },
    fields: { cardExpiry: valid, qualifications: 'SMSTS, First Aid' },
    text: 'a\n---\nb',
  });
});

describe('the commercial matrix', () => {
  const card = (awarding_body: string, plant_expiry: string, name = 'Ann Lee') => ({
    name,
    awarding_body,
    plant_expiry,
  });
  const allButCscs = CERTS.slice(1).map(({ heading }) => card(heading, valid));

  test.each([
    ['good', [card('CSCS', past), card('CSCS', valid), ...allButCscs]],
    ['warn', [card('CSCS', due), ...allButCscs]],
    ['bad', [card('CSCS', due)]],
    ['bad', [card('CSCS', `${valid}T00:00`), ...allButCscs]],
  ])('judges an operative %s by the best card of each kind and the worst kind', (overall, records) => {
    expect(compute(records, today)).toMatchObject([{ overall }]);
  });

  test('groups by id, else by name, and gives a record its first column only', () => {
    const records = [
      { ...card('CITB', valid), op_id: 7 },
      card('CPCS/NPORS', valid, 'éva'),
      { ...card('', '', 'ÉVA'), company_id: 5 },
      card('', ''),
    ];
    expect(compute(records, today).map(({ key, company, cells }) => [key, company, cells])).toEqual([
      ['id:7', '', {}],
      ['name:ann lee', '', {}],
      ['name:éva', '5', { CPCS: 'good' }],
    ]);
  });
});
