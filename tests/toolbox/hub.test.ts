import type { Page } from '@playwright/test';
import { driveFiles } from '../../local/areas/drive/records.ts';
import { expect, expectTold, test } from '../fixtures.ts';
import { asksBeforeLeaving, hostileMarkup, isSignedIn, leavesUnasked, photo, press } from '../rams/helpers.ts';

test.beforeEach(async ({ page, signInAs }) => {
  await signInAs('site_manager');
  await page.goto('/subcontractor/toolbox-talk-ai-maker');
});

const switchTo = (page: Page, mode: string) => page.getByRole('tab', { name: mode }).click();
const output = (page: Page) => page.locator('#outputArea');

test('a photo becomes a talk that is filed and sent to the operatives', async ({ page, backend, demo }) => {
  await expect(page.locator('#toolboxButton')).toBeDisabled();
  await page.locator('#toolboxPicture').setInputFiles(photo());
  await page.getByLabel('Additional context').fill('No guard rail on the roof');
  await page.getByLabel('Severity').selectOption('red');
  const files = driveFiles(demo).all().length;
  await press(page, 'AI Analyze');
  await expect(output(page)).toContainText(/RED CARD[^]*stand-in[^]*No guard rail[^]*Work at Height Regulations/);
  expect(driveFiles(demo).all()).toHaveLength(files + 1);

  backend.interfere('POST /api/toolbox/send', { status: 502, body: {} });
  await press(page, 'Send to All');
  await expectTold(page, 'Error sending document.');
  await press(page, 'Send to All');
  await expectTold(page, 'Send again?');
  await expectTold(page, 'operatives');
  expect(backend.messages).toContainEqual({
    to: 'operative@demo.example',
    text: expect.stringContaining('No guard rail'),
  });
});

test('a learned template shapes the next RAMS', async ({ page }) => {
  await switchTo(page, 'Learn Template');
  await page.getByLabel('Paste Existing RAMS').fill('A. Our hazards\nMind them.\nB. Job description');
  await press(page, 'Learn This Template');
  await expectTold(page, 'Template ID: 1');
  await press(page, 'Use This Template');
  await expectTold(page, 'Template selected!');
  await press(page, 'Generate Full RAMS');
  await expect(page.getByRole('alert')).toHaveText('Please describe the activity/scope of works');
  await page.getByLabel('Activity/Scope').fill('Cut slabs');
  await page.getByLabel('Key Hazards').fill('Dust');
  await asksBeforeLeaving(page);
  await press(page, 'Generate Full RAMS');
  await expect(output(page)).toContainText(
    /A. Our hazards\s+- Dust. Controls: Cut concrete[^]*B. Job description\s+Cut slabs/,
  );
  await leavesUnasked(page);
});

test('a briefing can be sent and a review cannot, and typing frees no busy button', async ({ page, backend }) => {
  await switchTo(page, 'Safety Briefing');
  await page.getByLabel('Task/Activity').fill('Weld a bracket');
  const slow = backend.hold('POST /api/safety/generate-briefing');
  await press(page, 'Generate Safety Briefing');
  await slow.arrived;
  await page.getByLabel('Task/Activity').fill('Weld two brackets');
  await expect(page.locator('#briefingButton')).toBeDisabled();
  slow.release();
  await expect(output(page)).toContainText('Get a hot work permit');
  await expect(page.locator('#sendButton')).toBeVisible();

  await switchTo(page, 'RAMS Review');
  await expect(output(page)).toBeHidden();
  await page.locator('#reviewPicture').setInputFiles(photo());
  await press(page, 'AI Review');
  await expectTold(page, 'Error: The stand-in cannot read pictures');
  await page.getByLabel('Paste RAMS Content').fill('We go up and fix it.');
  await press(page, 'AI Review');
  await expect(output(page)).toContainText(/Score: [\d.]+\/10 - Critical Issues[^]*Nobody has judged/);
  const body = { compliance_score: 8, regulations_checked: ['Work at Height Regulations 2005'] };
  backend.interfere('POST /api/rams/review-document', { status: 200, body });
  await press(page, 'AI Review');
  await expect(output(page)).toContainText(/8\/10 - Good\s+✅ Regulations Checked:\s+Work at Height/);
  await expect(page.locator('#sendButton')).toBeHidden();
});

test('an edited document keeps its tables and loses what could run', async ({ page }) => {
  await switchTo(page, 'Addendum');
  await page
    .getByLabel('Original Document')
    .fill(`<table>\n<tr>\n<td title="**a**">**Gate\n2**</td>\n</tr>\n</table>${hostileMarkup}`);
  await page.getByLabel('What to change').fill('Change Gate to Door');
  await press(page, 'AI Edit Document');
  await expect(output(page).locator('td[title="**a**"] strong')).toHaveText('Door 2');
  await expect(output(page).locator('script, style, form, input, [href], [onerror]')).toHaveCount(0);
  await page.getByLabel('Addendum content').fill('Nights <only>');
  await press(page, 'Add Addendum');
  await expect(output(page)).toContainText(/Document with Addendum[^]*Nights <only>\s*Unknown/);
  expect(await isSignedIn(page)).toBe(true);
});
