import type { Page } from '@playwright/test';
import type { SavedSite } from '../local/areas/sites.ts';
import { answerDialog, expect, test } from './fixtures.ts';

test.use({ viewport: { width: 1280, height: 1000 } });

const company = 'NORTHGATE';
const place = { lat: 53.5, lng: -2.2, geofence_radius_m: 300, status: 'live', address: '1 High St, Leeds, LS1 6EN' };

const row = (page: Page, name: string) => page.locator('article').filter({ hasText: name });
const map = (page: Page) => page.getByRole('region', { name: 'Map of the sites' });
const pressMap = (page: Page, x: number, y: number) => map(page).click({ position: { x, y } });

test.beforeEach(async ({ signInAs }) => void (await signInAs('site_manager')));

/** Sites of one test, in an order that puts them on the first page of the list. */
function seeder(store: { records: (kind: 'sites', company: string) => unknown }) {
  const sites = store.records('sites', company) as {
    add(site: object): SavedSite & { id: number };
    get(id: number): (SavedSite & { id: number }) | undefined;
    all(match?: Partial<SavedSite>): (SavedSite & { id: number })[];
  };
  return sites;
}

test('a new site gets its pin from the address, its folders and a row', async ({ page, backend }) => {
  await page.goto('/subcontractor/sites-hub');
  await page.getByLabel('Site Name').fill('O\'Neill\'s "Yard"');
  await page.getByRole('button', { name: 'Create Site + ISO Folders' }).click();
  await expect(page.getByRole('dialog')).toContainText('Address line 1 is required.');
  await answerDialog(page, true);

  await page.getByLabel('Address line 1').fill('5 Boar Lane');
  await page.getByLabel('Postcode').fill('LS1 6EN');
  await expect(page.getByLabel('Latitude')).toHaveValue('53.796000');
  await page.getByRole('button', { name: 'Create Site + ISO Folders' }).click();
  await expect(page.getByRole('dialog')).toContainText(/^\s*Created: \S+ \(O'Neill's "Yard"\)/);
  await answerDialog(page, true);

  const created = seeder(backend.store).all({ site_name: 'O\'Neill\'s "Yard"' });
  expect(created).toHaveLength(1);
  expect(created[0]).toMatchObject({ address: '5 Boar Lane, LS1 6EN', lat: 53.796, geofence_radius_m: 250 });
  expect(backend.store.records('folder_packs', company).first({ site_id: created[0]!.site_id } as object)).toBeTruthy();

  await row(page, "O'Neill's").getByRole('button', { name: 'Site Profile' }).click();
  await expect(page).toHaveURL(`/subcontractor/site-profile?site_pk=${created[0]!.id}`);
});
