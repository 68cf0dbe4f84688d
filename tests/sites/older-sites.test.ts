import { sitesOf } from '../../local/areas/sites/records.ts';
import { answerDialog, expect, expectTold, isReadBy, test } from '../fixtures.ts';

test.beforeEach(async ({ signInAs }) => void (await signInAs('site_manager')));

test('the older sites page creates a site once, and its ring fence stays with it', async ({ page, demo, backend }) => {
  const sites = sitesOf(demo);
  await page.goto('/subcontractor/sites');
  await page.getByRole('button', { name: '+ New Site' }).click();
  const form = page.getByRole('dialog', { name: 'Create New Site' });
  await form.getByLabel('Site name').fill('Footbridge');
  await form.getByLabel('Address line 1').fill('2 Coney Street');
  await form.getByLabel('Postcode').fill('YO1 9QL');
  await form.getByRole('button', { name: 'Create Site' }).click();
  await expect(page.getByText('Pin the address first (Preview pin or Set on map).')).toBeVisible();
  await answerDialog(page, true);
  await form.getByRole('button', { name: 'Preview pin' }).click();
  await expect(form.getByText('53.9585')).toBeVisible();
  backend.interfere('POST /api/sites/create', { loseAnswer: true });
  backend.interfere('GET /api/sites/list', { cut: true, times: 3 });
  await form.getByRole('button', { name: 'Create Site' }).click();
  await expectTold(page, 'It may have arrived all the same.');
  await form.getByRole('button', { name: 'Create Site' }).click();
  await expectTold(page, 'Send it again?', false);
  await form.getByRole('button', { name: 'Create Site' }).click();
  await expect(form).toBeHidden();
  expect(sites.all({ site_name: 'Footbridge' })).toHaveLength(1);
  const created = sites.first({ site_name: 'Footbridge' })!;
  expect(created).toMatchObject({ lat: 53.9585, parent_contract_no: null, geofence_radius_m: 250 });

  const list = page.getByRole('region', { name: 'List of sites' });
  await expect(list.getByRole('button', { name: /Footbridge/, pressed: true })).toBeVisible();
  const other = sites.first({ site_name: 'Trafford Wharf Drainage' })!;
  await page.getByLabel('Radius (m)').first().fill('375');
  await list.getByRole('button', { name: /Trafford Wharf/ }).click();
  await expect.poll(() => sites.get(created.id)?.geofence_radius_m).toBe(375);
  expect(sites.get(other.id)?.geofence_radius_m).toBe(other.geofence_radius_m);
});

test('a place that was found for one address puts no other site there', async ({ page, backend }) => {
  await page.goto('/subcontractor/sites');
  const form = page.getByRole('dialog', { name: 'Create New Site' });
  const lat = form.locator('#previewLat');
  const openWith = async (address: string, postcode: string) => {
    await page.getByRole('button', { name: '+ New Site' }).click();
    await form.getByLabel('Site name').fill('Footbridge');
    await form.getByLabel('Address line 1').fill(address);
    await form.getByLabel('Postcode').fill(postcode);
  };
  await openWith('2 Coney Street', 'YO1 9QL');
  await form.getByRole('button', { name: 'Preview pin' }).click();
  await expect(lat).toHaveText(/^53\.95/);
  await form.getByLabel('Address line 1').fill('9 Quay Road');
  await expect(lat).toHaveText('-');
  await form.getByRole('button', { name: 'Create Site' }).click();
  await expectTold(page, 'Pin the address first');

  const search = backend.hold('POST /api/sites/geocode');
  const late = page.waitForResponse('**/api/sites/geocode');
  await form.getByRole('button', { name: 'Preview pin' }).click();
  await search.arrived;
  await form.getByRole('button', { name: 'Cancel' }).click();
  await openWith('5 Boar Lane', 'LS1 6EN');
  search.release();
  await isReadBy(page, late);
  await expect(lat).toHaveText('-');

  await form.getByRole('button', { name: 'Pick on mini-map' }).click();
  const picker = page.getByRole('dialog', { name: 'Set site pin' });
  await picker.getByRole('region').click({ position: { x: 90, y: 150 } });
  await picker.getByRole('button', { name: 'Use this pin' }).click();
  await expect(lat).toHaveText(/^\d/);
  await form.getByRole('button', { name: 'Cancel' }).click();
  await openWith('5 Boar Lane', 'LS1 6EN');
  await form.getByRole('button', { name: 'Pick on mini-map' }).click();
  await picker.getByRole('button', { name: 'Use this pin' }).click();
  await expectTold(page, 'Click the mini map to place a pin first.');
});

test('the older sites page says when its list is not up to date, and keeps what it has', async ({ page, backend }) => {
  const list = page.getByRole('region', { name: 'List of sites' });
  backend.interfere('GET /api/sites/list', { status: 500, body: { error: 'The store is asleep' } });
  await page.goto('/subcontractor/sites');
  await expect(list.getByRole('alert')).toHaveText('The store is asleep');
  await list.getByRole('button', { name: 'Try again' }).click();
  await expect(list.getByRole('button', { pressed: true })).toBeVisible();
  backend.interfere('GET /api/sites/list', { status: 500, body: { error: 'The store is asleep' } });
  await page.getByLabel('Radius (m)').first().fill('525');
  await expect(list.getByRole('alert')).toHaveText('The store is asleep');
  await expect(list.getByRole('button').first()).toBeVisible();
});

test('plant kept on the device shows on the chart of another tab, and its photos leave local storage free', async ({
  page,
  context,
}) => {
  const chart = await context.newPage();
  await chart.goto('/subcontractor/plant-admin-chart');
  await expect(chart.getByText('No plant records found.')).toBeVisible();

  const photoUrl = await chart.evaluate(() => document.createElement('canvas').toDataURL());
  const keys = ['plantManagerDemo', 'plantManagerDemo:another'];
  const earlier = JSON.stringify([{ plantName: 'Roller', photoUrl }]);
  for (const key of keys) await chart.evaluate(([key, text]) => localStorage.setItem(key!, text!), [key, earlier]);

  await page.goto('/subcontractor/plant-manager');
  const buffer = Buffer.from(photoUrl.split(',')[1]!, 'base64');
  await page.getByLabel('Photo').setInputFiles({ name: 'dumper.png', mimeType: 'image/png', buffer });
  await page.getByLabel('Plant Name').fill('<b>Dumper</b>');
  await page.getByLabel('Site Name').fill('Mill Lane');
  await page.getByLabel('Serial Number').fill('D-7');
  await page.getByLabel('Certificate Name').fill('LOLER');
  await page.getByLabel('Certificate expiry date').fill('2027-03-01');
  await page.getByRole('button', { name: 'Add Plant' }).click();
  await expect(page.getByText('None reported')).toBeVisible();
  await expect(chart.getByRole('row', { name: /<b>Dumper<\/b>.*No Defects/ })).toBeVisible();
  await expect
    .poll(() => page.evaluate((keys) => keys.map((key) => localStorage.getItem(key)).join(), keys))
    .not.toContain('data:');
  await chart.reload();
  await expect(chart.getByAltText('Photo of Roller')).toHaveAttribute('src', photoUrl);
  await expect(chart.getByAltText('Photo of <b>Dumper</b>')).toHaveAttribute('src', /^data:image/);
});

test('site details describe the chosen site of the device', async ({ page }) => {
  await page.goto('/subcontractor/site-details');
  await expect(page.getByText('No site selected.')).toBeVisible();
  await page.evaluate(() => {
    localStorage.setItem('sitesData', JSON.stringify([{ name: 'Mill Lane', lat: 53.5, lng: -2.25 }]));
    sessionStorage.setItem('selectedSiteIdx', '0');
  });
  await page.reload();
  await expect(page.getByText('This site is managed for client N/A, job number N/A.')).toBeVisible();
  await expect(page.getByRole('row', { name: 'Coordinates 53.5000, -2.2500' })).toBeVisible();
});
