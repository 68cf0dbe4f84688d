import { answerForm, expect, test } from '../fixtures.ts';

test.beforeEach(async ({ page, signInAs }) => {
  await signInAs('subcontractor');
  await page.goto('/subcontractor-dashboard-modern');
});

test('the chat shows markup as text and goes on after a failure', async ({ page, backend }) => {
  await page.getByRole('tab', { name: 'AI Chat Assistant' }).click();
  backend.interfere('POST /api/ai-chat', { cut: true });
  for (const [question, answer] of [
    ['<i>Hello</i>', 'Error contacting AI backend.'],
    ['Our cash?', '£84,250.00'],
  ] as const) {
    await page.getByLabel('Your question').fill(question);
    await page.getByRole('button', { name: 'Send', exact: true }).click();
    await expect(page.getByRole('log')).toContainText(answer);
  }
  await expect(page.getByRole('log')).toContainText('You: <i>Hello</i>');
});

test('a site needs real coordinates, and its pin tells its name as text', async ({ page }) => {
  await page.getByRole('button', { name: 'Add Site' }).click();
  await answerForm(page, { 'Site name': '<u>Quay</u>', Latitude: 'abc', Longitude: '-0.09' });
  await expect(page.getByText('Invalid coordinates')).toBeVisible();
  await answerForm(page, { Latitude: '51.48' });
  await page.getByAltText('<u>Quay</u>').click();
  await expect(page.locator('.leaflet-popup')).toContainText('<u>Quay</u>');
});

test('the directory filters, owns up to sending nothing, and shows a form that cannot be sent', async ({ page }) => {
  await page.getByRole('tab', { name: 'Subcontractors' }).click();
  await page.getByLabel('Email address', { exact: true }).fill('a@aardvark.example');
  await page.locator('#inviteCompany').fill('Aardvark Ltd');
  await page.getByRole('button', { name: 'Send PPQ Invite' }).click();
  await expect(page.getByText('No invite was sent.')).toBeVisible();
  await expect(page.locator('#register tbody tr').first()).toContainText('Aardvark Ltd');
  await page.getByRole('searchbox').fill('inprogress');
  await expect(page.locator('#register tbody tr')).toHaveCount(2);

  await page.getByRole('tab', { name: 'PPQ Form' }).click();
  await expect(page.locator('#ppqCopy input').first()).toBeDisabled();
});
