/*
 * Checks the height and label of the bars and which sentence the summary line chooses.
 */
import { expect, test } from 'vitest';
import { barsOf, summaryLineOf } from './insights-card.ts';

test('bars stand in proportion to the best month, and never vanish', () => {
  // The best month is 10, so 5 gives 5 / 10 * 90 = 45, and 0 is lifted to the least height of 10.
  const series = [
    { month: '2026-01', count: 0 },
    { month: '2026-02', count: 5 },
    { month: 'May', count: 10 },
  ];
  expect(barsOf(series).map(({ height, label }) => [label, height])).toEqual([
    ['01', 10],
    ['02', 45],
    ['May', 90],
  ]);
  expect(barsOf([{ month: '2026-01' }])).toEqual([{ height: 10, label: '01', tip: '2026-01: 0' }]);
  expect(barsOf('none')).toEqual([]);
});

test('overdue invoices come before the cash balance', () => {
  expect(summaryLineOf({ overdue_invoices: 2, cash_balance_pence: 250 })).toMatch(/^You have 2 overdue/);
  // 250 pence appear as £3, rounded to whole pounds.
  expect(summaryLineOf({ cash_balance_pence: 250 })).toBe('Cash balance: £3 • Overdue invoices: 0');
});
