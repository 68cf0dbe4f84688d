/*
 * Turns the finance replies into lit-html templates, one function to a panel, without state and
 * without requests. The small helpers at the top give the rows, the joined small print and the
 * text for an empty list. Fields of a reply may be absent, so the functions supply a dash, a blank
 * or a sentence where something is missing. Only the invoice table acts on clicks, through the two
 * functions its caller passes in.
 */
import { html } from 'lit-html';
import { badge } from '../../ui/badge.ts';
import { emptyList } from '../../ui/list-card.ts';
import { moneyGBP } from '../../ui/money.ts';
import { headline, recordTable } from '../../ui/table.ts';
import { type FinanceReplies, pct, type SupplierInvoice } from '../records.ts';

/**
 * Gets the button as well as the invoice, so that the action can show its progress on the button
 * clicked.
 */
type RowAction = (invoice: SupplierInvoice, button: HTMLButtonElement) => unknown;

/**
 * The mark may be left out: lit-html renders undefined as nothing.
 */
const row = (name: unknown, smallPrint: unknown, pounds: unknown, mark?: unknown) =>
  html`<li>
    <div>${headline(name, smallPrint)}</div>
    <span class="amount">${moneyGBP(pounds)}</span>${mark}
  </li>`;

/**
 * Absent and blank parts go before joining, so no bullet is left hanging: a period without a due
 * date reads as the period alone.
 */
const bulleted = (...parts: (string | undefined)[]) => parts.filter(Boolean).join(' • ');

/**
 * An absent list and an empty one both get the sentence.
 */
const list = (rows: unknown[] | undefined, otherwise: string) =>
  rows?.length
    ? html`<ul class="bv-list">
        ${rows}
      </ul>`
    : emptyList(otherwise);

export function invoiceTable({ invoices }: FinanceReplies['invoices'], approve: RowAction, pay: RowAction) {
  if (!invoices?.length) return emptyList('No invoices yet.');
  // The click may land on the inner span; currentTarget is still the button that holds the
  // listener. It is read at once, because the browser clears it when the event has been dealt
  // with.
  const button = (label: string, run: RowAction, invoice: SupplierInvoice) =>
    html`<button
      class="bv-btn small"
      @click=${({ currentTarget }: Event) => run(invoice, currentTarget as HTMLButtonElement)}
    >
      <span>${label}</span>
    </button>`;
  return recordTable({
    label: 'Invoices',
    rows: invoices,
    key: ({ id }) => id,
    columns: [
      { heading: 'ID', cell: ({ id }) => headline(id) },
      { heading: 'Supplier', cell: ({ supplier }) => supplier },
      { heading: 'Amount', cell: ({ total }) => moneyGBP(total), is: 'number' },
      { heading: 'Due Date', cell: ({ due_date }) => due_date || '—' },
      { heading: 'Status', cell: ({ status }) => badge(status, status === 'approved' ? 'good' : 'warn'), is: 'status' },
      {
        heading: 'Actions',
        // A paid invoice offers nothing more. Any other status keeps both buttons, "approved"
        // included.
        cell: (invoice) =>
          invoice.status === 'paid'
            ? ''
            : html`<div class="bv-actions">
                ${button('✓ Approve', approve, invoice)}${button('💳 Pay', pay, invoice)}
              </div>`,
        is: 'actions',
      },
    ],
  });
}

/**
 * The categories stand between the two fixed rows, in the order the reply gives them. Without
 * by_category only the total and the VAT remain.
 */
export const expenseSummary = ({ total, by_category, vat_recoverable }: FinanceReplies['expenses/summary']) =>
  html`<ul class="bv-list">
    ${row('Total Expenses:', '', total)}
    ${Object.entries(by_category ?? {}).map(
      ([category, pounds]) =>
        html`<li>
          <div>${category}</div>
          ${moneyGBP(pounds)}
        </li>`,
    )}
    ${row('VAT Recoverable:', '', vat_recoverable)}
  </ul>`;

/**
 * The two numbers default to blanks because a template string would otherwise print the word
 * "undefined". Trimming removes the space left when one is absent; when both are, bulleted drops
 * the part and the account name stands alone.
 */
export const bankAccounts = ({ accounts }: FinanceReplies['bank-accounts']) =>
  list(
    accounts?.map(({ bank_name, account_name, sort_code = '', account_number = '', balance, status }) =>
      row(bank_name, bulleted(account_name, `${sort_code} ${account_number}`.trim()), balance, badge(status, 'good')),
    ),
    'No bank account is linked.',
  );

/**
 * Without a date the whole "Due:" part is left out. Only the status "open" is marked as a warning.
 */
export const taxObligations = ({ obligations }: FinanceReplies['hmrc/tax-obligations']) =>
  list(
    obligations?.map(({ type, period, due_date, amount_due, status }) =>
      row(
        type,
        bulleted(period, due_date && `Due: ${due_date}`),
        amount_due,
        badge(status, status === 'open' ? 'warn' : 'good'),
      ),
    ),
    'No tax is due.',
  );

/**
 * The small print is a template and not a string, so that its non-breaking spaces work: each label
 * stays on one line with its amount, and the line can break at the bars.
 */
export const payroll = ({ period, total_gross, total_net, employees }: FinanceReplies['payroll']) =>
  html`<div class="bv-cardBody">
      <p>Payroll Period: <b>${period}</b></p>
      <div class="figures">
        <div class="bv-card figure"><span class="bv-meta">Total Gross</span><b>${moneyGBP(total_gross)}</b></div>
        <div class="bv-card figure"><span class="bv-meta">Total Net</span><b>${moneyGBP(total_net)}</b></div>
      </div>
      <h3>Employees</h3>
    </div>
    ${list(
      employees?.map(({ name, gross, paye, ni, net, status }) =>
        row(
          name,
          html`Gross:&nbsp;${moneyGBP(gross)} | PAYE:&nbsp;${moneyGBP(paye)} | NI:&nbsp;${moneyGBP(ni)}`,
          net,
          badge(status, 'warn'),
        ),
      ),
      'Nobody is on the payroll.',
    )}`;

/**
 * An absent health shows as nothing. A runway of 0 months is shown as 0, since only null and
 * undefined turn into the dash.
 */
export const advice = ({
  cash_flow_health,
  burn_rate,
  runway_months,
  recommendations,
}: FinanceReplies['ai/insights']) =>
  html`<div class="bv-cardBody">
      <div class="bv-note blue">
        <b>💰 Cash Flow: ${cash_flow_health?.toUpperCase()}</b>
        Burn rate: ${moneyGBP(burn_rate)}/month | Runway: ${runway_months ?? '—'} months
      </div>
      <h3>💡 AI Recommendations</h3>
    </div>
    ${list(
      recommendations?.map(
        ({ title, description, potential_saving }) =>
          html`<li>
            <div>${headline(title, description)}</div>
            <span class="amount good">Potential Saving: ${moneyGBP(potential_saving)}</span>
          </li>`,
      ),
      'Nothing to recommend.',
    )}`;

/**
 * suggested_match defaults to a blank because it goes into a template string, which would print
 * "undefined". The bare values in the markup need no default for that, as lit-html leaves
 * undefined out.
 */
export const reconciliation = ({
  auto_matched,
  confidence_score,
  unmatched_transactions,
  suggestions,
}: FinanceReplies['ai/reconcile']) =>
  html`<div class="bv-cardBody">
      <p class="bv-note good">Auto-matched ${auto_matched} transactions with ${pct(confidence_score, 0)} confidence</p>
      <p class="bv-note warn">⚠️ ${unmatched_transactions} unmatched transactions need review</p>
    </div>
    ${list(
      suggestions?.map(
        ({ transaction, suggested_match = '', confidence }) =>
          html`<li>
            <div>${headline(transaction, `Suggested match: ${suggested_match} (${pct(confidence, 0)})`)}</div>
            <button class="bv-btn small" disabled>✓ Confirm Match</button>
          </li>`,
      ),
      'No matches to suggest.',
    )}`;
