/*
 * Loads the business figures and fills a card with counters, a headline, bullets and a bar for
 * each month. refreshInsights first puts the card into its empty state, then fetches, and goes on
 * only if no newer refresh has started meanwhile. barsOf and summaryLineOf work the figures out
 * without touching the page, so they can be tested alone.
 */
import { html, render } from 'lit-html';
import type { BusinessInsights as Insights, MonthFigure } from '../../finance/records.ts';
import { newestWins } from '../../runtime/request.ts';
import { safeArray, safeNumber } from '../../runtime/text.ts';
import { byId, write } from '../../ui/by-id.ts';
import { fetchJson } from '../../ui/dashboard.ts';
import { formatGBPFromPence } from '../../ui/money.ts';

/** The home screen's short view of the company's business figures. */

const noData: Insights = {};
const noDataLine = 'No data yet. Add invoices/bills to unlock profit, VAT, and cashflow insights.';
const tallestBar = 90;
const shortestBar = 10;

export function barsOf(series: unknown) {
  const months = safeArray<MonthFigure>(series);
  // A missing or unreadable count becomes 0, so NaN cannot spread through Math.max to the other
  // bars.
  const counts = months.map(({ count }) => Number(count) || 0);
  // The 1 keeps the division below from being by zero when no month has a count, and gives a
  // usable result for an empty list.
  const most = Math.max(1, ...counts);
  return months.map(({ month = '' }, position) => {
    const count = counts[position] ?? 0;
    // With a best month of 8, a count of 2 gives 22.5, rounded to 23; a count of 0 is raised to
    // the shortest bar.
    const height = Math.max(shortestBar, Math.round((count / most) * tallestBar));
    // '2026-02' is cut to '02'. A text of five characters or fewer, such as 'May', would be cut to
    // nothing and is shown whole.
    return { height, label: month.slice(5) || month, tip: `${month}: ${count}` };
  });
}

export function summaryLineOf({ overdue_invoices, cash_balance_pence }: NonNullable<Insights['metrics']>) {
  const overdue = Number(overdue_invoices) || 0;
  return overdue > 0
    ? `You have ${overdue} overdue invoice(s) — focus on collections this week.`
    : `Cash balance: ${formatGBPFromPence(cash_balance_pence)} • Overdue invoices: ${overdue}`;
}

function showStatus(text: string, tone: 'warn' | 'good') {
  write('insightsStatus', text);
  byId('insightsDot').className = `bv-badge ${tone}`;
}

/**
 * Serves the empty state as well as a real reply, so the parts may be missing. The caller passes
 * the line, since only it knows which of the two applies.
 */
function fill({ metrics = {}, summary, series }: Insights, line: string) {
  write('kUsers', safeNumber(metrics.active_users));
  write('kSites', safeNumber(metrics.active_sites));
  write('kCustomers', safeNumber(metrics.customers_total));
  write('kRevenue', formatGBPFromPence(metrics.revenue_30d_pence));
  write('kProfit', formatGBPFromPence(metrics.profit_30d_pence));
  write('kNewCust', safeNumber(metrics.new_customers_this_month));
  write('insightsHeadline', summary?.headline || 'Brontavel Insights');
  write('insightsOneLiner', line);
  render(
    safeArray(summary?.bullets).map((bullet) => html`<li>${bullet}</li>`),
    byId('insightsBullets'),
  );
  render(
    barsOf(series?.new_customers_by_month).map(
      ({ height, label, tip }) =>
        html`<li title=${tip}>
          <span class="bar" style="height:${height}px"></span>
          <span aria-hidden="true">${label}</span><span class="bv-visuallyHidden">${tip}</span>
        </li>`,
    ),
    byId('insightsCustomersBars'),
  );
}

/**
 * Made once for the module, because the refreshes have to share it to know which of them is the
 * newest.
 */
const start = newestWins();

export async function refreshInsights() {
  const isNewest = start();
  const card = byId('insights');
  card.setAttribute('aria-busy', 'true');
  showStatus('Loading…', 'warn');
  // Clears the figures of an earlier load, so they do not stand as current if this one brings
  // nothing.
  fill(noData, noDataLine);
  const insights = await fetchJson<Insights | null>(
    '/api/subcontractor/insights',
    { cache: 'no-store', credentials: 'include' },
    { suppressStatuses: [404] },
  );
  // An outdated reply leaves the card alone, its busy mark included, because the newer refresh has
  // still to finish.
  if (!isNewest()) return;
  card.removeAttribute('aria-busy');
  // The card was already reset above, so only the status needs to change.
  if (!insights || insights.success === false) return showStatus('No data yet', 'warn');
  // A reply of an unexpected shape can throw while it is read: with metrics null, fill fails at
  // its first figure and the status becomes 'Unavailable'.
  try {
    fill(insights, summaryLineOf(insights.metrics ?? {}));
    // Overdue invoices give live figures the warning tone; a missing number becomes NaN, which is
    // not above 0, and so counts as good.
    showStatus('Live', Number(insights.metrics?.overdue_invoices) > 0 ? 'warn' : 'good');
  } catch {
    showStatus('Unavailable', 'warn');
  }
}
