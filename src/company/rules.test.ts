/*
 * Pins down the rules for postcodes, step 1, logos, amounts, stored paths and ink on brand
 * colours, and the make-up of the questionnaire. The tables pair an input with the exact result,
 * so a changed message text fails here as surely as a changed rule.
 */
import { expect, test } from 'vitest';
import { inkOn } from './admin/stored.ts';
import { encodedPath } from './console/paths.ts';
import { questions } from './ppq/fields.ts';
import { confidentialAnswers } from './records.ts';
import { firstFault, formatCurrency, logoFault, tidyPostcode } from './setup/rules.ts';

test.each([
  ['sw1a1aa', 'England', 'SW1A 1AA'],
  [' m1 1 ae', 'Wales', 'M1 1AE'],
  ['m1 1a', 'Scotland', 'M11A'],
  ['d02 x285', 'Ireland', 'D02 X285'],
])('the postcode %j in %s becomes %j', (typed, country, tidy) => expect(tidyPostcode(typed, country)).toBe(tidy));

/**
 * Passes all rules of step 1. A case replaces only the fields it is about, so its fault cannot
 * come from elsewhere.
 */
const sound = {
  addressLine1: '1 Mill Lane',
  county: 'Kent',
  country: 'England',
  postCode: 'SW1A 1AA',
  accountsEmail: 'a@b.example',
};

// The second case breaks two rules at once and expects the message of the earlier one; its address
// of two blanks counts as empty.
test.each([
  [{}, undefined],
  [{ addressLine1: '  ', county: '' }, 'Please enter Address Line 1'],
  [{ postCode: 'GIR 0AA' }, 'Please enter a valid UK Post Code (e.g., SW1A 1AA)'],
  [{ country: 'Ireland', postCode: 'D02 X285' }, undefined],
  [{ country: 'Ireland', postCode: '' }, 'Please enter Post Code'],
  [{ accountsEmail: 'a@b' }, 'Please enter a valid email address'],
])('step 1 with %j has the fault %j', (changes, text) => {
  expect(firstFault((field) => ({ ...sound, ...changes })[field])?.text).toBe(text);
});

// 5_242_880 is 5 × 1024 × 1024: a logo of exactly that size still passes, and one byte more does
// not.
test.each([
  ['image/png', 5_242_880, undefined],
  ['image/jpeg', 5_242_881, 'Logo must be less than 5MB'],
  ['image/gif', 10, 'Please upload a PNG or JPG file'],
])('a logo of %s with %i bytes has the fault %j', (type, size, fault) => expect(logoFault({ type, size })).toBe(fault));

test('amounts get their separators once', () => {
  // The third amount already has its commas and must come back unchanged, so that formatting twice
  // does no harm.
  expect([10_000_000, '£5000', '10,000,000', 999].map(formatCurrency)).toEqual([
    '10,000,000',
    '£5,000',
    '10,000,000',
    '999',
  ]);
});

test('the questionnaire asks what the backend expects', () => {
  const count = (kind?: string) => {
    const asked = questions.filter((question) => !kind || question.kind === kind);
    // Names go through a Set, so questions that share a name count once, whereas the required ones
    // are counted question by question.
    return [new Set(asked.map(({ name }) => name)).size, asked.filter(({ required }) => required).length];
  };
  expect([count(), count('file'), count('box')]).toEqual([
    [88, 44],
    [16, 2],
    [16, 10],
  ]);
  // Fails when a question is renamed and the list of confidential answers is not.
  expect(questions.map(({ name }) => name)).toEqual(expect.arrayContaining(confidentialAnswers));
});

test.each([
  ['cards\\a b?.png', 'cards/a%20b%3F.png'],
  ['/other.example/x', ''],
  ['\\other.example', ''],
  ['cards/../../users', ''],
])('the stored path %j is asked for as %j', (stored, path) => expect(encodedPath(stored)).toBe(path));

test('text can be read on a brand colour', () => {
  expect(['#ff7a00', '#ffffff', '#17385c', '#0000ff'].map(inkOn)).toEqual(['#000', '#000', '#fff', '#fff']);
});
