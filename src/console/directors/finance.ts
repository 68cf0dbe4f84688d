/*
 * Fills the finance panel from four requests made one after another: the dashboard figures, then
 * invoices, expenses and bank accounts. A load first resets the fields to dashes and the tables to
 * their loading state, then hands each reply to its own show function. A reply that arrives after
 * a newer load has begun is dropped.
 */
import { html, render } from 'lit-html';
import { type FinanceReplies, pct } from '../../finance/records.ts';
import { reasonOf } from '../../runtime/request.ts';
import { byId, write } from '../../ui/by-id.ts';
import { emptyList, failedLoad, loadingList } from '../../ui/list-card.ts';
import { moneyGBP } from '../../ui/money.ts';
import { type Column, headline, recordTable } from '../../ui/table.ts';
import { api, loadedOnce, sayToast } from './request.ts';

/** A read-only look at the figures that the accountant works on. Each request fails alone. */

const amounts = ['cash_balance', 'monthly_revenue', 'monthly_expenses'] as const;
/**
 * Ids of the elements that hold the tables; the show functions below use the same ones.
 */
const tables = ['financeInvoices', 'financeExpenses', 'financeAccounts'];

// Runs on import, so these elements have to be in the page by then.
for (const id of tables) render(emptyList('Not loaded'), byId(id));

export const loadFinance = loadedOnce(async (isNewest) => {
  for (const id of [...amounts, 'profit_margin', 'cashLine', 'vatRecoverable']) write(id, '—');
  for (const id of tables) render(loadingList(), byId(id));

  // The path decides the type of the reply, so a show function that does not fit its path will not
  // compile. Errors end here, which is why the next request is made even after one has failed.
  async function read<Path extends keyof FinanceReplies>(
    path: Path,
    show: (reply: FinanceReplies[Path]) => void,
    fail: (reason: string) => void,
  ) {
    try {
      const reply = await api<FinanceReplies[Path]>(`/api/finance/${path}`);
      // Within the try, so a reply that cannot be drawn is told like a failed request.
      if (isNewest()) show(reply);
    } catch (error) {
      if (isNewest()) fail(reasonOf(error));
    }
  }
  // Takes the id now and the reason later, which gives the shape that read expects.
  const failIn = (id: string) => (reason: string) => render(failedLoad(reason || 'Failed'), byId(id));

  // The figures have no table to hold a message, so their failure is a toast and the dashes stay.
  await read('dashboard', showFigures, (reason) => sayToast(reason || 'Finance dashboard failed'));
  await read('invoices', showInvoices, failIn('financeInvoices'));
  await read('expenses/summary', showExpenses, failIn('financeExpenses'));
  await read('bank-accounts', showAccounts, failIn('financeAccounts'));
});

function showFigures(figures: FinanceReplies['dashboard']) {
  // Each name is both the key in the reply and the id of the element.
  for (const name of amounts) write(name, moneyGBP(figures[name]));
  write('profit_margin', pct(figures.profit_margin));
  // Without a company the line is emptied, so the dash of the reset does not stay.
  write('cashLine', figures.company_id ? `company ${figures.company_id}` : '');
}

/**
 * The label also words the empty state: no rows under "invoices" reads "No invoices".
 */
function showTable<Row>(id: string, label: string, rows: readonly Row[], columns: Column<Row>[]) {
  render(rows.length === 0 ? emptyList(`No ${label}`) : recordTable({ label, rows, columns }), byId(id));
}

const showInvoices = ({ invoices }: FinanceReplies['invoices']) =>
  showTable('financeInvoices', 'invoices', invoices ?? [], [
    { heading: 'ID', cell: ({ id }) => html`<code>${id}</code>` },
    { heading: 'Supplier', cell: ({ supplier }) => supplier },
    { heading: 'Total', cell: ({ total }) => headline(moneyGBP(total)), is: 'number' },
    { heading: 'Due', cell: ({ due_date }) => due_date || '—' },
    { heading: 'Status', cell: ({ status }) => status },
  ]);

/**
 * The categories come as an object and become pairs of name and amount, one for each row. Without
 * any, the table shows its empty state, and the VAT is written all the same.
 */
function showExpenses({ by_category, vat_recoverable }: FinanceReplies['expenses/summary']) {
  showTable('financeExpenses', 'expenses', Object.entries(by_category ?? {}), [
    { heading: 'Category', cell: ([category]) => category },
    { heading: 'Amount', cell: ([, amount]) => headline(moneyGBP(amount)), is: 'number' },
  ]);
  write('vatRecoverable', moneyGBP(vat_recoverable));
}

/**
 * A reply without a list is treated as an empty one.
 */
const showAccounts = ({ accounts }: FinanceReplies['bank-accounts']) =>
  showTable('financeAccounts', 'accounts', accounts ?? [], [
    { heading: 'Bank', cell: ({ bank_name }) => bank_name },
    { heading: 'Account', cell: ({ account_name }) => account_name },
    { heading: 'Balance', cell: ({ balance }) => headline(moneyGBP(balance)), is: 'number' },
    { heading: 'Status', cell: ({ status }) => status },
  ]);
