/*
 * Works out what the insights page shows from raw figures: texts, bar sizes, joined monthly series
 * and a CSV. The functions are pure and tolerate absent series and values. Amounts stay in pence
 * throughout, and only the money formatter turns them into pounds.
 */
import { safeNumber } from '../../runtime/text.ts';
import { formatGBPFromPence } from '../../ui/money.ts';
import type { BusinessInsights, KeyFigures } from '../records.ts';

/** What the page makes of the backend's figures: their texts, the sizes of their bars, and the export. */

export const money = (pence: unknown) => formatGBPFromPence(pence, 2);
/**
 * Only null and undefined become the dash; a count of 0 is a real answer and reads "0".
 */
const count = (value: unknown) => String(value ?? '—');
/**
 * Number(null) is 0 and would pass as finite, giving "nulld"; replacing it with NaN first leads to
 * the dash. Text such as "long" ends there as well.
 */
const days = (value: unknown) => (Number.isFinite(Number(value ?? NaN)) ? `${value}d` : '—');

/**
 * Each entry carries the function for its own text, so a new figure needs only one more line here.
 */
export const keyFigures: readonly [name: keyof KeyFigures, label: string, note: string, text: typeof count][] = [
  ['active_users', 'Active users', 'Logged-in, active', count],
  ['active_sites', 'Active sites', 'Open sites', count],
  ['customers_total', 'Customers', 'Unique contacts', count],
  ['new_customers_this_month', 'New customers (month)', 'This month', count],
  ['revenue_30d_pence', 'Revenue (30d)', 'Issued + paid', money],
  ['profit_30d_pence', 'Profit (30d)', 'Revenue − expenses', money],
  ['cash_balance_pence', 'Cash balance', 'Bank + opening', money],
  ['cash_runway_days', 'Cash runway', 'At current spend', days],
  ['overdue_invoices_total_pence', 'Overdue total', 'Issued & past due', money],
];

/** Gives each value's size in percent of the largest. Even nothing keeps a sliver. */
export function scaleOf(values: readonly number[], least: number) {
  // The 1 keeps the division sound when there are no values or none is above zero.
  const largest = Math.max(1, ...values);
  // For 800 and 400 with a least of 2, the value 400 gives 50, and -50 gives -6.25, which is
  // raised to 2.
  return (value: number) => Math.min(100, Math.max(least, (value / largest) * 100));
}

/**
 * The default covers an absent series, the optional chaining one that is null.
 */
export function financeMonths({ series = {} }: BusinessInsights) {
  const [revenues, profits] = [series?.revenue_by_month_pence ?? [], series?.profit_by_month_pence ?? []];
  if (profits.length === 0) return [];
  const profitOf = new Map(profits.map(({ month, amount_pence }) => [month, amount_pence]));
  // The revenues set the months and their order. A month without profit gets 0, and one found only
  // among the profits gets no bar.
  return revenues.map(({ month }) => ({
    month,
    revenue: safeNumber(revenues.find((first) => first.month === month)?.amount_pence),
    profit: safeNumber(profitOf.get(month)),
  }));
}

/**
 * Heading, series and value field of each column, in the order of the export. The constant type
 * lets the field be checked against its series.
 */
const exported = [
  ['new_customers', 'new_customers_by_month', 'count'],
  ['new_sites', 'new_sites_by_month', 'count'],
  ['revenue_pence', 'revenue_by_month_pence', 'amount_pence'],
  ['expenses_pence', 'expenses_by_month_pence', 'amount_pence'],
  ['profit_pence', 'profit_by_month_pence', 'amount_pence'],
] as const;

export function monthlyCsv({ series }: BusinessInsights) {
  // One map from month to value for each column. An absent series gives an empty map and so a
  // column of zeros; a repeated month keeps its last value.
  const columns = exported.map(
    ([, name, field]) => new Map(series?.[name]?.map((entry) => [entry.month ?? '', entry[field]])),
  );
  // The union of all months. Sorting as text puts them in order of time because the year comes
  // first, as in "2026-01" before "2026-03".
  const months = [...new Set(columns.flatMap((column) => [...column.keys()]))].sort();
  return [
    ['month', ...exported.map(([heading]) => heading)],
    ...months.map((month) => [month, ...columns.map((column) => column.get(month) ?? 0)]),
  ]
    .map((line) => line.join(','))
    .join('\n');
}
