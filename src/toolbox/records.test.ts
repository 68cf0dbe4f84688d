import { expect, test } from 'vitest';
import { complianceBand, filterTemplates, groupByCategory } from './records.ts';

const templates = [
  { id: 1, title: 'Ladders', category: 'Falls', trade: 'Fit-out' },
  { id: 2, title: 'Dust', category: 'Health', introduction: 'Dust falls slowly' },
  { id: 3, title: 'Towers', category: 'Falls', trade: 'Scaffolding' },
];

test.each([
  [{ search: 'FALLS' }, [[1, 3], [2]]],
  [{ search: ' falls ' }, [[2]]],
  [{ search: 'scaffolding' }, []],
  [{ category: 'Falls', trade: 'Scaffolding' }, [[3]]],
])('the filter %j', (wanted, ids) => {
  const groups = groupByCategory(filterTemplates(templates, { search: '', category: '', trade: '', ...wanted }));
  expect(groups.map(([, group]) => group.map(({ id }) => id))).toEqual(ids);
});

test('a band begins at its score, and no score is not good', () => {
  expect([4.9, 5, 6.9, 7, NaN].map((score) => complianceBand(score).tone)).toEqual([
    'bad',
    'warn',
    'warn',
    'good',
    'bad',
  ]);
});
