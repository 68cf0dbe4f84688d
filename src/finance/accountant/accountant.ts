/*
 * Runs the accountant's books: it shows the main figures, loads a panel when its tab is opened,
 * and sends invoices, payments, VAT and payroll to the backend. Each panel has one loader that
 * reads a reply and draws it in its own place, and tabs, refresh and finished changes share that
 * loader. The figures have a separate loader, because its answer also decides whether the books
 * may be seen at all. Replies overtaken by a newer request are dropped.
 */
import { html, render } from 'lit-html';
import { signedInUser } from '../../runtime/me.ts';
import { ApiError, formWith, newestWins, reasonOf } from '../../runtime/request.ts';
import { wireActions } from '../../ui/actions.ts';
import { byId, input, write } from '../../ui/by-id.ts';
import { askYesNo, tell } from '../../ui/dialogs.ts';
import { takeFiles } from '../../ui/drop-zone.ts';
import { failedLoad, loadingList } from '../../ui/list-card.ts';
import { showProgress } from '../../ui/message-line.ts';
import { moneyGBP } from '../../ui/money.ts';
import { changeFrom } from '../../ui/sending.ts';
import { showTab, wireTabs } from '../../ui/tabs.ts';
import '../../ui/telling-buttons.ts';
import { whenBack } from '../../ui/today.ts';
import { whenUnanswered } from '../../ui/unanswered.ts';
import { type FinanceReplies, pct, type SupplierInvoice } from '../records.ts';
import { ownCompany, postFinance, readFinance } from '../requests.ts';
import * as view from './panels-view.ts';

/**
 * The place of a panel is looked up here, while the module loads, so its element must already be
 * on the page. These loaders have names because changes further down call them too.
 */
const loadInvoices = panel('invoices', (reply) => view.invoiceTable(reply, approve, pay));
const loadPayroll = panel('payroll', view.payroll);
const loadObligations = panel('hmrc/tax-obligations', view.taxObligations);
const loadAdvice = panel('ai/insights', view.advice);
const loadReconciliation = panel('ai/reconcile', view.reconciliation);

const loadTab: Record<string, () => Promise<unknown>> = {
  dashboard: loadFigures,
  invoices: loadInvoices,
  expenses: panel('expenses/summary', view.expenseSummary),
  banking: panel('bank-accounts', view.bankAccounts),
  tax: loadObligations,
  payroll: loadPayroll,
  // The second read waits for the first and runs only if that one was drawn; a refusal is thus not
  // told twice.
  insights: async () => (await loadAdvice()) && loadReconciliation(),
};

const tabs = byId('books-tabs');
const startFigures = newestWins();
/**
 * The tab that refresh loads again, besides the figures.
 */
let markedTab = 'dashboard';

wireTabs(tabs, openTab);
wireActions(document.body, {
  refresh: { run: refresh, busy: 'Refreshing…' },
  toInvoices: { run: () => openTab(showTab(tabs, 'invoices')) },
  toTax: { run: () => openTab(showTab(tabs, 'tax')) },
});
for (const button of document.querySelectorAll<HTMLButtonElement>('[data-runs-payroll]')) {
  button.addEventListener('click', () => runPayroll(button));
}
byId('submitVat').addEventListener('click', () => submitVat(byId('submitVat')));
// What was paid must not go on looking unpaid.
whenUnanswered(() => Promise.all([loadFigures(), loadInvoices(), loadPayroll(), loadObligations()]));
whenBack(refresh);
takeFiles(input('invoiceFile'), ([file]) => upload(file!));
// Without a user the guard is on its way to the sign-in page.
void signedInUser().then((user) => user && loadFigures());

function openTab(name: string) {
  // Set before the load starts, so a refresh tries the open tab again even if its first load
  // failed.
  markedTab = name;
  void loadTab[name]?.();
}

async function refresh() {
  await loadFigures();
  // The loader of the dashboard is loadFigures itself, which has just run; without this test it
  // would run twice.
  if (markedTab !== 'dashboard') await loadTab[markedTab]?.();
}

/** Whoever the backend refuses sees that alone: sample figures beside it could be taken for the company's. */
async function loadFigures() {
  const isNewest = startFigures();
  try {
    const figures = await readFinance('dashboard');
    // A slow older reply must not overwrite a newer one. The same test in the catch keeps an
    // outdated failure from being shown.
    if (!isNewest()) return;
    // Each name is both the field of the reply and the id of the element it is written to.
    for (const name of ['cash_balance', 'monthly_revenue', 'monthly_expenses'] as const)
      write(name, moneyGBP(figures[name]));
    write('profit_margin', pct(figures.profit_margin));
    // Clears the notice of an earlier failure.
    render('', byId('failure'));
    byId('books').hidden = false;
  } catch (error) {
    if (!isNewest()) return;
    // Only a 403 hides the books, and it offers no retry. After any other failure they stay in
    // view under the reason, with loadFigures handed over for another try.
    const isBarred = error instanceof ApiError && error.status === 403;
    byId('books').hidden = isBarred;
    render(failedLoad(reasonOf(error), isBarred ? undefined : loadFigures), byId('failure'));
  } finally {
    byId('checking').hidden = true;
  }
}

/** Gives the loader of one reply's place on the page. A failure leaves what was there, under the reason. */
function panel<Path extends keyof FinanceReplies>(path: Path, draw: (reply: FinanceReplies[Path]) => unknown) {
  const place = document.querySelector<HTMLElement>(`[data-shows="${path}"]`)!;
  const start = newestWins();
  // The last drawn reply, kept between calls so that a failure notice can stand above it.
  let content: unknown;
  const show = (notice: unknown) => render(html`${notice}${content}`, place);

  // Resolves to true only when this call's reply was drawn. A failed read gives false and does not
  // reject, so callers may start a load without catching anything.
  return async function load(): Promise<boolean> {
    const isNewest = start();
    // Only before the first drawn reply: a later reload leaves the old content in view until the
    // new one is there.
    if (!content) show(loadingList());
    try {
      const reply = await readFinance(path);
      if (!isNewest()) return false;
      content = draw(reply);
      show('');
      return true;
    } catch (error) {
      // Hands over this same loader for the retry, so it works under the same newest-wins guard.
      if (isNewest()) show(failedLoad(reasonOf(error), load));
      return false;
    }
  };
}

/**
 * Blank paragraphs are dropped, so an optional message may be passed as it comes. The dialog is
 * not waited for, and the reload that follows starts at once.
 */
const tellDone = (...paragraphs: (string | undefined)[]) => void tell(paragraphs.filter(Boolean).join('\n\n'));

async function upload(file: File) {
  // Keeps a second file from being picked while this one is read; the finally block opens the
  // field again after success and failure alike.
  input('invoiceFile').disabled = true;
  showProgress('uploading', `Reading ${file.name}…`);
  try {
    const { invoice } = await postFinance<{
      invoice?: { extracted_data?: { supplier?: string; amount_total?: number }; ai_confidence?: number };
    }>('invoices/upload', formWith({ file, company_id: await ownCompany() }));
    // A reply without extracted data still gives a readable text, with a dash for the supplier and
    // "£—" for the amount.
    const { supplier = '—', amount_total = '—' } = invoice?.extracted_data ?? {};
    tellDone(
      '✅ Invoice uploaded and processed!',
      `Extracted: ${supplier}\nAmount: £${amount_total}\nAI Confidence: ${pct(invoice?.ai_confidence, 0)}`,
    );
    void loadInvoices();
  } catch (error) {
    void tell(`❌ Failed to upload invoice: ${reasonOf(error)}`);
  } finally {
    input('invoiceFile').disabled = false;
    showProgress('uploading', '');
  }
}

function approve({ id }: SupplierInvoice, button: HTMLButtonElement) {
  return changeFrom(button, 'Approving…', '❌ Failed to approve invoice: ', async () => {
    // Encoding keeps an id that contains a slash within one segment of the path.
    const { message } = await postFinance(`invoices/${encodeURIComponent(id)}/approve`, { approved_by: 'director' });
    tellDone('✅ Invoice approved!', message);
    // Inside the callback, so it runs only once the approval has been answered. Payment differs:
    // its reload stands outside.
    await loadInvoices();
  });
}

async function pay({ id, supplier, total }: SupplierInvoice, button: HTMLButtonElement) {
  // After a no, nothing is sent and nothing is reloaded.
  if (!(await askYesNo(`Pay ${moneyGBP(total, 2)} to ${supplier}?`, { about: `Invoice ${id}`, verb: 'Pay' }))) return;
  await changeFrom(button, 'Paying…', '❌ Failed to process payment: ', async () => {
    const { message } = await postFinance(`invoices/${encodeURIComponent(id)}/pay`, {
      payment_method: 'bank_transfer',
    });
    tellDone('✅ Payment initiated!', message);
  });
  // Also after a failure: only the answer may have been lost, and a paid invoice must not go on offering "Pay".
  await Promise.all([loadInvoices(), loadFigures()]);
}

async function submitVat(button: HTMLButtonElement) {
  const question = 'Submit VAT return to HMRC?\n\nThese are sample figures, not your company’s: £10,000 due.';
  if (!(await askYesNo(question, { about: 'VAT Return Q1 2026', verb: 'Submit', isDestructive: true }))) return;
  await changeFrom(button, 'Submitting…', '❌ Failed to submit VAT return: ', async () => {
    const body = { period: 'Q1_2026', vat_due: 10_000 };
    const { message = '', submission } = await postFinance<{ submission?: { hmrc_reference?: string } }>(
      'hmrc/vat-return/submit',
      body,
    );
    tellDone('✅ VAT Return Submitted!', `${message}\nReference: ${submission?.hmrc_reference ?? '—'}`);
  });
  // Stands outside the callback, so the obligations are read again whether or not the sending
  // succeeded.
  await loadObligations();
}

/** Two buttons lead here. */
let isPayrollRunning = false;

async function runPayroll(button: HTMLButtonElement) {
  if (isPayrollRunning || !(await askYesNo('Process payroll for this period?', { verb: 'Process payroll' }))) return;
  // Stays set through the sending and the reload, so a click on the other button meanwhile returns
  // at once.
  isPayrollRunning = true;
  await changeFrom(button, 'Processing…', '❌ Failed to process payroll: ', async () => {
    const { payroll, message } = await postFinance<{ payroll?: { employees_paid?: number; total_amount?: number } }>(
      'payroll/run',
      {},
    );
    tellDone(
      '✅ Payroll Processed!',
      `${payroll?.employees_paid ?? '—'} employees paid\nTotal: £${payroll?.total_amount ?? '—'}`,
      message,
    );
  });
  // Also after a failure: the signal may be back only now, and a refusal may mean that it has been paid.
  await Promise.all([loadPayroll(), loadFigures()]);
  // Reached even when a reload fails, because both loaders deal with their own read errors.
  isPayrollRunning = false;
}
