/*
 * Works the insights screen through its ledger form, its refresh and its file download, with
 * replies held back, failed or lost on purpose. What the page shows is checked first, then the
 * demo ledger, which tells whether an entry was stored once or twice. The fields are not filled
 * again after a failure, so a later save also proves that the form kept its contents.
 */
import { readFile } from 'node:fs/promises';
import { ledgerOf } from '../../local/areas/finance/records.ts';
import { answerDialog, expect, isReadBy, test } from '../fixtures.ts';

const screen = '/subcontractor/insights';
const insights = 'GET /api/subcontractor/insights';

test('a ledger entry is saved once, stays until it is, and moves the figures', async ({
  page,
  signInAs,
  backend,
  demo,
}) => {
  await signInAs('qs');
  await page.goto(screen);
  await expect(page.locator('#status')).toHaveText('Live');
  const add = page.locator('#entryForm button');
  await add.click();
  await expect(page.getByText('Enter a valid amount.')).toBeVisible();

  await page.getByLabel('Amount (£)').fill('£1,250.10');
  await page.getByLabel('Category').fill('scrap');
  backend.interfere('POST /api/subcontractor/ledger/entries', { status: 500 });
  await add.click();
  await expect(page.getByText('Failed to add entry.')).toBeVisible();

  // Holding the reply keeps the first save open while the second click lands. A button that still
  // listened would send the entry twice, and the one-element match on the ledger would fail.
  const saving = backend.hold('POST /api/subcontractor/ledger/entries');
  await add.dblclick();
  saving.release();
  await expect(page.locator('#income')).toContainText('scrap £1,250.10');
  await expect(page.locator('#ledgerEntries li').first()).toContainText('+£1,250.10');
  // Amounts are kept in whole pence: £1,250.10 is 125,010.
  expect(ledgerOf(demo).all({ category: 'scrap' })).toMatchObject([{ amount_pence: 125_010 }]);

  await page.getByLabel('Cash balance (£)').fill('8500');
  await page.getByRole('button', { name: 'Save cash snapshot' }).click();
  await expect(page.locator('#cash_balance_pence')).toHaveText('£8,500.00');
});

test('an entry whose answer was lost shows in the list, and goes again only after asking', async ({
  page,
  signInAs,
  backend,
  demo,
}) => {
  await signInAs('qs');
  await page.goto(screen);
  await page.getByLabel('Amount (£)').fill('77');
  backend.interfere('POST /api/subcontractor/ledger/entries', { loseAnswer: true });
  const add = page.locator('#entryForm button');
  await add.click();
  await answerDialog(page, true);
  await expect(page.locator('#ledgerEntries')).toContainText('+£77.00');
  // The amount is still 77, so this is the same entry again and must raise a question before
  // anything is sent.
  await add.click();
  await expect(page.getByRole('dialog')).toContainText('sent before and no answer came');
  await answerDialog(page, false);
  await expect(add).toBeEnabled();
  await expect(page.locator('#entryMessage')).toBeEmpty();
  expect(ledgerOf(demo).all({ amount_pence: 7700 })).toHaveLength(1);
});

test('an overtaken reply is dropped, and a failed one leaves the figures', async ({ page, signInAs, backend }) => {
  await signInAs('director');
  // One penny is a balance the demo books don't hold, so an old reply that got through would show.
  const first = backend.hold(insights, { status: 200, body: { cash_balance_pence: 1 } });
  await page.goto(screen);
  await first.arrived;
  await page.getByRole('button', { name: 'Refresh' }).click();
  await expect(page.locator('#status')).toHaveText('Live');
  // Listening has to begin before the release, or the reply could pass unnoticed.
  const late = page.waitForResponse('**/api/subcontractor/insights');
  first.release();
  await isReadBy(page, late);

  backend.interfere(insights, { status: 503, body: { error: 'Books are closed' } });
  await page.getByRole('button', { name: 'Refresh' }).click();
  await expect(page.locator('#status')).toHaveText('Error 503');
  await expect(page.getByText('Books are closed')).toBeVisible();
  // Answers for both halves: neither the late penny nor the 503 has replaced the balance.
  await expect(page.locator('#cash_balance_pence')).toHaveText('£84,250.00');
});

test('overdue invoices are saved as a file, and an error never is', async ({ page, signInAs, backend }) => {
  await signInAs('qs');
  await page.goto(screen);
  const saved: string[] = [];
  page.on('download', (file) => saved.push(file.suggestedFilename()));
  for (const [failure, told] of [
    [{ status: 500, body: 'Broken' }, 'Failed to download CSV (500). Broken'],
    [{ cut: true }, 'No connection'],
  ] as const) {
    backend.interfere(`${insights}/overdue.csv`, failure);
    await page.getByRole('button', { name: 'Chase overdue invoices' }).click();
    await expect(page.getByRole('dialog')).toContainText(told);
    await answerDialog(page, true);
  }
  const download = page.waitForEvent('download');
  await page.getByRole('button', { name: 'Overdue CSV' }).click();
  // The file must open with a byte order mark, by which spreadsheet programs recognise UTF-8.
  expect(await readFile(await (await download).path(), 'utf8')).toMatch(/^\uFEFF[^]*"Aire Homes"/);
  // One name in the list means that neither of the two failures above was saved as a file.
  expect(saved).toEqual([expect.stringMatching(/^overdue_invoices_[\d-]{10}\.csv$/)]);
});
