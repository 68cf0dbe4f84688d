/*
 * Builds the parts of the insights page as lit-html templates from data handed in, without
 * requests or state of its own. Customer and finance figures are first brought into one common
 * shape and then drawn by the same bar chart; top customers and categories share a second kind of
 * chart in the same way. Sizes and amounts come from figures.ts, and an empty series gives a
 * sentence that says what is lacking.
 */
import { html } from 'lit-html';
import { safeNumber } from '../../runtime/text.ts';
import { emptyList } from '../../ui/list-card.ts';
import { headline, recordTable } from '../../ui/table.ts';
import type { BusinessInsights, CategoryTotal, LedgerEntry, OverdueInvoice, SuggestedAction } from '../records.ts';
import { financeMonths, money, scaleOf } from './figures.ts';

/**
 * An absent or empty list still gives one bullet, with the other text.
 */
export const bullets = (texts: readonly string[] | undefined, otherwise: string) =>
  (texts?.length ? texts : [otherwise]).map((text) => html`<li>${text}</li>`);

/**
 * The handler gets the button along with the action, taken from currentTarget because the click
 * may land on the span inside.
 */
export const actionButtons = (
  actions: readonly SuggestedAction[],
  run: (action: SuggestedAction, button: HTMLButtonElement) => unknown,
) =>
  actions.map(
    (action) =>
      html`<button
        class="bv-btn ${action.priority === 'high' ? 'primary' : ''}"
        title=${action.detail ?? ''}
        @click=${({ currentTarget }: Event) => run(action, currentTarget as HTMLButtonElement)}
      >
        <span>${action.title || 'Action'}</span>
      </button>`,
  );

/**
 * Source names count only while accounting is connected; a blank name then reads "none".
 */
export const sourcesLine = ({ sources }: BusinessInsights) =>
  sources?.accounting_connected
    ? `Sources: Finance = ${sources.finance_source || 'none'}; Cash = ${sources.cash_source || 'none'}`
    : 'Sources: Finance = none (connect accounting to unlock full insights)';

/**
 * One column of the bar chart, whichever series it came from.
 */
interface Month {
  month?: string;
  /**
   * The tone is the class of the bar; a blank one leaves it plain.
   */
  fills: [value: number, tone: string][];
  /** Stands under the bars, where there is room for a few signs. */
  short: string;
  /**
   * The full wording, used as the tooltip and as hidden text for screen readers, from whom the
   * short form is kept.
   */
  inWords: string;
}

function trend(months: readonly Month[]) {
  // One scale for all bars of all months, so revenue and profit can be compared: with 800 as the
  // largest value, a profit of 400 is half as high. The least size of 2 percent keeps a zero
  // visible.
  const size = scaleOf(
    months.flatMap(({ fills }) => fills.map(([value]) => value)),
    2,
  );
  // The month is cut after its year, so "2026-03" stands under its bars as "03"; the tooltip keeps
  // it whole.
  return html`<ul class="trend" role="list">
    ${months.map(
      ({ month = '', fills, short, inWords }) =>
        html`<li title="${month}: ${inWords}">
          <div class="fills">
            ${fills.map(([value, tone]) => html`<span class=${tone} style="height: ${size(value)}%"></span>`)}
          </div>
          <b>${month.slice(5)}</b>
          <span class="bv-meta" aria-hidden="true">${short}</span><span class="bv-visuallyHidden">${inWords}</span>
        </li>`,
    )}
  </ul>`;
}

export const customerTrend = ({ series }: BusinessInsights) =>
  trend(
    (series?.new_customers_by_month ?? []).map(({ month, count }) => {
      // Converted once, so that the bar and both texts show the same number.
      const joined = safeNumber(count);
      return { month, fills: [[joined, '']], short: String(joined), inWords: `${joined} new` };
    }),
  );

const roughly = new Intl.NumberFormat('en-GB', { style: 'currency', currency: 'GBP', notation: 'compact' });

export function financeTrend(insights: BusinessInsights) {
  const months = financeMonths(insights);
  // Also empty when there are revenues but no profits, since financeMonths needs both.
  if (months.length === 0) return emptyList('No finance trend data yet (connect accounting to unlock).');
  // The compact form takes pounds, hence the division by 100; money takes the pence as they are.
  return trend(
    months.map(({ month, revenue, profit }) => ({
      month,
      fills: [
        [revenue, 'blue'],
        [profit, 'good'],
      ],
      short: roughly.format(revenue / 100),
      inWords: `revenue ${money(revenue)}, profit ${money(profit)}`,
    })),
  );
}

/**
 * Takes plain pairs of name and pence, so customers and categories can share it. Widths are
 * relative to the largest entry and not to the sum: 20000 and 5000 pence give 100 and 25 percent,
 * and 100 pence is raised from 0.5 to the least of 4.
 */
function shares(totals: readonly (readonly [name: string, pence: number])[], otherwise: string) {
  if (totals.length === 0) return emptyList(otherwise);
  const size = scaleOf(
    totals.map(([, pence]) => pence),
    4,
  );
  return html`<ul class="bv-list shares">
    ${totals.map(
      ([name, pence]) =>
        html`<li>
          <div>${name}<span class="share" style="width: ${size(pence)}%"></span></div>
          <span class="amount">${money(pence)}</span>
        </li>`,
    )}
  </ul>`;
}

/**
 * A blank name is replaced as well as an absent one.
 */
export const topCustomers = ({ top_customers_preview }: BusinessInsights) =>
  shares(
    (top_customers_preview ?? []).map(({ customer_name, total_pence }) => [
      customer_name || '(Unknown)',
      safeNumber(total_pence),
    ]),
    'No customer revenue data yet (or accounting not connected).',
  );

/**
 * An entry without a category is called "general", the same word that ledgerRows uses.
 */
export const categories = (totals: readonly CategoryTotal[] | undefined) =>
  shares(
    (totals ?? []).map(({ category, amount_pence }) => [category || 'general', safeNumber(amount_pence)]),
    'No category data yet. Add a few ledger entries with categories to unlock this.',
  );

/**
 * A blank number, customer or date turns into the dash, but days_overdue does so only when absent,
 * so that 0 days still shows.
 */
export const overduePreview = (rows: readonly OverdueInvoice[]) =>
  rows.length === 0
    ? emptyList('No overdue invoices found (or accounting not connected yet).')
    : html`<p class="bv-cardBody bv-meta">Showing ${rows.length} overdue invoice(s).</p>
        ${recordTable({
          label: 'Overdue invoices',
          rows,
          columns: [
            { heading: 'Invoice', cell: (row) => headline(row.invoice_number || '—') },
            { heading: 'Customer', cell: (row) => row.customer_name || '—' },
            { heading: 'Due', cell: (row) => row.due_date || '—' },
            { heading: 'Amount', cell: (row) => money(row.total_pence), is: 'number' },
            { heading: 'Days', cell: (row) => row.days_overdue ?? '—', is: 'number' },
          ],
        })}`;

/**
 * The sign comes from the direction and not from the amount: "expense" gets a minus, and any other
 * direction gets a plus and the good tone. Amounts are therefore expected without a sign of their
 * own.
 */
export const ledgerRows = (entries: readonly LedgerEntry[]) =>
  entries.length === 0
    ? emptyList('No entries yet.')
    : html`<ul class="bv-list">
        ${entries.map(
          ({ entry_date, category, description, direction, amount_pence }) =>
            html`<li>
              <div>
                ${entry_date} • <strong>${category || 'general'}</strong><span class="bv-meta">${description}</span>
              </div>
              <span class="amount ${direction === 'expense' ? '' : 'good'}"
                >${direction === 'expense' ? '−' : '+'}${money(amount_pence)}</span
              >
            </li>`,
        )}
      </ul>`;
