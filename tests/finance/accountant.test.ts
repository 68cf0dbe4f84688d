/*
 * Drives the accountant screen as a company admin, a director and an operative, comparing what the
 * page shows with what the demo records hold. Replies are cut or lost on the way, to part what the
 * page has been told from what has happened behind it. The invoice and the payroll tests both lean
 * on an opening cash balance of £84,250.
 */
import { billsOf } from '../../local/areas/finance/supplier-invoices.ts';
import { makePdf } from '../../local/pdf.ts';
import { answerDialog, expect, expectTold, press, test } from '../fixtures.ts';

const screen = '/directors/ai-accountant';

test('an invoice is read, approved and paid, and only after asking', async ({ page, signInAs, demo }) => {
  await signInAs('company_admin');
  await page.goto(screen);
  await page.getByRole('button', { name: 'Upload Invoice' }).click();
  const paper = makePdf({
    title: 'Invoice',
    sections: [{ paragraphs: ['Supplier: Tame Timber', 'Subtotal £1,000.25', 'Total: £1,200.30'] }],
  });
  // The same paper goes in twice. The second must not add a row, or the row locator below would
  // match two and its clicks would fail.
  for (const told of ['Extracted: Tame Timber Amount: £1200.3', 'in the list already']) {
    await page
      .locator('#invoiceFile')
      .setInputFiles({ name: 'timber.pdf', mimeType: 'application/pdf', buffer: Buffer.from(paper) });
    await expect(page.getByRole('dialog')).toContainText(told);
    await answerDialog(page, true);
  }
  const row = page.getByRole('row', { name: /Tame Timber/ });
  await row.getByRole('button', { name: 'Approve' }).click();
  await answerDialog(page, true);
  await row.getByRole('button', { name: 'Pay' }).click();
  await expect(page.getByRole('dialog')).toContainText('Pay £1,200.30 to Tame Timber?');
  await answerDialog(page, false);
  await row.getByRole('button', { name: 'Pay' }).click();
  // Read while the second question is still open: the refusal before it must have left the bill
  // unpaid.
  expect(billsOf(demo).first({ supplier: 'Tame Timber' })?.status).toBe('approved');
  await answerDialog(page, true);
  await expect(page.getByRole('dialog')).toContainText('Payment initiated!');
  await answerDialog(page, true);
  await expect(row).toContainText('paid');
  await expect(row.getByRole('button')).toHaveCount(0);
  // £84,250 less £1,200.30 is £83,049.70, shown in whole pounds.
  await expect(page.locator('#cash_balance')).toHaveText('£83,050');
});

test('each tab shows its reply, and keeps it when a later load fails', async ({ page, signInAs, backend }) => {
  await signInAs('director');
  await page.goto(screen);
  const shown = {
    Expenses: 'plant hire',
    Banking: 'Pennine Bank',
    'AI Insights': 'Suggested match: Invoice',
    Payroll: 'Ann Lee',
    HMRC: 'PAYE',
  };
  for (const [name, text] of Object.entries(shown)) {
    await page.getByRole('tab', { name }).click();
    await expect(page.getByRole('tabpanel')).toContainText(text);
  }
  backend.interfere('GET /api/finance/hmrc/tax-obligations', { cut: true });
  await page.getByRole('button', { name: 'Refresh Data' }).click();
  // Asks for the fault and, after it, the figures loaded earlier; [^] also matches line breaks.
  await expect(page.getByRole('tabpanel')).toContainText(/No connection[^]*PAYE/);

  await page.getByRole('button', { name: 'Submit to HMRC' }).click();
  await expect(page.getByRole('dialog')).toContainText('sample figures');
  await answerDialog(page, true);
  await expect(page.getByRole('dialog')).toContainText('Reference: LOCAL-');
});

test('a payroll whose answer was lost does not go on looking unpaid', async ({ page, signInAs, backend }) => {
  await signInAs('director');
  await page.goto(screen);
  await page.getByRole('tab', { name: 'Payroll' }).click();
  await expect(page.getByRole('tabpanel')).toContainText('pending');
  backend.interfere('POST /api/finance/payroll/run', { loseAnswer: true });
  // With the list cut too, no reply can tell the page how the payroll stands, yet "pending" must
  // go.
  backend.interfere('GET /api/finance/payroll', { cut: true });
  await press(page, 'Process Payroll');
  await answerDialog(page, true);
  await expectTold(page, 'It may have arrived');
  await expect(page.getByRole('tabpanel')).not.toContainText('pending');
  await expect(page.locator('#cash_balance')).not.toHaveText('£84,250');
});

test('an operative sees the refusal and no figure', async ({ page, signInAs }) => {
  await signInAs('operative');
  await page.goto(screen);
  await expect(page.getByRole('alert')).toContainText('You do not have permission');
  // innerText is read once, without retrying, so the refusal has to be awaited first; a page still
  // loading would pass for nothing.
  expect(await page.getByRole('main').innerText()).not.toContain('£');
});
