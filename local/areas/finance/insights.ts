/*
 * Answers the office's two requests for business figures: a full set of insights as one object,
 * and the overdue invoices as a CSV download. insights puts the same books function to work on the
 * last 30 days and on each of six calendar months, so totals, charts and breakdowns rest on the
 * same rules. The figures are worked out anew for each request. The seed fills the invoices,
 * ledger and cash snapshots that they are drawn from.
 */
import type { BusinessInsights, LedgerEntry } from '../../../src/finance/records.ts';
import { area, type Demo, forOffice } from '../../area.ts';
import { utcDayOf } from '../../days.ts';
import { users } from '../../people.ts';
import type { Reach } from '../../store.ts';
import { sitesOf } from '../sites/records.ts';
import {
  booksOf,
  byCategory,
  cashBalance,
  cashSnapshots,
  csvAnswer,
  daysAgo,
  type Invoice,
  invoicesOf,
  isRecent,
  ledgerOf,
  overdueInvoices,
  sum,
  totalsBy,
} from './records.ts';

/** The company's business figures, worked out from its invoices, its ledger and its last known cash balance. */

const monthOf = (day: string | null) => (day ?? '').slice(0, 7);

/**
 * Gives months such as "2026-03", oldest first and ending with the current UTC month. Date.UTC
 * carries a negative month into the year before: in March, index 2, a count of 6 starts at 2 - 6 +
 * 1 = -3, which is October.
 */
function lastMonths(count: number) {
  const now = new Date();
  return Array.from({ length: count }, (_, position) =>
    utcDayOf(Date.UTC(now.getUTCFullYear(), now.getUTCMonth() - count + 1 + position, 1)).slice(0, 7),
  );
}

/** For each customer, the month of their first invoice. */
function firstMonths(invoices: Invoice[]) {
  // A Map keeps the last value set for a key, so with the newest invoice first the oldest one has
  // the final word. Sorted the other way, each customer would get the month of their latest
  // invoice.
  const latestFirst = invoices.toSorted((one, other) => other.issued_on.localeCompare(one.issued_on));
  return [...new Map(latestFirst.map((invoice) => [invoice.customer_name, monthOf(invoice.issued_on)])).values()];
}

const chaseOverdue = {
  id: 'overdue_csv',
  title: 'Chase overdue invoices',
  detail: 'Download the list and call the customers.',
  priority: 'high',
};

function insights(reach: Reach): BusinessInsights {
  const invoices = invoicesOf(reach).all();
  const sites = sitesOf(reach).all(({ archived }) => !archived);
  const cash = cashBalance(reach);
  // The function returned here holds the invoices and ledger lines already read, so the seven
  // calls below filter them without asking the store again.
  const booksFor = booksOf(reach);
  const { invoiced, income, expenses, earned, spent } = booksFor(isRecent);
  const customers = firstMonths(invoices);
  const newCustomersIn = (month: string) => customers.filter((first) => first === month).length;
  const overdue = overdueInvoices(reach);
  const months = lastMonths(6);
  const monthly = months.map((month) => ({ month, ...booksFor((day) => monthOf(day) === month) }));

  // The runway divides the cash by a day's average spending: 8,425,000 pence with 3,000,000 spent
  // in 30 days gives 84 days. An overdrawn balance gives 0, while null means that the cash is
  // unknown or nothing was spent.
  const figures = {
    active_users: users(reach.store, reach.company).all().length,
    active_sites: sites.filter(({ status }) => status === 'live').length,
    customers_total: customers.length,
    new_customers_this_month: newCustomersIn(months.at(-1)!),
    revenue_30d_pence: earned,
    profit_30d_pence: earned - spent,
    cash_balance_pence: cash ?? 0,
    cash_runway_days: cash !== undefined && spent > 0 ? Math.max(0, Math.round(cash / (spent / 30))) : null,
    overdue_invoices_total_pence: sum(overdue.map(({ total_pence }) => total_pence)),
  };
  return {
    success: true,
    generated_at: `${new Date().toISOString().slice(0, 16).replace('T', ' ')} UTC`,
    ...figures,
    metrics: { ...figures, overdue_invoices: overdue.length },
    sources: {
      accounting_connected: invoices.length > 0,
      finance_source: invoices.length > 0 ? 'invoices' : 'none',
      cash_source: cash === undefined ? 'none' : 'snapshot',
    },
    data_health: [
      ...(invoices.length === 0 ? ['No invoices yet: revenue comes from the ledger alone.'] : []),
      ...(cash === undefined ? ['No cash balance yet: the runway cannot be told.'] : []),
    ],
    summary: {
      headline: headlineOf(earned, spent),
      bullets: [
        `${customers.length} customers, ${figures.new_customers_this_month} of them new this month`,
        `${overdue.length} of ${invoices.length} invoices are past their due date`,
      ],
    },
    actions: overdue.length > 0 ? [chaseOverdue] : [],
    series: {
      new_customers_by_month: months.map((month) => ({ month, count: newCustomersIn(month) })),
      new_sites_by_month: months.map((month) => ({
        month,
        count: sites.filter(({ date_created }) => monthOf(date_created ?? '') === month).length,
      })),
      revenue_by_month_pence: monthly.map(({ month, earned }) => ({ month, amount_pence: earned })),
      expenses_by_month_pence: monthly.map(({ month, spent }) => ({ month, amount_pence: spent })),
      profit_by_month_pence: monthly.map(({ month, earned, spent }) => ({ month, amount_pence: earned - spent })),
    },
    overdue_invoices_preview: overdue,
    top_customers_preview: topCustomers(invoiced),
    breakdown: {
      top_expense_categories_30d: topCategories(expenses),
      top_income_categories_30d: topCategories(income),
    },
  };
}

function headlineOf(earned: number, spent: number) {
  // Both being zero has to be asked first, since 0 >= 0 would pick the earning headline.
  if (earned === 0 && spent === 0) return 'Nothing earned or spent in the last 30 days';
  return earned >= spent ? 'Earning more than it costs' : 'Costs are ahead of income';
}

/**
 * The cut to five keeps the biggest customers only because totalsBy sorts the largest first.
 */
const topCustomers = (invoices: Invoice[]) =>
  totalsBy(
    invoices,
    ({ customer_name }) => customer_name,
    ({ total_pence }) => total_pence,
  )
    .slice(0, 5)
    .map(([customer_name, total_pence]) => ({ customer_name, total_pence }));

const topCategories = (entries: LedgerEntry[]) =>
  byCategory(entries)
    .slice(0, 5)
    .map(([category, amount_pence]) => ({ category, amount_pence }));

/**
 * Object.values follows the order in which overdueInvoices writes its properties, so the headings
 * must stay in that same order.
 */
const overdueCsv = (reach: Reach) =>
  csvAnswer('overdue_invoices.csv', [
    ['invoice_number', 'customer_name', 'due_date', 'total_pence', 'days_overdue'],
    ...overdueInvoices(reach).map(Object.values),
  ]);

/** A year of trading: customers join one after the other, and each is invoiced every month. */
function seed(demo: Demo) {
  const customers = ['Aire Homes', 'Leeds Rail', 'Borough Council', 'Kirkgate Retail', 'Wharf Estates', 'Dales Water'];
  let number = 1000;
  for (let month = 12; month >= 0; month -= 1) {
    const issued = month * 30 + 6;
    // One customer at month 12, two at month 11, and all six from month 2 on, where 10 / 2.4
    // rounds up to 5.
    const present = customers.slice(0, 1 + Math.ceil((12 - month) / 2.4));
    for (const [position, customer_name] of present.entries()) {
      // The first two customers leave their invoices of 66 days ago unpaid; these were due 36 days
      // ago and feed the overdue list. Those of month 0 are unpaid too, but are due only in 24
      // days.
      const isLate = month === 2 && position < 2;
      invoicesOf(demo).add({
        invoice_number: `INV-${(number += 1)}`,
        customer_name,
        issued_on: daysAgo(issued),
        due_date: daysAgo(issued - 30),
        total_pence: 640_000 + position * 115_000 + (12 - month) * 18_500,
        paid_on: month > 0 && !isLate ? daysAgo(issued - 24) : undefined,
      });
    }
    const costs = { labour: 1_150_000, materials: 620_000, 'plant hire': 340_000, fuel: 95_000 };
    for (const [category, amount] of Object.entries(costs)) {
      const amount_pence = Math.round(amount * (0.7 + (12 - month) / 22));
      const entry_date = daysAgo(issued - 3);
      ledgerOf(demo).add({ entry_date, direction: 'expense', amount_pence, category, description: '' });
    }
  }
  // The newest costs carry this same day. With no last_entry, cashBalance takes lines of the
  // snapshot's day as already in the balance, so they are not taken off again.
  cashSnapshots(demo).add({ as_of_date: daysAgo(3), cash_balance_pence: 8_425_000 });
}

export default area({
  routes: {
    'GET /api/subcontractor/insights': forOffice(insights),
    'GET /api/subcontractor/insights/overdue.csv': forOffice(overdueCsv),
  },
  after: ['sites/sites'],
  seed,
});
