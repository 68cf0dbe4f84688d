import { area, type AskedByUser, type Demo, forUsers } from '../../area.ts';
import { users } from '../../people.ts';
import { kind } from '../../store.ts';
import { sitesOf } from '../sites/records.ts';

/** The company's business figures, worked out from its invoices, its ledger and its last known cash balance. */

export interface Invoice {
  invoice_number: string;
  customer_name: string;
  issued_on: string;
  due_date: string;
  total_pence: number;
  paid_on?: string;
}

export interface LedgerEntry {
  entry_date: string | null;
  direction: 'income' | 'expense';
  amount_pence: number;
  category: string;
  description: string;
}

export interface CashSnapshot {
  as_of_date: string | null;
  cash_balance_pence: number;
}

const dayOf = (time: number) => new Date(time).toISOString().slice(0, 10);
const daysAgo = (days: number) => dayOf(Date.now() - days * 86_400_000);
const monthOf = (day: string | null) => (day ?? '').slice(0, 7);

function lastMonths(count: number) {
  const now = new Date();
  return Array.from({ length: count }, (_, position) =>
    dayOf(Date.UTC(now.getUTCFullYear(), now.getUTCMonth() - count + 1 + position, 1)).slice(0, 7),
  );
}

const sum = (amounts: number[]) => amounts.reduce((total, amount) => total + amount, 0);

/** Totals by name, the largest first. */
function largest<T>(records: T[], nameOf: (record: T) => string, amountOf: (record: T) => number) {
  const totals = new Map<string, number>();
  for (const record of records) totals.set(nameOf(record), (totals.get(nameOf(record)) ?? 0) + amountOf(record));
  return [...totals].sort(([, one], [, other]) => other - one).slice(0, 5);
}

const invoicesOf = kind<Invoice>('invoices');
const ledgerOf = kind<LedgerEntry>('ledger');
const cashSnapshots = kind<CashSnapshot>('cash-snapshots');

function insights(asked: AskedByUser) {
  const { store, company } = asked;
  const invoices = invoicesOf(asked).all();
  const ledger = ledgerOf(asked).all();
  const sites = sitesOf(asked).all(({ archived }) => !archived);
  const cash = cashSnapshots(asked).all().at(-1);
  const isRecent = (day: string | null) => (day ?? '') > daysAgo(30);
  const today = daysAgo(0);

  const income = ledger.filter(({ direction }) => direction === 'income');
  const expenses = ledger.filter(({ direction }) => direction === 'expense');
  const revenueIn = (isWanted: (day: string | null) => boolean) =>
    sum(invoices.filter(({ issued_on }) => isWanted(issued_on)).map(({ total_pence }) => total_pence)) +
    sum(income.filter(({ entry_date }) => isWanted(entry_date)).map(({ amount_pence }) => amount_pence));
  const expensesIn = (isWanted: (day: string | null) => boolean) =>
    sum(expenses.filter(({ entry_date }) => isWanted(entry_date)).map(({ amount_pence }) => amount_pence));

  const customers = new Map<string, string>();
  for (const { customer_name, issued_on } of invoices.toSorted((a, b) => a.issued_on.localeCompare(b.issued_on))) {
    if (!customers.has(customer_name)) customers.set(customer_name, monthOf(issued_on));
  }
  const newCustomersIn = (month: string) => [...customers.values()].filter((first) => first === month).length;
  const overdue = invoices.filter(({ due_date, paid_on }) => !paid_on && due_date < today);

  const spent = expensesIn(isRecent);
  const earned = revenueIn(isRecent);
  const balance = cash?.cash_balance_pence ?? 0;
  const months = lastMonths(6);
  const figures = {
    active_users: users(store, company).all().length,
    active_sites: sites.filter(({ status }) => status === 'live').length,
    customers_total: customers.size,
    new_customers_this_month: newCustomersIn(months.at(-1)!),
    revenue_30d_pence: earned,
    profit_30d_pence: earned - spent,
    cash_balance_pence: balance,
    cash_runway_days: cash && spent > 0 ? Math.round(balance / (spent / 30)) : null,
    overdue_invoices_total_pence: sum(overdue.map(({ total_pence }) => total_pence)),
  };
  return {
    success: true,
    generated_at: new Date().toISOString(),
    ...figures,
    metrics: { ...figures, overdue_invoices: overdue.length },
    sources: {
      accounting_connected: invoices.length > 0,
      finance_source: invoices.length > 0 ? 'invoices' : 'none',
      cash_source: cash ? 'snapshot' : 'none',
    },
    data_health: [
      invoices.length === 0 && 'No invoices yet: revenue comes from the ledger alone.',
      !cash && 'No cash balance yet: the runway cannot be told.',
    ].filter(Boolean),
    summary: {
      headline: earned >= spent ? 'Earning more than it costs' : 'Costs are ahead of income',
      bullets: [
        `${customers.size} customers, ${newCustomersIn(months.at(-1)!)} of them new this month`,
        `${overdue.length} of ${invoices.length} invoices are past their due date`,
      ],
    },
    actions:
      overdue.length > 0
        ? [
            {
              id: 'overdue_csv',
              title: 'Chase overdue invoices',
              detail: 'Download the list and call the customers.',
              priority: 'high',
            },
          ]
        : [],
    series: {
      new_customers_by_month: months.map((month) => ({ month, count: newCustomersIn(month) })),
      new_sites_by_month: months.map((month) => ({
        month,
        count: sites.filter(({ date_created }) => monthOf(date_created ?? '') === month).length,
      })),
      ...Object.fromEntries(
        Object.entries({
          revenue_by_month_pence: revenueIn,
          expenses_by_month_pence: expensesIn,
          profit_by_month_pence: (isWanted: (day: string | null) => boolean) =>
            revenueIn(isWanted) - expensesIn(isWanted),
        }).map(([name, amountIn]) => [
          name,
          months.map((month) => ({ month, amount_pence: amountIn((day) => monthOf(day) === month) })),
        ]),
      ),
    },
    overdue_invoices_preview: overdue.map(({ invoice_number, customer_name, due_date, total_pence }) => ({
      invoice_number,
      customer_name,
      due_date,
      total_pence,
      days_overdue: Math.round((Date.parse(today) - Date.parse(due_date)) / 86_400_000),
    })),
    top_customers_preview: largest(
      invoices.filter(({ issued_on }) => isRecent(issued_on)),
      ({ customer_name }) => customer_name,
      ({ total_pence }) => total_pence,
    ).map(([customer_name, total_pence]) => ({ customer_name, total_pence })),
    breakdown: {
      top_expense_categories_30d: byCategory(expenses.filter(({ entry_date }) => isRecent(entry_date))),
      top_income_categories_30d: byCategory(income.filter(({ entry_date }) => isRecent(entry_date))),
    },
  };
}

const byCategory = (entries: LedgerEntry[]) =>
  largest(
    entries,
    ({ category }) => category,
    ({ amount_pence }) => amount_pence,
  ).map(([category, amount_pence]) => ({ category, amount_pence }));

/** A year of trading: customers join one after the other, and each is invoiced every month. */
function seed(demo: Demo) {
  const customers = ['Aire Homes', 'Leeds Rail', 'Borough Council', 'Kirkgate Retail', 'Wharf Estates', 'Dales Water'];
  let number = 1000;
  for (let month = 12; month >= 0; month -= 1) {
    const issued = month * 30 + 6;
    const present = customers.slice(0, 1 + Math.ceil((12 - month) / 2.4));
    for (const [position, customer_name] of present.entries()) {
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
  cashSnapshots(demo).add({ as_of_date: daysAgo(3), cash_balance_pence: 8_425_000 });
}

export default area({
  routes: { 'GET /api/subcontractor/insights': forUsers(insights) },
  after: ['sites/sites'],
  seed,
});
