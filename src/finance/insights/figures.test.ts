/*
 * Pins down the export by month, the finance bars and the texts of the key figures, mostly at
 * their edges: absent series, repeated months, zeros, negatives and values that are no number.
 */
import { expect, test } from 'vitest';
import { financeMonths, keyFigures, monthlyCsv, scaleOf } from './figures.ts';

const amounts = (...entries: [string, number][]) => entries.map(([month, amount_pence]) => ({ month, amount_pence }));

test('the export has a line for every month of any series, in order', () => {
  // March comes twice among the customers, with 1 and then 2. The expected line has 2 and not 3:
  // the later entry replaces the earlier, nothing is added up. The months are also spread over
  // three series and out of order.
  const series = {
    new_customers_by_month: [
      { month: '2026-03', count: 1 },
      { month: '2026-03', count: 2 },
    ],
    revenue_by_month_pence: amounts(['2026-03', 900], ['2026-01', 500]),
    expenses_by_month_pence: amounts(['2026-02', 70]),
  };
  expect(monthlyCsv({ series })).toBe(
    'month,new_customers,new_sites,revenue_pence,expenses_pence,profit_pence\n2026-01,0,0,500,0,0\n2026-02,0,0,0,70,0\n2026-03,2,0,900,0,0',
  );
});

test('bars need both series, keep the order received, and never vanish', () => {
  const revenue_by_month_pence = amounts(['2026-02', 800], ['2026-01', 400]);
  expect(financeMonths({ series: { revenue_by_month_pence } })).toEqual([]);
  // February has no profit entry and gets 0, and it stays ahead of January as received.
  expect(
    financeMonths({ series: { revenue_by_month_pence, profit_by_month_pence: amounts(['2026-01', -50]) } }),
  ).toEqual([
    { month: '2026-02', revenue: 800, profit: 0 },
    { month: '2026-01', revenue: 400, profit: -50 },
  ]);
  // With 800 as the largest, 400 gives 50 percent. Both 0 and -50 fall below the least size and
  // are lifted to 2.
  expect([800, 400, 0, -50].map(scaleOf([800, 400], 2))).toEqual([100, 50, 2, 2]);
});

test.each([
  ['active_users', 0, '0'],
  ['active_users', null, '—'],
  ['cash_runway_days', 0, '0d'],
  ['cash_runway_days', null, '—'],
  ['cash_runway_days', 'long', '—'],
  ['profit_30d_pence', undefined, '£0.00'],
  ['profit_30d_pence', -125_001, '-£1,250.01'],
])('%s of %j reads %s', (name, value, shown) => {
  // The formatter is the fourth item of an entry, after name, label and note.
  const [, , , text] = keyFigures.find(([key]) => key === name)!;
  expect(text(value)).toBe(shown);
});
