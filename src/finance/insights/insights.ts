import { render } from 'lit-html';
import { apiData, ApiError, isMarkup, newestWins, reasonOf } from '../../runtime/request.ts';
import { normalizeRole } from '../../runtime/roles.ts';
import { sessionKeys } from '../../runtime/session.ts';
import { readStored } from '../../runtime/stored.ts';
import { asText } from '../../runtime/text.ts';
import { wireActions } from '../../ui/actions.ts';
import { whileBusy } from '../../ui/busy.ts';
import { byId, write } from '../../ui/by-id.ts';
import { utcDay } from '../../ui/dates.ts';
import { tell } from '../../ui/dialogs.ts';
import { downloadFile } from '../../ui/files.ts';
import { saveFile } from '../../ui/save-file.ts';
import { whenBack } from '../../ui/today.ts';
import { type BusinessInsights, paymentsRoles, type SuggestedAction } from '../records.ts';
import { showStatus } from '../status.ts';
import { keyFigures, monthlyCsv } from './figures.ts';
import * as view from './insights-view.ts';
import { ledgerList, wireLedger } from './ledger.ts';

let lastInsights: BusinessInsights | undefined;
const startLoad = newestWins();

wireActions(document.body, {
  refresh: { run: refresh },
  print: { run: printPage },
  export: { run: exportCsv },
  overdue: { run: downloadOverdueCsv, busy: 'Overdue CSV' },
});
wireLedger(refresh);
// That page would send the others home without a word.
const role = normalizeRole(readStored(sessionKeys.role));
byId('toPayments').hidden = Boolean(role) && !paymentsRoles.some((allowed) => allowed === role);
void refresh();
whenBack(refresh);

/** A failed load leaves the figures as they were. */
async function refresh() {
  const isNewest = startLoad();
  showStatus('Loading…');
  void ledgerList();
  try {
    const insights = await apiData<BusinessInsights>('/api/subcontractor/insights', {
      cache: 'no-store',
      headers: { Accept: 'application/json' },
      otherwise: 'Failed to load insights.',
    });
    if (!isNewest()) return;
    show(insights);
    lastInsights = insights;
    showStatus('Live', 'good');
  } catch (error) {
    if (!isNewest()) return;
    const isRefused = error instanceof ApiError;
    showStatus(isRefused ? `Error ${error.status}` : 'Error', 'bad');
    const plainText = isRefused && !isMarkup(error.data.raw) ? asText(error.data.raw) : '';
    showSummary({
      headline: isRefused ? 'Could not load insights' : 'Unexpected error',
      bullets: [plainText || reasonOf(error)],
    });
  }
}

function showSummary(summary: BusinessInsights['summary']) {
  write('headline', summary?.headline || '—');
  render(view.bullets(summary?.bullets, 'No summary available yet.'), byId('summary'));
}

function show(insights: BusinessInsights) {
  for (const [name, , , text] of keyFigures) write(name, text(insights[name]));
  showSummary(insights.summary);
  write('generated', `Generated: ${insights.generated_at ?? ''}`);
  write('sources', view.sourcesLine(insights));
  const parts = {
    suggested: view.actionButtons(insights.actions ?? [], act),
    health: view.bullets(insights.data_health, 'All good — metrics are available for this company.'),
    customerTrend: view.customerTrend(insights),
    financeTrend: view.financeTrend(insights),
    overdue: view.overduePreview(insights.overdue_invoices_preview ?? []),
    topCustomers: view.topCustomers(insights),
    spending: view.categories(insights.breakdown?.top_expense_categories_30d),
    income: view.categories(insights.breakdown?.top_income_categories_30d),
  };
  for (const [id, part] of Object.entries(parts)) render(part, byId(id));
}

function act({ id, title, detail }: SuggestedAction, button: HTMLButtonElement) {
  return id === 'overdue_csv' ? whileBusy(button, 'Downloading…', downloadOverdueCsv) : tell(detail || title || '');
}

function printPage() {
  try {
    print();
  } catch {
    void tell('Print not available in this browser.');
  }
}

function exportCsv() {
  if (lastInsights) saveFile(`insights_${utcDay(new Date())}.csv`, monthlyCsv(lastInsights), 'text/csv;charset=utf-8;');
}

async function downloadOverdueCsv() {
  try {
    const name = `overdue_invoices_${utcDay(new Date())}.csv`;
    await downloadFile('/api/subcontractor/insights/overdue.csv', name, { headers: { Accept: 'text/csv' } });
  } catch (error) {
    await tell(
      error instanceof ApiError ? `Failed to download CSV (${error.status}). ${error.message}` : reasonOf(error),
    );
  }
}
