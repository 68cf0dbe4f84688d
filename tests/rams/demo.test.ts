import type { Page } from '@playwright/test';
import { answerDialog, expect, expectTold, test } from '../fixtures.ts';
import { downloaded, hostileMarkup, isSignedIn, opened, photo, press } from './helpers.ts';

test.use({ viewport: { width: 1280, height: 800 } });

test.beforeEach(async ({ page, signInAs }) => {
  await signInAs('subcontractor');
  await page.goto('/subcontractor/ai-rams-demo');
});

const go = (page: Page, section: string) => page.locator(`[data-section="${section}"]`).click();
const vault = (page: Page) => page.evaluate(() => JSON.parse(localStorage.bv_iso_vault_files_v1 ?? '[]'));

test('a RAMS follows answers and templates, is saved, and becomes the base of an addendum', async ({ page }) => {
  await press(page, 'Save to vault');
  await expectTold(page, 'Generate RAMS first.');
  await go(page, 'admin');
  await page.getByLabel('Standard PPE').fill('Waders\n<Goggles>');
  await press(page, 'Save Admin Settings');
  await go(page, 'rams');
  await page.getByLabel('Traffic management').selectOption('Lane closure');
  await page.getByLabel('Work Type').selectOption('Drainage - manhole/chamber build');
  await page.getByLabel('Lifting required?').selectOption({ index: 2 });
  await press(page, 'Generate Full RAMS Pack');
  const output = page.locator('#ramsOutput');
  await expect(output.locator('h3')).toHaveCount(10);
  expect(await output.innerText()).toMatch(
    /TBC mm[^]*2-way temporary lights[^]*Waders\n<Goggles>[^]*Lifting operations/,
  );
  await expect(page.locator('#aiChecks strong')).toHaveText(['Lifting plan required']);
  await press(page, 'Save to vault');
  await expectTold(page, 'Saved RAMS to ISO Vault');

  await page.reload();
  await go(page, 'addendum');
  await press(page, 'Generate Addendum');
  await expect(page.locator('#addendumOutput')).toContainText(
    /Base document: RAMS-ASHCOMBE-\d{4} - Drainage - manhole/,
  );
  await press(page, 'Save to vault');
  await expectTold(page, 'Saved Addendum');
  await expect((await opened(page, 'Print')).getByText('AI-Identified Impacts')).toBeVisible();
  await go(page, 'vault');
  await expect(page.locator('#fileList b')).toHaveText([/^ADDENDUM - /, /^RAMS-/]);
  await press(page, 'Delete');
  await expect(page.locator('#addPick option')).toHaveText(['No saved RAMS yet - generate & save one first']);
});

test('edited markup is shown, stored, opened and downloaded without running', async ({ page }) => {
  await press(page, 'Generate Full RAMS Pack');
  await expect(page.locator('#ramsStatus')).toHaveText('Draft generated');
  await press(page, /^Edit$/);
  await page.getByRole('dialog').getByRole('textbox').fill(`<h2>Mine</h2>${hostileMarkup}`);
  await press(page, 'Apply');
  await page.locator('#ramsOutput').getByText('More').click();
  await press(page, 'Save to vault');
  await expectTold(page, 'Saved RAMS');
  await go(page, 'vault');
  await press(page, /^Open$/);
  await expect(page.getByRole('dialog').getByRole('heading', { name: 'Mine' })).toBeVisible();
  const { name, content } = await downloaded(page, 'Download');
  expect(name).toMatch(/^RAMS-.*\.html$/);
  expect(content.toString()).toContain('<h2>Mine</h2>');
  expect(content.toString()).not.toContain('localStorage');
  expect(await isSignedIn(page)).toBe(true);
});

test('files are all kept, outside local storage, and count for the plan until the reset', async ({ page }) => {
  const folder = '/2. Design & Drawings/Issued for Construction';
  const large = { name: 'drawing.pdf', mimeType: 'application/pdf', buffer: Buffer.alloc(6_000_000) };
  await press(page, 'Drop Drawings / Docs');
  await page
    .locator('#uploadFiles')
    .setInputFiles([large, ...Array.from({ length: 8 }, (_, number) => photo(`${number}.png`))]);
  await expect(page.locator('.tiles li')).toHaveCount(8);
  await expect(page.getByRole('dialog')).toContainText('Detected drawings');
  await page.getByLabel('Save into folder').selectOption(folder);
  await page.getByRole('dialog').getByRole('button', { name: 'Save to Vault' }).click();
  await expectTold(page, 'Saved to ISO Vault (demo)');
  expect(await vault(page)).toHaveLength(9);
  await expect(page.getByLabel('AI Pre-Scan Summary')).toHaveValue(/Files detected: drawing.pdf, .*4\.png\n/);

  await go(page, 'cpp');
  await press(page, 'Generate CPP');
  await expect(page.locator('#cppOutput')).toContainText(/No contract files were found[^]*IFC drawings were found in/);
  await go(page, 'vault');
  await press(page, 'Issued for Construction');
  await page.getByRole('listitem').filter({ hasText: '7.png' }).getByText('Preview').click();
  await expect(page.getByRole('dialog').getByRole('img')).toHaveAttribute('src', /^data:image\/png/);
  await press(page, 'Close dialog');
  await press(page, 'Reset Demo');
  await answerDialog(page, true);
  await expect(page.locator('#folderPath')).toHaveText('/4. Health & Safety/RAMS');
  expect(await vault(page)).toEqual([]);
});

test('a full device is told, and the files wait in the dialog', async ({ page }) => {
  await page.evaluate(() => {
    Storage.prototype.setItem = () => {
      throw new DOMException('Full', 'QuotaExceededError');
    };
  });
  await press(page, 'Drop Drawings / Docs');
  await page.locator('#uploadFiles').setInputFiles(photo());
  await page.getByRole('dialog').getByRole('button', { name: 'Save to Vault' }).click();
  await expectTold(page, 'Nothing was saved');
  await expect(page.locator('.tiles li')).toHaveCount(1);
});
