import type { CashSnapshot, LedgerEntry } from '../../../src/finance/records.ts';
import { COMPANY_ADMIN_ROLES } from '../../../src/runtime/roles.ts';
import { asText } from '../../../src/runtime/text.ts';
import { csv } from '../../../src/ui/csv.ts';
import { type Answering, fileAnswer, forRoles, refuse } from '../../area.ts';
import { isDay, oneDay, today, utcDayOf } from '../../days.ts';
import { kind, type Reach } from '../../store.ts';

/** The company's books, in whole pence. Whatever is paid on any screen becomes a line of the one ledger. */

export interface Invoice {
  invoice_number: string;
  customer_name: string;
  issued_on: string;
  due_date: string;
  total_pence: number;
  paid_on?: string;
}

export const invoicesOf = kind<Invoice>('invoices');
export const ledgerOf = kind<LedgerEntry>('ledger');
/** `last_entry` is the newest ledger line at the time: later ones of the same day are not in the balance yet. */
export const cashSnapshots = kind<CashSnapshot & { last_entry?: number }>('cash-snapshots');

/** Those who run the platform may name any company elsewhere. Here they would take their own books for another's. */
export const forAccountants = (answer: Answering) =>
  forRoles([...COMPANY_ADMIN_ROLES, 'director'], (asked) => {
    const named = asText(asked.query.get('company_id') ?? asked.body.company_id);
    if (named && named !== asked.company) throw refuse(403, 'This belongs to another company');
    return answer(asked);
  });

export const daysAgo = (days: number) => utcDayOf(Date.now() - days * oneDay);
export const isRecent = (day: string | null) => (day ?? '') > daysAgo(30) && (day ?? '') <= daysAgo(-1);
export const sum = (amounts: number[]) => amounts.reduce((total, amount) => total + amount, 0);
export const totalOf = (lines: readonly { amount_pence: number }[]) => sum(lines.map((line) => line.amount_pence));
export const inPounds = (pence: number) =>
  (pence / 100).toLocaleString('en-GB', { style: 'currency', currency: 'GBP' });

export function checkedDay(typed: unknown) {
  if (!isDay(asText(typed))) throw refuse(400, 'Enter a valid date.');
  return asText(typed);
}

/** Totals by name, the largest first. */
export function totalsBy<T>(records: T[], nameOf: (record: T) => string, amountOf: (record: T) => number) {
  const totals = new Map<string, number>();
  for (const record of records) totals.set(nameOf(record), (totals.get(nameOf(record)) ?? 0) + amountOf(record));
  return [...totals].sort(([, one], [, other]) => other - one);
}

export const byCategory = (entries: LedgerEntry[]) =>
  totalsBy(
    entries,
    ({ category }) => category || 'general',
    ({ amount_pence }) => amount_pence,
  );

export const bookExpense = (reach: Reach, amount_pence: number, category: string, description: string) =>
  ledgerOf(reach).add({ entry_date: today(), direction: 'expense', amount_pence, category, description });

/** The latest known balance and what the ledger has moved since; undefined while none is known. */
export function cashBalance(reach: Reach) {
  const snapshot = cashSnapshots(reach)
    .all()
    .sort((one, other) => asText(one.as_of_date).localeCompare(asText(other.as_of_date)))
    .at(-1);
  if (!snapshot) return undefined;
  const { as_of_date, last_entry = Infinity, cash_balance_pence } = snapshot;
  const since = ledgerOf(reach).all(({ id, entry_date }) => {
    const day = asText(entry_date);
    return day <= daysAgo(-1) && (day === as_of_date ? id > last_entry : day > asText(as_of_date));
  });
  return cash_balance_pence + sum(since.map((line) => (line.direction === 'income' ? 1 : -1) * line.amount_pence));
}

/** What came in and went out on the days that are wanted. */
export function booksOf(reach: Reach) {
  const invoices = invoicesOf(reach).all();
  const ledger = ledgerOf(reach).all();
  return (isWanted: (day: string | null) => boolean) => {
    const lines = ledger.filter(({ entry_date }) => isWanted(entry_date));
    const income = lines.filter(({ direction }) => direction === 'income');
    const expenses = lines.filter(({ direction }) => direction === 'expense');
    const invoiced = invoices.filter(({ issued_on }) => isWanted(issued_on));
    const earned = sum(invoiced.map(({ total_pence }) => total_pence)) + totalOf(income);
    return { invoiced, income, expenses, earned, spent: totalOf(expenses) };
  };
}

export const overdueInvoices = (reach: Reach) =>
  invoicesOf(reach)
    .all(({ due_date, paid_on }) => !paid_on && due_date < today())
    .map(({ invoice_number, customer_name, due_date, total_pence }) => ({
      invoice_number,
      customer_name,
      due_date,
      total_pence,
      days_overdue: Math.round((Date.parse(today()) - Date.parse(due_date)) / oneDay),
    }));

/** Without the mark at its beginning, a spreadsheet on Windows would garble the accents in people's names. */
export const csvAnswer = (name: string, rows: readonly (readonly unknown[])[]) =>
  fileAnswer(`\uFEFF${csv(rows)}`, 'text/csv; charset=utf-8', name);
