import type { Page } from '@playwright/test';
import { setupRecords } from '../../local/areas/company/records.ts';
import { accountByEmail, userByEmail } from '../../local/people.ts';
import { answerDialog, expect, isReadBy, test } from '../fixtures.ts';

const openTab = (page: Page, name: string) => page.locator('#tabBar').getByRole('button', { name }).click();

test.beforeEach(async ({ page, signInAs }) => {
  await signInAs('director');
  await page.goto('/directors/director-dashboard');
});

test('checks and finance tables each fail alone', async ({ page, backend }) => {
  backend.interfere('GET /api/health', { status: 503 });
  await openTab(page, 'Health');
  await expect(page.getByText('Signed in as director@demo.example')).toBeVisible();
  await expect(page.locator('#backendCheck')).toHaveText('Fail');
  await page.getByRole('button', { name: 'Run checks' }).click();
  await expect(page.locator('#backendCheck')).toHaveText('OK');

  backend.interfere('GET /api/finance/invoices', { status: 500, body: { error: 'Locked' } });
  await openTab(page, 'Finance');
  await expect(page.locator('#financeAccounts')).toContainText('£84,250');
  await expect(page.locator('#financeInvoices')).toContainText('HTTP 500: Locked');
});

test("one company's details never stand under another's entry", async ({ page, backend, demo }) => {
  const first = setupRecords(demo).first({})!;
  const financial_details = { accountsEmail: '', vatNumber: 'GB-CALDER' };
  setupRecords
    .everywhere(demo.store)
    .add({ ...first, company_id: 'CALDER', filename: 'calder.json', financial_details });
  const reading = `GET /api/director/onboarding-data/${first.filename}`;
  const choose = (filename: string) => page.getByLabel('Select Company:').selectOption(filename);
  const details = page.locator('#setupDetails');
  await openTab(page, 'Companies');
  await page.getByRole('button', { name: 'View Onboarding Data' }).click();

  const slow = backend.hold(reading);
  await choose(first.filename);
  await slow.arrived;
  await choose('calder.json');
  await expect(details).toContainText('GB-CALDER');
  const late = page.waitForResponse(`**/${first.filename}`);
  slow.release();
  await isReadBy(page, late);
  await expect(details).toContainText('GB-CALDER');

  backend.interfere(reading, { status: 500 });
  await choose(first.filename);
  await expect(page.getByRole('dialog')).toContainText('Error loading company data: HTTP 500');
  await expect(details).toBeEmpty();
});

test('a purge asks first', async ({ page, backend: { store } }) => {
  await openTab(page, 'Companies');
  await page.getByLabel('Email to purge').fill('Manager@Calder.example');
  await page.getByRole('button', { name: 'Purge email' }).click();
  await answerDialog(page, false);
  await page.getByRole('button', { name: 'Purge email' }).click();
  await expect(page.getByRole('dialog')).toContainText('Purge manager@calder.example?');
  expect(accountByEmail(store, 'manager@calder.example')).toBeDefined();
  await answerDialog(page, true);
  await expect(page.locator('#purgeResult')).toContainText('Done. users=1');
  expect(accountByEmail(store, 'manager@calder.example')).toBeUndefined();
});

test('the hidden invite card creates a login by its button alone, and shows no password', async ({ page, backend }) => {
  await expect(page.locator('#snapshotCard')).toBeVisible();
  await expect(page.locator('#inviteCard')).toBeHidden();
  await page.locator('#inviteCard').evaluate((card: HTMLElement) => (card.hidden = false));
  await page.locator('#inviteEmail').fill('new@demo.example');
  await page.locator('#inviteEmail').press('Enter');
  const reply = page.waitForResponse('**/invite-user');
  await page.getByRole('button', { name: 'Invite / Create' }).click();
  await expect(page.locator('#inviteResult')).toHaveText('Created/updated new@demo.example (director).');
  expect(await page.content()).not.toContain((await (await reply).json()).temp_password);
  expect(userByEmail(backend.store, 'new@demo.example')?.role).toBe('director');
  expect(backend.requests.filter((request) => request.endsWith('/invite-user'))).toHaveLength(1);
});
