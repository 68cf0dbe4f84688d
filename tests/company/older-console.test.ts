import { readFileSync } from 'node:fs';
import { changePreferences, preferencesOf } from '../../local/areas/company/records.ts';
import { invitees } from '../../local/areas/people/records.ts';
import { sitesOf } from '../../local/areas/sites/records.ts';
import { answerDialog, expect, pressExactly, test } from '../fixtures.ts';
import { logo } from './files.ts';

test.beforeEach(({ signInAs }) => signInAs('company_admin'));

test('every panel loads, and tells its failure in its own way', async ({ page, backend }) => {
  await page.goto('/admin');
  for (const button of await page.locator('[data-loads]').all()) {
    await button.click();
    await expect(
      page
        .locator(`#${await button.getAttribute('data-loads')}`)
        .locator('table, dl, ul, .bv-empty')
        .first(),
    ).toBeVisible();
  }
  backend.interfere('GET /api/audit/log', { status: 500 });
  await pressExactly(page, 'Load Audit Log');
  await expect(page.locator('#auditLog')).toContainText('Error: Failed to fetch audit log');
  backend.interfere('GET /api/auth/users', { status: 503 });
  await pressExactly(page, 'Load users');
  await expect(page.getByRole('dialog')).toContainText('Error: Fetch failed: 503');
  await answerDialog(page, true);
  await expect(page.locator('#users')).toContainText('company.admin@demo.example');

  backend.interfere('GET /api/analytics/safety', {
    status: 200,
    body: {
      records: [
        { open: 0, closed: 2 },
        { closed: 5, open: 1 },
      ],
    },
  });
  await page.getByRole('button', { name: 'View Details' }).first().click();
  await expect(page.locator('#analyticsDetails td')).toHaveText(['0', '2', '1', '5']);
});

test('settings that failed to load cannot be saved over, nor a colleague’s', async ({ page, backend, demo }) => {
  const filing = { cloud_provider: 'kdrive', local_folder: 'D:\\Docs', template_folder: 'An old folder' };
  changePreferences(demo, { filing });
  backend.interfere('GET /api/filing/settings', { status: 500 });
  await page.goto('/admin');
  await expect(page.getByText('These settings could not be loaded')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Save Settings' })).toBeDisabled();
  await pressExactly(page, 'Try again');
  await page.getByLabel('Local Sync Folder:').fill(' E:\\Docs ');
  const notifications = { notify_email: false, notify_sms: false, notify_in_app: true, sms_number: '07700 900555' };
  changePreferences(demo, { filing: { ...filing, cloud_provider: 'onedrive' }, notifications });
  await pressExactly(page, 'Save Settings');
  await expect(page.locator('#filingMsg')).toHaveText('Saved!');
  await page.getByLabel('SMS Alerts').check();
  await pressExactly(page, 'Save Preferences');
  await expect(page.locator('#preferencesMsg')).toHaveText('Saved!');
  expect(preferencesOf(demo)).toMatchObject({
    filing: { ...filing, cloud_provider: 'onedrive', local_folder: 'E:\\Docs' },
    notifications: { ...notifications, notify_sms: true },
  });
});

test('a report stays until the backend has it, and is then in the export', async ({ page, backend }) => {
  const form = page.locator('#environmentReport');
  await page.goto('/admin');
  await pressExactly(page, 'Submit Report');
  await expect(form).toContainText('Description required.');
  await form.getByLabel('Description:').fill('=Oil in the gully');
  await form.getByLabel('Photo (optional):').setInputFiles(logo);
  backend.interfere('POST /api/environment/report', { status: 400, body: { error: 'Too large' } });
  await pressExactly(page, 'Submit Report');
  await expect(form).toContainText('Error: Too large');
  await pressExactly(page, 'Submit Report');
  await expect(form).toContainText('Report submitted! AI Suggestion: ');
  await expect(form.getByLabel('Description:')).toHaveValue('');
  const download = page.waitForEvent('download');
  await page.getByRole('button', { name: 'Export CSV' }).last().click();
  expect(readFileSync(await (await download).path(), 'utf8')).toContain(`"'=Oil in the gully"`);
});

test('an edit changes only what was edited, and sites come and go', async ({ page, demo }) => {
  const person = { company_id: demo.company, email: 'sue@x.example', name: 'Sue Voss', mobile: '', role: 'supervisor' };
  const { id } = invitees(demo).add({ ...person, status: 'invited', permissions: ['forms.view'] });
  const row = page.getByRole('row', { name: 'Sue Voss' });
  const choose = async (whose: string, action: string) => {
    await pressExactly(page, `More for ${whose}`);
    await pressExactly(page, action);
  };
  await page.goto('/admin');
  await pressExactly(page, 'Load Operatives');
  await row.getByRole('button', { name: 'Edit' }).click();
  invitees(demo).change(id, { role: 'site_manager' });
  await page.getByRole('dialog').getByLabel('Email').fill('sue@y.example');
  await pressExactly(page, 'Save');
  await expect(row).toContainText('sue@y.example');
  expect(invitees(demo).get(id)?.role, 'changed by a colleague meanwhile').toBe('site_manager');

  await choose('Sue Voss', 'Permissions');
  await answerDialog(page, '{');
  await expect(page.getByText('Invalid JSON')).toBeVisible();
  await answerDialog(page, '{"rams": true}');
  await expect.poll(() => invitees(demo).get(id)?.permissions).toEqual(['rams.view']);
  await choose('Sue Voss', 'Suspend');
  await answerDialog(page, true);
  await expect(row).toContainText('suspended');

  await page.locator('#siteName').fill('Quay Wall');
  await page.locator('#siteLocation').fill('Leeds');
  await pressExactly(page, 'Add Site');
  await expect(page.getByRole('dialog')).toContainText('Site added and folders created!');
  await answerDialog(page, true);
  await choose('Quay Wall', 'Remove');
  await answerDialog(page, true);
  await expect.poll(() => sitesOf(demo).first({ site_name: 'Quay Wall' })?.archived).toBe(true);
});

test('a permission that a colleague has taken away stays away, and a null stays null', async ({ page, backend }) => {
  const operative = { id: 7, name: 'Sue Voss', email: 'sue@x.example', role: 'operative', status: 'active' };
  const answer = (permissions: object) => ({ status: 200, body: { operatives: [{ ...operative, permissions }] } });
  backend.interfere('GET /api/company/operatives', answer({ rams: true, folders: true, crane: true, notes: null }));
  const later = answer({ rams: false, folders: true, notes: null, hoist: true });
  backend.interfere('GET /api/company/operatives', { ...later, times: 4 });
  for (const status of [400, 200]) backend.interfere('PATCH /api/operative/7', { status });
  await page.goto('/admin');
  await pressExactly(page, 'Load Operatives');
  await pressExactly(page, 'More for Sue Voss');
  await pressExactly(page, 'Permissions');
  const sentFor = async (text: string) => {
    const saving = page.waitForRequest('**/api/operative/7');
    await answerDialog(page, text);
    return (await saving).postDataJSON().permissions;
  };
  expect(await sentFor('["rams"]')).toEqual(['rams']);
  await expect(page.getByText('Failed to update permissions')).toBeVisible();
  expect(await sentFor('{ "rams": true, "folders": false, "crane": true, "notes": null }')).toEqual({
    rams: false,
    folders: false,
    notes: null,
    hoist: true,
  });
});

test('an operative is added by the button alone, and the next one waits for the answer', async ({
  page,
  backend,
  demo,
}) => {
  await page.goto('/admin');
  const field = page.locator('#operativeEmail');
  await field.fill('first@x.example');
  await field.press('Enter');
  const adding = backend.hold(`POST /api/subcontractor/${demo.company}/operatives`);
  await pressExactly(page, 'Add Operative');
  await adding.arrived;
  await page.keyboard.type('second');
  await expect(field).toHaveValue('first@x.example');
  adding.release();
  await answerDialog(page, true);
  await expect(field).toHaveValue('');
  expect(invitees(demo).all({ email: 'first@x.example' })).toHaveLength(1);
});

test('real records are never called a demonstration', async ({ page, backend }) => {
  await page.goto('/admin');
  backend.interfere('GET /api/public/app-config', { status: 200, body: { env: 'production' } });
  await pressExactly(page, 'Enter Demo Mode');
  await expect(page.getByRole('dialog')).toContainText('real records');
  await expect(page.locator('#demoBanner')).toBeHidden();
  await page.reload();
  await expect(page.locator('#demoBanner')).toBeVisible();
});
