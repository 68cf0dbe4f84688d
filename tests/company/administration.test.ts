import { readFileSync } from 'node:fs';
import { brandings, logoPathOf } from '../../local/areas/company/records.ts';
import { otherCompany } from '../../local/demo.ts';
import { users } from '../../local/people.ts';
import { answerDialog, expect, pressExactly, test } from '../fixtures.ts';
import { logo } from './files.ts';

test('the profile falls back to the own copy only, and only when the backend is not there', async ({
  page,
  backend,
  demo,
  signInAs,
}) => {
  const name = page.locator('#companyName');
  const reloadWith = (interference: object) => {
    backend.interfere('GET /api/company/profile', interference);
    return page.reload();
  };
  await signInAs('company_admin');
  await page.goto('/subcontractor/company-profile');
  await expect(name).toHaveText('Northgate Groundworks');
  const before = logoPathOf(demo);
  const chooser = page.waitForEvent('filechooser');
  await pressExactly(page, 'Upload Logo');
  await (await chooser).setFiles(logo);
  await expect.poll(() => logoPathOf(demo)).not.toBe(before);

  await reloadWith({ status: 200, body: 'Maintenance' });
  await expect(page.getByText('The reply could not be read')).toBeVisible();
  await reloadWith({ cut: true });
  await expect(page.getByText('as you last saw it')).toBeVisible();
  await expect(name).toHaveText('Northgate Groundworks');
  await reloadWith({ status: 403 });
  await expect(name).toHaveText('Demo Company Ltd');
  await expect(page.getByText('Sample data')).toBeVisible();
  await signInAs(users(backend.store, otherCompany).first({})!);
  await reloadWith({ cut: true });
  await expect(name).toHaveText('Demo Company Ltd');
  await pressExactly(page, 'Try again');
  await expect(name).toHaveText('Calder Roofing');
});

test('branding that failed to load cannot be saved over, and what was typed meanwhile stays', async ({
  page,
  backend,
  demo,
  signInAs,
}) => {
  const save = page.getByRole('button', { name: 'Save Company Branding' });
  const before = brandings(demo).first({})!;
  await signInAs('company_admin');
  backend.interfere('GET /api/toolbox-library/branding/NORTHGATE', { status: 500 });
  await page.goto('/safety-hub/company-branding?company_id=demo-company');
  await expect(page.getByText('cannot be saved until')).toBeVisible();
  await expect(save).toBeDisabled();
  await page.getByLabel('City').fill('Leeds');
  await pressExactly(page, 'Try again');
  await expect(page.locator('#previewAddress')).toHaveText('12 Foundry Way Leeds M4 6DE');

  await page.locator('#certifications').fill(' <b>ISO 14001 ');
  await page.keyboard.press('Enter');
  await pressExactly(page, 'Remove ISO 45001');
  await page.locator('#certifications').fill('typed, and not closed by Enter');
  const upload = backend.hold('POST /api/toolbox-library/branding/NORTHGATE/upload-logo');
  await page.locator('#logoInput').setInputFiles(logo);
  await upload.arrived;
  const byColleague = {
    phone: '0161 496 0101',
    accreditations: ['CHAS', 'Constructionline'],
    certifications: ['ISO 9001', 'ISO 45001', 'ISO 50001'],
  };
  brandings(demo).change(before.id, byColleague);
  await save.click();
  upload.release();
  await expect(page.getByText('Branding saved successfully!')).toBeVisible();
  const after = brandings(demo).first({})!;
  expect(after).toEqual({
    ...before,
    ...byColleague,
    city: 'Leeds',
    certifications: ['ISO 9001', 'ISO 50001', '<b>ISO 14001', 'typed, and not closed by Enter'],
    logo_url: after.logo_url,
  });
  expect(after.logo_url).not.toBe(before.logo_url);
});

test('a company id that an earlier user left behind gives way to the own', async ({ page, backend, signInAs }) => {
  await signInAs(users(backend.store, otherCompany).first({})!);
  await page.addInitScript(() => localStorage.setItem('company_id', 'NORTHGATE'));
  await page.goto('/safety-hub/company-branding');
  await expect(page.getByRole('button', { name: 'Save Company Branding' })).toBeEnabled();
  await page.getByLabel('Company Name').fill('Calder');
  await page.keyboard.press('Enter');
  await expect(page.getByText('Branding saved successfully!')).toBeVisible();
  expect(brandings({ store: backend.store, company: otherCompany }).all()).toMatchObject([
    { company_name: 'Calder', logo_url: null, primary_color: '#ff7b00' },
  ]);
});

test('a pilot invitation leads a stranger in, and stays when the next one fails', async ({
  page,
  browser,
  backend,
  signInAs,
}) => {
  await signInAs('site_manager');
  await page.goto('/subcontractor/pilot-setup#invites');
  await expect(page.getByText('Ready. Select a site')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Copy code' })).toBeDisabled();
  await page.getByLabel('Invite type').selectOption('New starter');
  await pressExactly(page, 'Generate invite');
  await expect(page.getByRole('img', { name: 'QR code of the join link' })).toBeVisible();
  const link = await page.locator('#joinLink').innerText();
  backend.interfere('POST /api/invites', { status: 400, body: { error: 'No seats left' } });
  await pressExactly(page, 'Generate invite');
  await expect(page.locator('#inviteMsg')).toHaveText('Failed to generate invite: No seats left');
  await expect(page.locator('#joinLink')).toHaveText(link);

  const stranger = await browser.newPage();
  await stranger.goto(link);
  await stranger.locator('[type="email"]').fill('new.hand@elsewhere.example');
  await stranger.locator('[type="password"]').first().fill('a long password');
  await stranger.keyboard.press('Enter');
  await expect
    .poll(() => users(backend.store).first({ email: 'new.hand@elsewhere.example' })?.company_id, { timeout: 15_000 })
    .toBe('NORTHGATE');
  await stranger.close();
});

test('job numbering says "saved" only when the new start has been read back', async ({ page, backend, signInAs }) => {
  const line = page.locator('#jobNumberMsg');
  const saveStart = async (start: string) => {
    await page.getByLabel('Job Number Start').fill(start);
    await pressExactly(page, 'Save Start');
  };
  await signInAs('company_admin');
  await page.goto('/admin-bront-defaults');
  await expect(page.locator('#jobNumberPreview')).not.toHaveText('—');
  await saveStart('../1');
  await expect(line).toContainText('Save failed: A job number is made of');
  backend.interfere('GET /api/company/job-number/preview', { status: 500 });
  await saveStart('2001');
  await expect(line).toHaveText('Failed to load job numbering');
  await saveStart(' 2025-001 ');
  await expect(line).toHaveText('Saved. Preview updated.');
  await expect(page.locator('#jobNumberPreview')).toHaveText('2025-001');
});

test('the admin panel keeps brand, switches and clients in the browser', async ({ page, signInAs }) => {
  const open = (tile: string) => page.locator('.tiles').getByRole('button', { name: tile }).click();
  await signInAs('company_admin');
  await page.goto('/subcontractor/admin');
  const plant = page.getByRole('switch', { name: 'Plant Manager' });
  await plant.uncheck();
  await pressExactly(page, 'Reload');
  await expect(plant).toBeChecked();
  await plant.uncheck();
  await pressExactly(page, 'Save Settings');
  await open('Feature Toggles');
  await expect(plant).not.toBeChecked();

  await open('Company Branding');
  await page.getByLabel('Company Name').fill(' ');
  await page.getByLabel('Phone').fill('0161 496 0999');
  await page.locator('[name="logo"]').setInputFiles(logo);
  await pressExactly(page, 'Save Branding');
  await expect(page.getByText('OK Branding saved (demo).')).toBeVisible();
  await open('Exports & Backup');
  const download = page.waitForEvent('download');
  await page.getByRole('button', { name: 'Export', exact: true }).first().click();
  expect(JSON.parse(readFileSync(await (await download).path(), 'utf8'))).toMatchObject({
    companyName: 'Your Company Ltd',
    phone: '0161 496 0999',
    logoDataUrl: `data:image/png;base64,${logo.buffer.toString('base64')}`,
  });

  await pressExactly(page, 'Clients');
  await pressExactly(page, 'Save Client');
  await expect(page.getByText('Client name required')).toBeVisible();
  await answerDialog(page, true);
  for (const phone of ['111', '222']) {
    await page.getByPlaceholder('Client Name').fill('Irwell');
    await page.getByLabel('Phone').fill(phone);
    await pressExactly(page, 'Save Client');
  }
  await expect(page.getByRole('dialog').getByRole('listitem')).toHaveText([/Irwell\s*222/]);
});

test('on a first visit the side navigation shows the entry that a permission lets appear', async ({
  page,
  signInAs,
}) => {
  await signInAs('company_admin');
  await page.setViewportSize({ width: 1280, height: 800 });
  await page.goto('/subcontractor/admin');
  await expect(page.locator('#bvNavigation [aria-current="page"]')).toBeInViewport({ ratio: 1 });
});
