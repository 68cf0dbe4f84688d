import { readFile } from 'node:fs/promises';
import { claimsOf } from '../../local/areas/finance/claims.ts';
import { users } from '../../local/people.ts';
import { answerDialog, expect, expectTold, test } from '../fixtures.ts';

const screen = '/subcontractor/subcontractor-payments';

test('a claim goes from the form to the paid statement', async ({ page, signInAs, backend, demo }) => {
  // Holds every permission, which must not include the bar on mileage.
  await signInAs('admin', { token: 'expired', hosted: true });
  await page.goto(screen);
  await page.getByLabel('Status').selectOption('submitted');
  await page.getByLabel('Miles').fill('12.4');
  await page.getByLabel('Description').fill('Quarry run');
  const submit = page.locator('#submitClaim');
  backend.interfere('POST /api/subcontractor/expenses/claims', { status: 500 });
  await submit.click();
  await expect(page.locator('#status')).toHaveText('Error submitting');
  await answerDialog(page, true);

  const sending = backend.hold('POST /api/subcontractor/expenses/claims');
  await submit.dblclick();
  sending.release();
  const row = page.getByRole('row', { name: /Quarry run/ });
  await row.getByRole('button', { name: 'Approve' }).click();
  await expect(row).toBeHidden();

  const show = async (status: string) => {
    await page.getByLabel('Status').selectOption(status);
    await page.getByRole('button', { name: 'Load report' }).click();
  };
  const kept = () => claimsOf(demo).all({ description: 'Quarry run' });
  await show('approved');
  await row.getByRole('button', { name: 'Mark paid' }).click();
  await answerDialog(page, null);
  await row.getByRole('button', { name: 'Mark paid' }).click();
  expect(kept()).toMatchObject([{ status: 'approved' }]);
  await answerDialog(page, ' BACS 17 ');
  await expect(row).toBeHidden();
  expect(kept()).toMatchObject([{ status: 'paid', paid_ref: 'BACS 17' }]);

  await show('paid');
  await expect(page.locator('#summary')).toHaveText('1 item(s) • Total £5.58');
  const download = page.waitForEvent('download');
  await page.getByRole('button', { name: 'PDF' }).click();
  expect((await download).suggestedFilename()).toMatch(/^remittance_\d{4}-\d\d_paid\.pdf$/);
  expect(await readFile(await (await download).path(), 'latin1')).toMatch(/^%PDF[^]*Quarry run/);
});

test('a lost answer neither doubles a claim nor leaves a paid one looking unpaid', async ({
  page,
  signInAs,
  backend,
  demo,
}) => {
  await signInAs('subcontractor');
  await page.goto(screen);
  await page.getByLabel('Month').fill('');
  await page.getByLabel('Miles').fill('77');
  backend.interfere('POST /api/subcontractor/expenses/claims', { loseAnswer: true });
  await page.locator('#submitClaim').click();
  await answerDialog(page, true);
  for (const [isWanted, count] of [
    [false, 1],
    [true, 2],
  ] as const) {
    await page.locator('#submitClaim').click();
    await expect(page.getByRole('dialog')).toContainText('sent before and no answer came');
    await answerDialog(page, isWanted);
    await expect(page.locator('#submitClaim')).toBeEnabled();
    expect(claimsOf(demo).all({ miles: 77 })).toHaveLength(count);
  }

  const { id } = claimsOf(demo).first({ description: 'Client handover' })!;
  const row = page.getByRole('row', { name: /Client handover/ });
  for (const [interference, told] of [
    [{ status: 403 }, 'Update failed (permission required).'],
    [{ loseAnswer: true }, 'Update failed. No answer came. It may have arrived'],
  ] as const) {
    backend.interfere(`POST /api/subcontractor/expenses/claims/${id}/status`, interference);
    await row.getByRole('button', { name: 'Mark paid' }).click();
    await answerDialog(page, true);
    await expectTold(page, told);
  }
  await expect(row).toBeHidden();
});

test('somebody who may neither approve nor claim is offered neither', async ({ page, signInAs, backend }) => {
  const { id } = await signInAs('subcontractor');
  users(backend.store).change(id, { permissions: ['expenses.mileage.disabled'] });
  await page.goto(screen);
  await page.getByLabel('Month').fill('');
  await page.getByRole('button', { name: 'Load report' }).click();
  await expect(page.getByRole('row', { name: /progress meeting/ })).toBeVisible();
  await expect(page.getByRole('button', { name: 'Mark paid' })).toHaveCount(0);
  await expect(page.getByText('Mileage claims are disabled for your account.')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Submit' })).toBeDisabled();
});
