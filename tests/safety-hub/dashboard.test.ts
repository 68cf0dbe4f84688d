import { driveFiles } from '../../local/areas/drive/records.ts';
import { fileEntry, requestSignature } from '../../local/areas/registers/records.ts';
import { raiseHazard } from '../../local/areas/safety-hub/records.ts';
import { sitesOf } from '../../local/areas/sites/records.ts';
import { users } from '../../local/people.ts';
import { expect, isReadBy, test } from '../fixtures.ts';
import { ownSite } from './site.ts';

const address = '/safety-hub/safety-dashboard';
const audits = '/subcontractor/safety-audits';

test.beforeEach(({ signInAs }) => signInAs('site_manager'));

test('the dashboard shows the site chosen last, and its jobs do real work', async ({ page, demo, backend }) => {
  const site_id = ownSite(demo);
  raiseHazard(demo, { site_id, title: 'Open shaft', risk_rating: 'High' });
  const rams = fileEntry(demo, 'rams', {
    site_id,
    title: 'Shaft RAMS',
    status: 'ISSUED',
    version: 1,
    date_issued: '2020-01-01',
  });
  requestSignature(demo, 'RAMS', rams, users(demo.store, demo.company).first({ role: 'operative' })!);
  const allSites = backend.hold('GET /api/safety/dashboard');
  await page.goto(address);
  await allSites.arrived;
  await page.getByLabel('Select Site').selectOption({ label: 'Test Yard' });
  await expect(page.locator('#alerts')).toContainText('Open shaft');
  const late = page.waitForResponse(/dashboard\?site_id=$/);
  allSites.release();
  await isReadBy(page, late);

  await page.getByRole('searchbox').fill('shaft');
  await expect(page.locator('#alertCount')).toHaveText('1');
  await expect(page.locator('.figure b')).toHaveText(['1', '1', '1', '1']);

  await page.getByRole('button', { name: 'Chase Signatures' }).click();
  await expect(page.locator('#feed')).toContainText('Reminders sent to 1 operative(s).');
  await page.getByRole('button', { name: 'Evidence Pack' }).click();
  await expect(page.locator('#aiText')).toContainText('Evidence pack saved');
  expect(driveFiles(demo).first({ site: site_id })!.name).toMatch(/^Evidence pack .*\.pdf$/);
});

test('two sites of one name are told apart', async ({ page, demo }) => {
  const twins = sitesOf(demo).all().slice(0, 2);
  for (const { id } of twins) sitesOf(demo).change(id, { site_name: 'Station Road' });
  for (const [screen, chooser] of Object.entries({ [address]: '#siteSelect', [audits]: '#siteFilter' })) {
    await page.goto(screen);
    for (const { site_id } of twins)
      await expect(page.locator(`${chooser} option`, { hasText: `Station Road (${site_id})` })).toHaveCount(1);
  }
});

test('examples stand in for a backend that fails, and say what they are', async ({ page, backend }) => {
  for (const request of ['GET /api/sites', 'GET /api/safety/dashboard']) backend.interfere(request, { cut: true });
  await page.goto(address);
  await expect(page.locator('.figure b')).toHaveText(['4', '3', '1', '2']);
  await expect(page.locator('#sampleDashboard')).toContainText('Sample data');
  await page.getByRole('button', { name: 'Refresh' }).click();
  await expect(page.locator('#sampleDashboard')).toBeHidden();
  await page.getByLabel('Select Site').selectOption('SITE-002');
  await expect(page.locator('#aiHeadline')).toHaveText('AI Scan ready for: Southern Gyratory');
  await page.getByRole('button', { name: 'Chase Signatures' }).click();
  await expect(page.locator('#aiText')).toContainText(/Reminders sent \(demo\)\..*did not confirm/s);
});

test('whoever comes back sees what happened meanwhile, and never examples in place of it', async ({
  page,
  demo,
  backend,
}) => {
  const comeBack = async (minutes: number) => {
    await page.clock.setSystemTime(Date.now() + minutes * 60_000);
    await page.evaluate(() => void document.dispatchEvent(new Event('visibilitychange')));
  };
  await page.goto(address);
  await expect(page.locator('#alerts')).toContainText('High-risk hazard open');
  raiseHazard(demo, { site_id: ownSite(demo), title: 'Open shaft', risk_rating: 'High' });
  await comeBack(10);
  await expect(page.locator('#alerts')).toContainText('Open shaft');

  const failed = page.waitForEvent('requestfailed');
  backend.interfere('GET /api/safety/dashboard', { cut: true });
  await comeBack(20);
  await failed;
  await expect(page.locator('#dashboard')).not.toHaveAttribute('aria-busy');
  await expect(page.locator('#alerts')).toContainText('Open shaft');
  await expect(page.locator('#sampleDashboard')).toBeHidden();
});

test('the backend keeps the dashboard from whoever has lost the permission', async ({ page, backend, signInAs }) => {
  const { id } = await signInAs('site_manager');
  const asked = page.waitForRequest('**/api/safety/dashboard*');
  await page.goto('/safety-hub/safety-dashboard');
  const request = await asked;
  users(backend.store).change(id, { permissions: ['forms.view'] });
  expect((await page.request.get(request.url(), { headers: request.headers() })).status()).toBe(403);
});
