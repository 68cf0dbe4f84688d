/*
 * Drives the sites hub page in a browser as a signed-in site manager, while the tests read and
 * change the same backend's records directly. The usual path is to seed a site in the store, open
 * the page, act through its rows, forms, map and dialogs, and then compare the stored record with
 * what the page shows. Seeding comes before the page opens, so that the site is in the list the
 * page loads. Failures, lost answers and late answers are arranged on the backend just before the
 * press they should meet. Since edits save themselves after a delay, stored values are often
 * polled rather than read once.
 */
import type { Page } from '@playwright/test';
import { type SavedSite, sitesOf } from '../../local/areas/sites/records.ts';
import { members } from '../../local/areas/sites/visits.ts';
import { folderPacks } from '../../local/areas/drive/records.ts';
import type { Backend } from '../../local/backend.ts';
import { demoCompany } from '../../local/demo.ts';
import { addPerson, companies } from '../../local/people.ts';
import { answerDialog, expect, expectTold, pressAction, pressExactly, test } from '../fixtures.ts';

// Several tests press at fixed pixels, such as the point 5, 300 that has to lie beside an open
// dialog. Another size can shift what lies under those points.
test.use({ viewport: { width: 1280, height: 1000 } });
test.beforeEach(async ({ signInAs }) => {
  await signInAs('site_manager');
});

const sitesIn = ({ store }: Backend) => sitesOf({ store, company: demoCompany });

/** A site of the test's own, with no other pin near it. */
const addSite = (backend: Backend, site: Partial<SavedSite>) =>
  sitesIn(backend).add({
    site_id: 'T-1',
    status: 'live',
    address: '1 High St, Leeds, LS1 6EN',
    lat: 54 + sitesIn(backend).all().length / 20,
    lng: -3.1,
    geofence_radius_m: 300,
    ...site,
  } as SavedSite);

/**
 * The text filter accepts any part of a row and ignores case, so a name must not be contained in
 * another row's text. Otherwise the locator finds two rows, and an action on it fails.
 */
const row = (page: Page, name: string) => page.getByRole('row').filter({ hasText: name });
/** Presses the map, measured from its middle. */
async function pressMap(page: Page, right = 0, down = 0) {
  const map = page.getByRole('region', { name: 'Map of the sites' });
  // A click position counts from the element's top left corner, hence the halves. In a map of 600
  // by 400 pixels, the offsets 60 and 60 press the point 360, 260: right and down are positive,
  // which is east and south on the map. A map that isn't visible has no box, and the destructuring
  // then throws.
  const { width, height } = (await map.boundingBox())!;
  await map.click({ position: { x: width / 2 + right, y: height / 2 + down } });
}

/**
 * Opens the page itself, so the site must already be stored when this is called. On return it is
 * selected and in edit mode, which means that the next press on the map moves it.
 */
async function beginEditing(page: Page, name: string) {
  await page.goto('/subcontractor/sites-hub');
  await row(page, name).getByRole('button', { name: 'Select', exact: true }).click();
  await pressExactly(page, 'Edit Selected');
  // The status text tells that edit mode is ready. The exact match also keeps it apart from
  // "Saved." with a full stop, the message that the profile dialog gives.
  await expect(page.getByText('Saved', { exact: true })).toBeVisible();
}

test('a press on the map moves no site that is chosen right after it', async ({ page, backend }) => {
  // The second call counts the first site too, so its default latitude is 0.05 degrees further
  // north and the two pins lie well apart.
  const [one, other] = [addSite(backend, { site_name: 'Mill Lane' }), addSite(backend, { site_name: 'Tower Quay' })];
  await beginEditing(page, 'Mill Lane');
  await pressMap(page, 60, 60);
  // Follows the press without waiting for a save. Any wait in between would let the press move
  // Mill Lane, which is the normal effect in edit mode.
  await row(page, 'Tower Quay').getByRole('button', { name: 'Select', exact: true }).click();
  await expect(page.locator('#editedSite')).toHaveText('Tower Quay');
  await expect(page.getByText('Saved', { exact: true })).toBeVisible();
  // Both sites are compared: the press must neither reach the one that was being edited nor be
  // applied to the one chosen afterwards.
  for (const { id, lat } of [one, other]) expect(sitesIn(backend).get(id)!.lat).toBe(lat);
});

test('a new site gets its pin from the address, its folders and a row', async ({ page, backend, demo }) => {
  // Both kinds of quotation mark are in the name, which then has to come through the form, the
  // question, the store and the row unchanged.
  const name = `O'Neill's "Yard"`;
  await page.goto('/subcontractor/sites-hub');
  await page.getByLabel('Site Name').fill(name);
  await pressExactly(page, 'Create Site + ISO Folders');
  await expect(page.getByRole('alert')).toHaveText('Address line 1 is required.');
  await expect(page.getByLabel('Address line 1')).toBeFocused();

  await page.getByLabel('Site Manager (optional)').selectOption('Simone Clarke (site_manager)');
  await page.getByLabel('Address line 1').fill('5 Boar Lane');
  await page.getByLabel('Postcode').fill('LS1 6EN');
  // The filled field is the sign that the position for the postcode has arrived. The form shows it
  // as text with six decimals, while the record further down holds the number 53.796.
  await expect(page.getByLabel('Latitude')).toHaveValue('53.796000');
  const draft = page.getByAltText('New site pin');
  await expect(draft).toBeAttached();
  await pressExactly(page, 'Create Site + ISO Folders');
  await expect(page.getByRole('dialog')).toContainText(`(${name})`);
  await answerDialog(page, true);

  // The rest array proves that there is one record and no duplicate. If there were none, the match
  // on the created record would fail before its id is used below.
  const [created, ...more] = sitesIn(backend).all({ site_name: name });
  expect(more).toEqual([]);
  // The address is joined from the lines that were filled, so the empty ones leave no stray
  // commas. The radius was not typed: 250 is what a new site gets here, unlike the 300 of the
  // seeded ones.
  expect(created).toMatchObject({ address: '5 Boar Lane, LS1 6EN', lat: 53.796, geofence_radius_m: 250 });
  const packs = folderPacks(demo);
  expect(packs.first({ site_id: created!.site_id })).toBeDefined();

  await expect(row(page, name)).toBeInViewport();
  // Once the site exists, the draft pin belongs to nothing. Changing the radius must take it off
  // the map, or it would look as if the edit had moved the new site.
  await page.locator('#geofence_radius_m').fill('300');
  await expect(draft, 'it would seem to move the site').not.toBeAttached();
  await pressExactly(page, 'Create Site + ISO Folders');
  await expect(page.getByRole('dialog')).toContainText('This site has just been created.');
  // For a moment a question takes no key: it may have been pressed for what stood there before.
  await expect(async () => {
    // Both steps are repeated together, so an Enter that came too early is pressed again in the
    // next round. The short timeout keeps a fruitless round from using up the whole waiting time.
    await page.keyboard.press('Enter');
    await expect(page.getByRole('dialog')).toBeHidden({ timeout: 100 });
  }).toPass();
  await pressAction(row(page, name), 'Site Profile');
  await expect(page).toHaveURL(`/subcontractor/site-profile?site_pk=${created!.id}`);
  await expect(page.getByText('Site manager: Simone Clarke')).toBeVisible();
  // Enter on the question about the site just created must not make a second one, so the count is
  // still one at the end.
  expect(sitesIn(backend).all({ site_name: name })).toHaveLength(1);
});

test('a site whose answer was lost is found in the list, and not made again', async ({ page, backend }) => {
  await page.goto('/subcontractor/sites-hub');
  await page.getByLabel('Site Name').fill('Lost answer');
  await page.getByLabel('Address line 1').fill('5 Boar Lane');
  await page.getByLabel('Postcode').fill('LS1 6EN');
  await expect(page.getByLabel('Latitude')).toHaveValue('53.796000');
  // The request still reaches the store and creates the site, but the page gets no answer. That is
  // why the message can say only that it may have arrived.
  backend.interfere('POST /api/sites/create', { loseAnswer: true });
  // With the list cut off as well, the page cannot look up at once whether the site was made, and
  // has to tell the user that the outcome is open.
  backend.interfere('GET /api/sites/list', { cut: true, times: 2 });
  await pressExactly(page, 'Create Site + ISO Folders');
  await expect(page.getByRole('dialog')).toContainText('Create failed: No answer came. It may have arrived');
  await answerDialog(page, true);
  await pressExactly(page, 'Create Site + ISO Folders');
  await expect(page.getByRole('dialog')).toContainText('(Lost answer)');
  // The second press led to the usual message with the site's name, yet there is one record: the
  // page found the site from the first attempt instead of creating another.
  expect(sitesIn(backend).all({ site_name: 'Lost answer' })).toHaveLength(1);
});

test('a position that was found for one address puts no other site there', async ({ page, backend }) => {
  await page.goto('/subcontractor/sites-hub');
  const enter = async (name: string, address: string, postcode: string) => {
    await page.getByLabel('Site Name').fill(name);
    await page.getByLabel('Address line 1').fill(address);
    await page.getByLabel('Postcode').fill(postcode);
  };
  await enter('In Leeds', '5 Boar Lane', 'LS1 6EN');
  await expect(page.getByLabel('Latitude')).toHaveValue('53.796000');
  // A correction that leads to the same place needs no new pin.
  await page.getByLabel('Address line 3').fill('Leeds');
  await pressExactly(page, 'Create Site + ISO Folders');
  await expectTold(page, '(In Leeds)');

  await enter('In Truro', '9 Quay Road', 'ZZ99 9ZZ');
  await page.getByLabel('Address line 3').fill('Truro');
  // Pressed without waiting for a lookup, because this is the moment at which the position found
  // for Leeds could still be taken for the new address.
  await pressExactly(page, 'Create Site + ISO Folders');
  await expect(page.getByRole('alert')).toContainText('Please drop a pin');
  await expect(page.getByLabel('Latitude')).toHaveValue('');
  // The refusal has to come before anything is stored, so the alert alone would not be enough.
  expect(sitesIn(backend).all({ site_name: 'In Truro' })).toEqual([]);

  await pressExactly(page, 'Mark on Map');
  await expectTold(page, 'Click the map to drop a pin.');
  await pressMap(page, 60, 60);
  // Waits until the details for the pressed place have come in. They could otherwise arrive after
  // the site was created, and the check below, that the typed address was kept, would prove
  // nothing.
  await expect(page.getByLabel('Nearest hospital')).not.toHaveValue('');
  await pressExactly(page, 'Create Site + ISO Folders');
  await expectTold(page, '(In Truro)');
  const typed = '9 Quay Road, Truro, ZZ99 9ZZ';
  expect(sitesIn(backend).first({ site_name: 'In Truro' })!.address, 'the nearest address is another').toBe(typed);
});

test('in edit mode a press moves the edited site, also beside another pin, and a new site takes its place', async ({
  page,
  backend,
}) => {
  const edited = addSite(backend, { site_name: 'Edited here', lat: 54.6, lng: -3.2 });
  // Same latitude and 0.005 degrees further east. On a map with 256 pixel tiles at zoom 13 that is
  // 2097152 / 360 × 0.005, about 29 pixels, so a press 34 pixels right of the middle lands close
  // to this pin and must still move the edited site.
  const neighbour = addSite(backend, { site_name: 'Neighbour', lat: 54.6, lng: -3.195 });
  await beginEditing(page, 'Edited here');
  // The neighbour's pin is 29 px beside the middle.
  await pressMap(page, 34);
  await expect.poll(() => sitesIn(backend).get(edited.id)?.lng).not.toBe(edited.lng);
  expect(sitesIn(backend).get(neighbour.id)).toMatchObject({ lat: neighbour.lat, lng: neighbour.lng });
  await expect(page.locator('#editedSite')).toHaveText('Edited here');

  await page.getByLabel('Site Name').fill('Made meanwhile');
  await page.getByLabel('Address line 1').fill('5 Boar Lane');
  await page.getByLabel('Postcode').fill('LS1 6EN');
  await expect(page.getByLabel('Latitude')).toHaveValue('53.796000');
  await pressExactly(page, 'Create Site + ISO Folders');
  await expectTold(page, '(Made meanwhile)');
  // The new site has taken over edit mode, so the radius typed next must go to it and not to the
  // site that was edited before.
  await expect(page.locator('#editedSite')).toHaveText('Made meanwhile');
  await page.getByLabel('Selected ring fence radius (m)').fill('475');
  // A function, since the poll has to look the record up again in each round.
  const made = () => sitesIn(backend).first({ site_name: 'Made meanwhile' });
  await expect.poll(() => made()?.geofence_radius_m).toBe(475);
  expect(made()).toMatchObject({ lat: 53.796 });
});

test('an edit stays with its site when another one is selected before it was saved', async ({ page, backend }) => {
  const first = addSite(backend, { site_name: 'Edited first', geofence_radius_m: 300 });
  const second = addSite(backend, { site_name: 'Selected next', lat: 53.7, lng: -1.6, geofence_radius_m: 700 });
  await page.goto('/subcontractor/sites-hub');
  await row(page, 'Edited first').getByRole('button', { name: 'Select', exact: true }).click();
  await pressExactly(page, 'Edit Selected');
  const radius = page.getByLabel('Selected ring fence radius (m)');
  // The name can head more than one element, and a locator that finds several would fail the
  // check, so the last one is taken.
  await expect(page.getByRole('heading', { name: 'Edited first', level: 3 }).last()).toBeVisible();
  await expect(page.getByText('Saved', { exact: true })).toBeVisible();

  await radius.fill('475');
  // Comes straight after the typing, while the radius of 475 is still unsaved. The pending edit
  // has to keep the site it was made for: sent to whichever site is selected, it would overwrite
  // the 700 of the second one.
  await row(page, 'Selected next').getByRole('button', { name: 'Select', exact: true }).click();
  await expect(radius).toHaveValue('700');
  await expect.poll(() => sitesIn(backend).get(first.id)?.geofence_radius_m).toBe(475);
  expect(sitesIn(backend).get(first.id)).toMatchObject({ lat: first.lat, lng: first.lng });
  await expect(page.getByText('Saved', { exact: true })).toBeVisible();

  await pressExactly(page, 'Mark on Map');
  await answerDialog(page, true);
  // After Mark on Map a press sets the pin of a new site. The form's latitude fills, and the
  // selected site must keep its position although it was in edit mode.
  await pressMap(page, 50, 50);
  await expect(page.getByLabel('Latitude')).not.toHaveValue('');
  expect(sitesIn(backend).get(second.id)).toMatchObject({ lat: 53.7, lng: -1.6, geofence_radius_m: 700 });
});

test('two presses draw a ring fence, and leaving at once loses nothing', async ({ page, backend }) => {
  const site = addSite(backend, { site_name: 'Ring drawn here' });
  await page.goto('/subcontractor/sites-hub');
  await pressExactly(page, 'Draw Ring Fence');
  await expect(page.getByRole('dialog')).toContainText('Turn on Edit Selected first.');
  await answerDialog(page, true);

  await row(page, 'Ring drawn here').getByRole('button', { name: 'Select', exact: true }).click();
  await pressExactly(page, 'Edit Selected');
  await expect(page.getByText('Saved', { exact: true })).toBeVisible();
  await pressExactly(page, 'Draw Ring Fence');
  await pressMap(page);
  await expect(page.getByText('Ring fence: click once more to set radius (distance from center).')).toBeVisible();
  // The first press set the centre and this one, 60 pixels to the right, sets the radius by its
  // distance from there.
  await pressMap(page, 60);
  await expect(page.getByText(/^Ring fence set: \d+m \(auto-saving…\)$/)).toBeVisible();
  const radius = Number(await page.getByLabel('Selected ring fence radius (m)').inputValue());
  // Drawn radii fall on steps of 25 metres: 675 would pass and 674 would not. Being above 300, the
  // seeded value, shows that the drawing replaced it.
  expect(radius % 25).toBe(0);
  expect(radius).toBeGreaterThan(300);
  // Leaves the hub while the save is still announced as pending. The edit must reach the store all
  // the same, hence the poll after the page has changed.
  await page.getByRole('link', { name: 'Users', exact: true }).click();
  await expect.poll(() => sitesIn(backend).get(site.id)?.geofence_radius_m).toBe(radius);
});

test('a moved pin leaves the ring as another window has set it', async ({ page, backend }) => {
  const site = addSite(backend, { site_name: 'In two windows' });
  await beginEditing(page, 'In two windows');
  const ring = { geofence_radius_m: 900, geofence_enabled: false };
  // Written straight to the store, as another window would do it. The open page still holds the
  // radius of 300 from when it loaded.
  sitesIn(backend).change(site.id, ring);
  // The wait has to begin before the press, or a quick request could be gone before anybody
  // listens. It is awaited further down.
  const sent = page.waitForRequest((request) => request.method() === 'PATCH');
  await pressMap(page, 40, 40);
  // The strict comparison fixes the whole body: the new position together with the ring as it is
  // stored now. Sending the page's older 300 would undo the other window's change.
  expect((await sent).postDataJSON()).toEqual({ ...ring, latitude: expect.any(Number), longitude: expect.any(Number) });
  await expect(page.getByLabel('Selected ring fence radius (m)')).toHaveValue('900');
});

test('a failed save says so and goes out with the next edit', async ({ page, backend }) => {
  const site = addSite(backend, { site_name: 'Refused at first' });
  await beginEditing(page, 'Refused at first');
  backend.interfere(`PATCH /api/sites/${site.id}`, { status: 500, body: { error: 'Disk full' } });
  await pressMap(page, 40, 40);
  await expect(page.getByText('Save failed: Disk full')).toBeVisible();
  // Changes the ring alone. The moved pin from the refused save must go along with it, which the
  // latitude at the end confirms.
  await page.getByLabel('Selected ring fence enabled').selectOption('No');
  await expect(page.getByText('Saved', { exact: true })).toBeVisible();
  const saved = sitesIn(backend).get(site.id)!;
  expect(saved.geofence_enabled).toBe(false);
  expect(saved.lat).not.toBe(site.lat);
});

test('the list follows its filters, also when its answer comes late', async ({ page, backend }) => {
  // The stored status differs in case from what the filter offers, and the site must be found
  // nevertheless.
  addSite(backend, { site_name: 'On hold in capitals', status: 'HOLD' });
  // Zero for both coordinates counts as having no pin, which is what the dialog at the end reports
  // when this site is selected.
  addSite(backend, { site_name: 'Nowhere yet', lat: 0, lng: 0 });
  // Held before the page opens, so that the filter is chosen while the list is still on its way.
  // The late answer must be shown filtered.
  const list = backend.hold('GET /api/sites/list');
  await page.goto('/subcontractor/sites-hub');
  await page.getByLabel('Filter status').selectOption('On Hold');
  list.release();
  await expect(row(page, 'On hold in capitals')).toBeVisible();
  await expect(row(page, 'Nowhere yet')).toBeHidden();
  await page.getByLabel('Filter type').selectOption('Mobile works');
  await expect(page.getByText('No sites match your filter.')).toBeVisible();
  await pressExactly(page, 'Clear filter');
  await row(page, 'Nowhere yet').getByRole('button', { name: 'Select', exact: true }).click();
  await expect(page.getByRole('dialog')).toContainText('Selected site has no pin.');
});

test('thousands of sites are filtered at once and listed as far as somebody scrolls', async ({
  page,
  backend: { store },
  signInAs,
}) => {
  // A company of its own keeps the demo company's sites out of the counts, which can then be
  // exact.
  const company_id = 'LARGE';
  const person = {
    company_id,
    email: 'manager@large.example',
    role: 'site_manager',
    contact_name: 'Lara Large',
  } as const;
  companies(store).add({ company_id, company_name: 'Large Works' });
  await signInAs(addPerson(store, person, 'demonstration'));
  store.together(() => {
    const sites = sitesOf({ store, company: company_id });
    for (let number = 1; number <= 5000; number++) {
      // Spreads the pins from latitude 51 to 54.45 and from about -4 to -0.43 in longitude, so
      // that all of them have a place on the map.
      const place = { lat: 51 + (number % 70) / 20, lng: -4 + number / 1400 };
      // Even numbers are on hold, which makes 2500 of 5000. The full stop ends the number, because
      // a search for "Plot 2" would also find Plot 20 and Plot 200.
      sites.add({ site_name: `Plot ${number}.`, status: number % 2 ? 'live' : 'hold', ...place } as SavedSite);
    }
  });
  await page.goto('/subcontractor/sites-hub');
  await expect(page.getByText('5000', { exact: true })).toBeVisible();
  await page.getByLabel('Filter status').selectOption('On Hold');
  await expect(page.getByText('2500 of 5000')).toBeVisible();
  await expect(row(page, 'Plot 2.')).toBeVisible();
  // A count of zero means that the row is not in the document at all, not merely out of sight. It
  // is added once the list is scrolled to its end.
  await expect(row(page, 'Plot 180.')).toHaveCount(0);
  await page.getByRole('region', { name: 'List of sites' }).evaluate((list) => list.scrollTo(0, list.scrollHeight));
  await expect(row(page, 'Plot 180.')).toBeAttached();
});

test('a hub that opened without a signal asks again when Refresh is pressed', async ({ page, context, backend }) => {
  addSite(backend, { site_name: 'Back in reach' });
  const user = '**/api/users/me';
  await page.route(user, async (route) => {
    // The connection is cut during this request and not before, because the page itself still has
    // to load.
    await context.setOffline(true);
    await route.abort();
  });
  await page.goto('/subcontractor/sites-hub');
  await expect(page.getByRole('region', { name: 'List of sites' })).toContainText('No connection.');
  // The handler has to go before the refresh, or the next request for the user would take the
  // browser offline again.
  await page.unroute(user);
  await context.setOffline(false);
  await pressExactly(page, 'Refresh');
  await expect(row(page, 'Back in reach')).toBeVisible();
});

test('an archived site leaves the list, and a refusal leaves it there', async ({ page, backend }) => {
  const site = addSite(backend, { site_name: 'To be archived' });
  await page.goto('/subcontractor/sites-hub');
  // Used three times: declined, accepted but refused by the server, and accepted with success. The
  // record must be untouched after the first two.
  const archive = () => pressAction(row(page, 'To be archived'), 'Archive');
  await archive();
  await answerDialog(page, false);
  backend.interfere('DELETE /api/sites/delete', { status: 403, body: { error: 'Not yours' } });
  await archive();
  await answerDialog(page, true);
  await expect(page.getByRole('dialog')).toContainText('Archive failed: Not yours');
  await answerDialog(page, true);
  expect(sitesIn(backend).get(site.id)?.archived).toBeUndefined();
  await archive();
  await answerDialog(page, true);
  await expect(row(page, 'To be archived')).toBeHidden();
});

test('without storage the page says offline, and tiles that fail give way to others', async ({ page, backend }) => {
  backend.interfere('GET /api/storage/ping', { status: 503 });
  await page.route('/tiles/carto/**', (route) => route.fulfill({ status: 404 }));
  await page.goto('/subcontractor/sites-hub');
  await expect(page.getByText('Offline: changes will sync when online')).toBeVisible();
  // Leaflet gives this class to a tile whose image has loaded, so a mere attempt at the other
  // source would not satisfy the check.
  await expect(page.locator('img.leaflet-tile-loaded[src*="/tiles/osm/"]').first()).toBeVisible();
});

const openDialog = async (page: Page, sitePk: number) => {
  // The result is discarded with void, so evaluate does not wait for whatever the call returns.
  // The function must already exist in the page, so call this after the hub has opened.
  await page.evaluate((id) => void window.openSiteProfileModal!(id), sitePk);
  return page.getByRole('dialog', { name: 'Site Profile' });
};

test('the profile dialog saves record and contacts, or says that it did not', async ({ page, backend }) => {
  const site = addSite(backend, { site_name: 'In the dialog', status: 'Snagging' });
  await page.goto('/subcontractor/sites-hub');
  await expect(row(page, 'In the dialog')).toBeVisible();
  // The contacts cannot be read, yet the dialog must open with the rest. The postcode it shows is
  // the last part of the single address string in the record.
  backend.interfere(`GET /api/sites/${site.id}/meta`, { status: 404, times: 3 });
  const dialog = await openDialog(page, site.id);
  await expect(dialog.getByLabel('Postcode')).toHaveValue('LS1 6EN');

  backend.interfere(`PATCH /api/sites/${site.id}/meta`, { status: 500, body: { error: 'Disk full' } });
  await dialog.getByLabel('Site manager name').fill('Ann Lee');
  await dialog.getByLabel('Address line 1').fill('2 High St');
  await dialog.getByRole('button', { name: 'Save Profile' }).click();
  await expect(page.getByText('Save failed: Disk full')).toBeVisible();
  await answerDialog(page, true);
  backend.interfere(`GET /api/sites/${site.id}`, { status: 500 });
  // Changed behind the open dialog, whose name field still has the old value. The save that
  // follows must send what was edited and leave this name and the unusual status alone, even
  // though reading the site again fails.
  sitesIn(backend).change(site.id, { site_name: 'Renamed elsewhere' });
  await dialog.getByRole('button', { name: 'Save Profile' }).click();
  await expect(page.getByText('Saved.', { exact: true })).toBeVisible();
  await answerDialog(page, true);
  const saved = sitesIn(backend).get(site.id)!;
  const untouched = { site_name: 'Renamed elsewhere', status: 'Snagging' };
  expect(saved).toMatchObject({ address: '2 High St, Leeds, LS1 6EN', ...untouched });
  expect(saved.meta.site_manager_name).toBe('Ann Lee');

  // Typed with spaces and capitals; the list shows it trimmed and in lower case.
  await dialog.getByLabel('User email').fill(' Ben.Ashworth@Demo.example ');
  await dialog.getByRole('button', { name: 'Add operative' }).click();
  await expect(dialog.getByText('ben.ashworth@demo.example')).toBeVisible();
  const ofSite = members({ store: backend.store, company: demoCompany });
  // Takes the member away directly, so the removal through the dialog fails. The entry must still
  // disappear, as the person is no longer a member.
  ofSite.remove(ofSite.first({ site_pk: site.id })!.id);
  await dialog.getByRole('button', { name: 'Remove ben.ashworth@demo.example' }).click();
  await answerDialog(page, true);
  await expect(page.getByText('Remove failed')).toBeVisible();
  await answerDialog(page, true);
  await expect(dialog.getByText('ben.ashworth@demo.example'), 'a colleague was quicker').toBeHidden();
});

test('the profile dialog saves no old contact while the newer ones cannot be read', async ({ page, backend }) => {
  const meta = {
    contract_no: 'C-1',
    principal_contractor: 'Aire Build',
    site_manager_name: '',
    site_manager_phone: '',
    site_manager_email: '',
    project_value: '',
  };
  const site = addSite(backend, { site_name: 'Contacts change', meta });
  await page.goto('/subcontractor/sites-hub');
  const dialog = await openDialog(page, site.id);
  await expect(dialog.getByLabel('Principal contractor')).toHaveValue('Aire Build');
  const newer = { ...meta, principal_contractor: 'Wharfe Build' };
  sitesIn(backend).change(site.id, { meta: newer });
  // The save cannot fetch the newer contacts. It must then send just the field that was edited,
  // since sending the whole form would bring back "Aire Build".
  backend.interfere(`GET /api/sites/${site.id}/meta`, { status: 500 });
  await dialog.getByLabel('Site manager name').fill('Ann Lee');
  await dialog.getByRole('button', { name: 'Save Profile' }).click();
  await expect(page.getByText('Saved.', { exact: true })).toBeVisible();
  expect(sitesIn(backend).get(site.id)?.meta).toEqual({ ...newer, site_manager_name: 'Ann Lee' });
});

test('a site that moves to another postcode is saved with the pin that belongs there', async ({ page, backend }) => {
  const site = addSite(backend, { site_name: 'Moves to Stockport' });
  await page.goto('/subcontractor/sites-hub');
  const dialog = await openDialog(page, site.id);
  await dialog.getByLabel('Postcode').fill('SK1 3UA');
  await dialog.getByRole('button', { name: 'Save Profile' }).click();
  await expect(page.getByText('Saved.', { exact: true })).toBeVisible();
  await answerDialog(page, true);
  // The pin was not touched by hand: the new postcode alone brought this position, and it was
  // stored with the same save.
  expect(sitesIn(backend).get(site.id)).toMatchObject({ lat: 53.406, lng: -2.1605 });
  await page.keyboard.press('Escape');
  await expect(dialog, 'nothing is left to discard').toBeHidden();
});

test('a pin that was saved at once leaves nothing to discard', async ({ page, backend }) => {
  const site = addSite(backend, { site_name: 'Pin put right', lat: 53.1, lng: -2.9 });
  await page.goto('/subcontractor/sites-hub');
  const dialog = await openDialog(page, site.id);
  await dialog.getByRole('button', { name: 'Fix Pin' }).click();
  await expect(page.getByText('Pin updated from address.')).toBeVisible();
  await answerDialog(page, true);
  // Read before any press on Save Profile, which shows that fixing the pin stores it by itself.
  expect(sitesIn(backend).get(site.id)?.lat).not.toBe(53.1);

  await dialog.getByRole('button', { name: 'Edit Pin' }).click();
  const picker = page.getByRole('dialog', { name: 'Pick Location' });
  await picker.getByRole('region').click({ position: { x: 90, y: 150 } });
  await picker.getByRole('button', { name: 'Use This Pin' }).click();
  await expect(picker).toBeHidden();
  // Escape has to close the dialog without a question, because both pin changes are already stored
  // and do not count as unsaved edits.
  await page.keyboard.press('Escape');
  await expect(dialog).toBeHidden();
});

test('a dialog closes by a press beside it, not by one that began in a field or on its edge', async ({
  page,
  backend,
}) => {
  const site = addSite(backend, { site_name: 'Pressed beside' });
  await page.goto('/subcontractor/sites-hub');
  const dialog = await openDialog(page, site.id);
  const name = dialog.getByLabel('Site Name');
  await expect(name).toHaveValue('Pressed beside');
  await name.hover();
  // The press begins in the field and ends beside the dialog, as when somebody selects text and
  // slips out. The browser then reports a click on an ancestor of both places, so the click's
  // target alone cannot tell whether the dialog should close.
  await page.mouse.down();
  await page.mouse.move(5, 300);
  await page.mouse.up();
  // Four pixels from the left edge is still the dialog itself, not the area beside it.
  await dialog.click({ position: { x: 4, y: 200 } });
  await expect(dialog).toBeVisible();
  await page.mouse.click(5, 300);
  await expect(dialog).toBeHidden();
});

test('a picked place belongs to the site in the dialog, and no other site gets its values', async ({
  page,
  backend,
}) => {
  const site = addSite(backend, { site_name: 'Pinned in the dialog' });
  const other = addSite(backend, { site_name: 'Answers late' });
  await page.goto('/subcontractor/sites-hub');
  await expect(row(page, 'Answers late')).toBeVisible();
  const dialog = await openDialog(page, site.id);
  await dialog.getByRole('button', { name: 'Edit Pin' }).click();
  const picker = page.getByRole('dialog', { name: 'Pick Location' });
  await picker.getByRole('region').click({ position: { x: 90, y: 150 } });
  await picker.getByRole('button', { name: 'Use This Pin' }).click();
  await expect(picker).toBeHidden();
  expect(sitesIn(backend).get(site.id)?.lat).not.toBe(site.lat);

  // The save ends, and frees its button, while the other site is still loading.
  const save = backend.hold(`PATCH /api/sites/${site.id}`);
  // Holding both requests fixes the order: the first site's save is under way when the dialog
  // opens for the second, and it ends while the second is still loading.
  const load = backend.hold(`GET /api/sites/${other.id}`);
  await dialog.getByLabel('Site Name').fill('Renamed in the dialog');
  await dialog.getByRole('button', { name: 'Save Profile' }).click();
  await dialog.getByRole('button', { name: 'Close' }).click();
  await openDialog(page, other.id);
  save.release();
  await expect(page.getByText('Saved.', { exact: true })).toBeVisible();
  await answerDialog(page, true);
  // Pressed before the second site's values have arrived. Anything left from the first site, its
  // new name or its picked position, would be written to the wrong record here.
  await dialog.getByRole('button', { name: 'Save Profile' }).click();
  load.release();
  await expect(dialog.getByLabel('Site Name')).toHaveValue('Answers late');
  expect(sitesIn(backend).get(other.id)).toMatchObject({ site_name: 'Answers late', lat: other.lat });
});
