import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import { driveFiles, fileDocument } from '../../local/areas/drive/records.ts';
import { sitesOf } from '../../local/areas/sites/records.ts';
import { addTraining } from '../../local/areas/training/records.ts';
import { answerDialog, expect, isReadBy, test } from '../fixtures.ts';

const site = 'ZZ-1';
const drive = `/subcontractor/kestrelbox?site_id=${site}`;
const row = (page: Page, name: string) => page.getByRole('row').filter({ has: page.getByText(name, { exact: true }) });
const message = (page: Page) => page.locator('.bv-toast');
const picked = (name: string, mimeType = 'text/plain') => ({ name, mimeType, buffer: Buffer.from(`Inside ${name}`) });

async function choose(page: Page, opener: string, entry: string) {
  await page.getByRole('button', { name: opener }).click();
  await page.getByRole('button', { name: entry, exact: true }).click();
}

async function openUploads(page: Page) {
  await page.goto(drive);
  await expect(page.getByText('No files yet.')).toBeVisible();
  await page.getByRole('button', { name: 'Upload', expanded: false }).click();
  await expect(page.getByRole('heading', { name: 'Upload Center' })).toBeVisible();
}

test.beforeEach(async ({ demo, signInAs }) => {
  sitesOf(demo).add({ ...sitesOf(demo).all()[0]!, site_id: site, site_name: 'Mill Lane' });
  await signInAs('site_manager');
});

test('the site profile opens the drive in its own site and folder', async ({ page, context }) => {
  await page.goto('/subcontractor/site-profile?site_pk=2');
  await expect(page.getByRole('heading', { name: 'Trafford Wharf Drainage' })).toBeVisible();
  const opening = context.waitForEvent('page');
  await page.getByRole('button', { name: 'Open Kestrelbox' }).first().click();
  const opened = await opening;
  await expect(opened.getByText('Scope: Site (NO-1002 — Trafford Wharf Drainage)')).toBeVisible();
  await row(opened, 'RAMS').getByRole('button', { name: 'Open' }).click();
  await expect(row(opened, 'RAMS Deep drainage.pdf')).toContainText('Local');
  await expect(opened.getByLabel('Current Folder')).toHaveValue('2.0 HEALTH & SAFETY (ISO 45001)/RAMS');
  await opened.getByRole('button', { name: 'Up', exact: true }).click();
  await expect(row(opened, 'Toolbox Talks')).toBeVisible();
});

test('a file with an awkward name goes up, comes back byte for byte, and is recycled', async ({ page }) => {
  const [folder, name] = ['50% done #2 🚧 a..b', '<img src=x onerror=alert(1)> 100%25 #1 🦺..bin'];
  const buffer = Buffer.from(Array.from({ length: 70_000 }, (_, position) => position % 256));
  await openUploads(page);
  await page.getByLabel('Current Folder').fill(`../${folder}/./`);
  await page.locator('#files').setInputFiles({ name, mimeType: 'application/octet-stream', buffer });
  await page.locator('#upload').click();
  await expect(message(page)).toHaveText('OK Uploaded 1/1');
  await expect(row(page, name)).toContainText(`NORTHGATE/ZZ-1-Mill Lane/${folder}/${name}`);

  const saving = page.waitForEvent('download');
  await row(page, name).getByRole('button', { name: 'Download' }).click();
  expect(readFileSync(await (await saving).path()).equals(buffer)).toBe(true);

  await choose(page, `More for ${name}`, 'Delete');
  await answerDialog(page, true);
  await expect(message(page)).toHaveText(`OK Moved to recycle: ${name}`);
  await expect(page.getByText('No files yet.')).toBeVisible();
});

test('a refused file stays selected, with its reason, and a denial stops the batch', async ({
  page,
  backend,
  demo,
}) => {
  await openUploads(page);
  await page.locator('#files').setInputFiles(['a.txt', 'b.txt', 'c.txt'].map((name) => picked(name)));
  await page.getByLabel('Doc Type').fill('rams');
  await page.getByLabel('Title').fill('Only for one file');
  const upload = page.locator('#upload');

  backend.interfere('POST /api/storage/upload', { status: 403 });
  await upload.click();
  await expect(message(page)).toHaveText('Access denied. You don’t have access to this folder/site.');
  expect(driveFiles(demo).all({ site })).toEqual([]);

  backend.interfere('POST /api/storage/upload', { status: 200, body: { ok: false, error: 'Disk full' } });
  await upload.click();
  await expect(message(page)).toHaveText('X Uploaded 2/3');
  await expect(page.getByText('a.txt: Disk full')).toBeVisible();
  await expect(page.getByText('Selected: 1 file')).toBeVisible();
  const folder = '2.0 HEALTH & SAFETY (ISO 45001)/RAMS';
  expect(driveFiles(demo).all({ site })).toMatchObject([
    { name: 'b.txt', folder },
    { name: 'c.txt', folder },
  ]);
  await expect(page.getByLabel('Title')).toBeEmpty();
  await page.getByRole('button', { name: 'Remove a.txt' }).click();
  await expect(page.getByText('kept here for another try')).toBeHidden();
});

test('photos of one name are told apart, and none leaves the queue before it is stored', async ({
  page,
  backend,
  demo,
}) => {
  await openUploads(page);
  const shot = picked('image.jpg', 'image/jpeg');
  await page.locator('#photos').setInputFiles([shot, shot, shot, picked('plan.pdf', 'application/pdf')]);
  await page.getByRole('button', { name: 'Remove image.jpg' }).first().click();

  const first = backend.hold('POST /api/storage/upload', { status: 401, body: { error: 'Unauthorized' } });
  await page.getByRole('button', { name: 'Upload 2 Photos' }).click();
  await first.arrived;
  await page.locator('#photos').setInputFiles(shot);
  first.release();
  await expect(message(page)).toHaveText('X Uploaded 1/2 photos');
  await expect(page.getByRole('dialog')).toContainText('Sign in again in another tab');
  await answerDialog(page, false);

  await page.getByRole('button', { name: 'Upload 2 Photos' }).click();
  await expect(message(page)).toHaveText('OK Uploaded 2/2 photos');
  const stored = driveFiles(demo).all({ site, folder: 'Photos' });
  expect(stored.map(({ name }) => name)).toEqual(['image.jpg', 'image (2).jpg', 'image (3).jpg']);
});

for (const address of [drive, '/templates/kestrelbox']) {
  test(`a refused listing is no empty folder at ${address}`, async ({ page, backend }) => {
    backend.interfere('GET /api/storage/list', { status: 200, body: { ok: false, detail: 'The disk is away' } });
    await page.goto(address);
    await expect(page.getByRole('alert')).toHaveText('The disk is away');
    backend.interfere('GET /api/storage/list', { status: 403, body: { error: 'Access denied.' } });
    await page.getByRole('button', { name: 'Try again' }).click();
    await expect(page.getByRole('alert')).toContainText('Access denied.');
  });
}

test('a slow listing never fills a later folder, and old rows open in their own site', async ({
  page,
  backend,
  demo,
}) => {
  fileDocument(demo, { site, folder: 'North', name: 'north.txt', content: '' });
  const slow = backend.hold('GET /api/storage/list');
  await page.goto(`${drive}&relative_folder=North`);
  await slow.arrived;
  await page.getByRole('button', { name: 'Home' }).click();
  await expect(row(page, 'North')).toBeVisible();
  const late = page.waitForResponse(/relative_folder=North/);
  slow.release();
  await isReadBy(page, late);
  await expect(row(page, 'north.txt')).toBeHidden();

  await page.getByRole('combobox', { name: 'Site' }).selectOption('NO-1001');
  await row(page, 'North').getByRole('button', { name: 'Open' }).click();
  await expect(row(page, 'north.txt')).toBeVisible();
  await expect(page.getByText('Scope: Site (ZZ-1 — Mill Lane)')).toBeVisible();
});

test('sync marks come one by one and hold up no press', async ({ page, backend, demo }) => {
  for (const name of ['a.txt', 'b.txt', 'c.txt']) fileDocument(demo, { site, name, content: name });
  const mirrored = { status: 200, body: { ok: true, gcs_enabled: true, gcs_exists: true } };
  const first = backend.hold('GET /api/storage/sync-status', mirrored);
  backend.interfere('GET /api/storage/sync-status', { status: 403 });
  await page.goto(drive);
  await first.arrived;
  const saving = page.waitForEvent('download');
  await row(page, 'c.txt').getByRole('button', { name: 'Download' }).click();
  await saving;
  expect(backend.requests.filter((request) => request.endsWith('sync-status'))).toHaveLength(1);
  first.release();
  await expect(page.locator('tbody .bv-badge')).toHaveText(['Cloud Synced', 'Denied', 'Local']);
});

test('links lead to a related file that lies in the site folder itself', async ({ page, demo }) => {
  fileDocument(demo, { site, name: 'Invoice V012.pdf', content: '' });
  fileDocument(demo, { site, folder: 'Notes', name: 'Extra dig V012.pdf', content: '' });
  await page.goto(`${drive}&relative_folder=Notes`);
  await choose(page, 'More for Extra dig', 'Links');
  const links = page.getByRole('region', { name: 'Links' });
  await expect(links).toContainText('Links — 1 related (scanned 2) for Extra dig V012.pdf');
  await expect(links).toContainText('Wanted: variation=V012');
  await links.getByRole('button', { name: 'Open folder' }).click();
  await expect(row(page, 'Invoice V012.pdf')).toBeVisible();
});

test('the site tools need a site, do their work and tell of a download that failed', async ({
  page,
  backend,
  demo,
}) => {
  for (const name of ['Roof RAMS.pdf', 'CSCS 2020-01-01.pdf', 'Notes.txt'])
    fileDocument(demo, { site, name, content: name });
  fileDocument(demo, { site, folder: 'Photos', name: 'Invoice 7.pdf', content: '' });
  addTraining(demo, { name: 'Tom Hale', site_id: site, plant_expiry: '2020-01-01' });
  const run = async (tool: string, told: string | RegExp) => {
    await choose(page, 'Site tools', tool);
    await expect(message(page)).toHaveText(told);
  };
  await page.goto('/subcontractor/kestrelbox');
  await expect(page.getByText('Scope: Company')).toBeVisible();
  await run('ISO Audit', 'Select a Site first (ISO is site-based)');

  await page.getByRole('combobox', { name: 'Site' }).selectOption(site);
  await run('Organise to ISO', 'OK Organised (moved 2, unknown 1)');
  await run('ISO Audit', 'ISO audit: 7 key folders empty (upload to clear)');
  await run('Training Expiry', 'X Training expired: 1 (expiring 0, unknown 0)');
  const report = page.waitForEvent('download');
  await run('AI Audit', 'OK AI audit: moved 1 misfiled item');
  await report;
  const pack = page.waitForEvent('download');
  await run('Generate Handover Pack', /OK Handover pack created: Handover_Pack_ZZ-1/);
  expect((await pack).suggestedFilename()).toMatch(/\.zip$/);
  backend.interfere('GET /api/storage/download', { status: 500, times: 2 });
  await run('Generate Handover Pack', /OK Handover pack created: .* X Download failed: Download failed \(500\)/);
  const failed = page.waitForResponse(/storage\/download/);
  await run('AI Audit', 'OK AI audit: moved 0 misfiled items');
  await isReadBy(page, failed);
  await expect(message(page)).toHaveText('OK AI audit: moved 0 misfiled items');
});

test('the drive says when the server is away, opens its search by key, and leads to the sign-in', async ({
  page,
  backend,
}) => {
  backend.interfere('GET /api/storage/ping', { status: 503 });
  await page.goto(drive);
  await expect(page.getByText('No files yet.')).toBeVisible();
  await expect(page.getByText('X Offline')).toBeVisible();

  await page.keyboard.press('Control+k');
  await page.keyboard.type('cards\n');
  await expect(page.getByRole('dialog').getByText('Sample data')).toBeVisible();
  await page.keyboard.press('Escape');

  backend.interfere('GET /api/storage/list', { status: 401, body: { error: 'Unauthorized' } });
  await page.getByRole('button', { name: 'Refresh' }).click();
  await expect(page).toHaveURL(`/login?next=${encodeURIComponent(drive)}`);
});

test('the template page uploads into the folder that it shows, also with half a site', async ({ page }) => {
  await page.goto(`/templates/kestrelbox?companyId=NORTHGATE&siteId=${site}&relativeFolder=Yard`);
  await expect(page.getByText('No items found in this folder.')).toBeVisible();
  await page.getByText('Upload to this folder').click();
  await page.getByLabel('File', { exact: true }).setInputFiles(picked('gate.txt'));
  await page.getByLabel('Title').fill('Gate log');
  await page.getByRole('button', { name: 'Upload' }).click();
  await expect(row(page, 'Gate log.txt')).toContainText('NORTHGATE/Yard/Gate log.txt');
});

for (const [role, address, control] of [
  ['site_manager', '/subcontractor/job-packs', 'Download'],
  ['operative', '/operative/job-packs', 'night.txt'],
] as const) {
  test(`a job pack's papers can be fetched as ${role}`, async ({ page, context, backend, demo, signInAs }) => {
    fileDocument(demo, { site, folder: 'Job Packs/<b>A6 & M60/RAMS', name: 'night.txt', content: 'Cones first' });
    sitesOf(demo).add({ ...sitesOf(demo).first({ site_id: site })!, site_id: 'ZZ-2' });
    await signInAs(role);
    backend.interfere('GET /api/highways/job-packs', { status: 200, body: { error: 'The store is away' } });
    await page.goto(address);
    await expect(page.getByRole('alert')).toHaveText('The store is away');
    await page.getByRole('button', { name: 'Try again' }).click();
    const opening = context.waitForEvent('page');
    const pack = page.getByRole('listitem').filter({ hasText: '<b>A6 & M60' });
    await expect(pack).toContainText(`Mill Lane (${site})`);
    await pack.getByRole('link').click();
    const folder = await opening;
    const saving = folder.waitForEvent('download');
    await folder.getByText(control, { exact: true }).click();
    expect(readFileSync(await (await saving).path(), 'utf8')).toBe('Cones first');
  });
}

test('a site that is chosen while its folder is open is not looked for inside itself', async ({ page, demo }) => {
  fileDocument(demo, { site, folder: 'Plans', name: 'Plan.txt', content: 'North' });
  await page.goto('/subcontractor/kestrelbox');
  await expect(page.getByRole('table')).toBeVisible();
  await page.locator('#site').selectOption('');
  await page.getByLabel('Current Folder').fill('ZZ-1-Mill Lane/Plans');
  await page.locator('#site').selectOption(site);
  await page.getByRole('button', { name: 'Browse' }).click();
  await expect(row(page, 'Plan.txt')).toBeVisible();
  await page.locator('#site').selectOption('');
  await expect(page.getByLabel('Current Folder')).toHaveValue('ZZ-1-Mill Lane/Plans');

  await page.locator('#site').selectOption(site);
  await page.getByLabel('Current Folder').fill('ZZ-1-Mill Lane/Plans');
  await page.getByRole('button', { name: 'Upload', expanded: false }).click();
  await page.locator('#files').setInputFiles(picked('New.txt'));
  await page.locator('#upload').click();
  await expect(row(page, 'New.txt')).toContainText('NORTHGATE/ZZ-1-Mill Lane/Plans/New.txt');
});

test('the page of a proxy is never saved as the file, and a stored page is', async ({ page, demo }) => {
  for (const name of ['Plan.pdf', 'Talk.html']) fileDocument(demo, { site, name, content: '<p>Inside</p>' });
  await page.goto(drive);
  await page.route('**/storage/download?*', (route) => route.fulfill({ contentType: 'text/html', body: '\n<html>' }));
  const saving = page.waitForEvent('download');
  await row(page, 'Plan.pdf').getByRole('button', { name: 'Download' }).click();
  await expect(message(page)).toContainText('X Download failed: Something other than the backend answered.');
  await row(page, 'Talk.html').getByRole('button', { name: 'Download' }).click();
  expect((await saving).suggestedFilename()).toBe('Talk.html');
});

test('after a bad signal one question is asked for all photos in doubt, and the others go all the same', async ({
  page,
  backend,
  demo,
}) => {
  await openUploads(page);
  const shots = ['North', 'South', 'East'].map((text) => ({
    ...picked('image.jpg', 'image/jpeg'),
    buffer: Buffer.from(text),
  }));
  const stored = () => driveFiles(demo).all({ site }).length;
  await page.locator('#photos').setInputFiles(shots.slice(0, 2));
  backend.interfere('POST /api/storage/upload', { loseAnswer: true, times: 2 });
  await page.locator('#uploadPhotos').click();
  await expect(message(page)).toHaveText('X Uploaded 0/2 photos');
  await expect(page.locator('#photosRefused')).toContainText('Not confirmed');

  await page.locator('#photos').setInputFiles(shots[2]!);
  await page.locator('#uploadPhotos').click();
  await expect(page.getByRole('dialog')).toContainText('2 files');
  await answerDialog(page, false);
  await expect(message(page)).toHaveText('X Uploaded 1/3 photos');
  await expect(page.locator('#photosRefused')).toContainText('It was not sent again.');
  expect(stored()).toBe(3);
  await page.locator('#uploadPhotos').click();
  await answerDialog(page, true);
  await expect(message(page)).toHaveText('OK Uploaded 2/2 photos');
  expect(stored()).toBe(5);

  await page.locator('#photos').setInputFiles(shots[0]!);
  backend.interfere('POST /api/storage/upload', { loseAnswer: true });
  await page.locator('#uploadPhotos').click();
  await expect(message(page)).toHaveText('X Uploaded 0/1 photos');
  await page.getByRole('button', { name: 'Remove image.jpg' }).click();
  await page.locator('#site').selectOption('NO-1001');
  await page.locator('#photos').setInputFiles(shots[0]!);
  await page.locator('#uploadPhotos').click();
  await expect(message(page), 'nothing was sent to this site before').toHaveText('OK Uploaded 1/1 photos');
});

test('photos that were picked for one site go to another only when that is meant, and empty ones nowhere', async ({
  page,
  demo,
}) => {
  await openUploads(page);
  const empty = { ...picked('empty.jpg', 'image/jpeg'), buffer: Buffer.from('') };
  await page.locator('#photos').setInputFiles([picked('gate.jpg', 'image/jpeg'), empty]);
  await page.locator('#site').selectOption('NO-1001');
  await page.locator('#uploadPhotos').click();
  await expect(page.getByRole('dialog')).toContainText('another site was chosen: ZZ-1 — Mill Lane. Upload to NO-1001');
  await answerDialog(page, false);
  await page.locator('#site').selectOption(site);
  await page.locator('#uploadPhotos').click();
  await expect(page.locator('#photosRefused')).toContainText('empty.jpg: This file is empty.');
  expect(driveFiles(demo).all(({ name }) => /gate|empty/.test(name))).toMatchObject([{ site, name: 'gate.jpg' }]);
});

test('a link to somebody else’s site opens no folder of another place', async ({ page }) => {
  await page.goto('/subcontractor/kestrelbox?site_id=GONE&site_name=Old&relative_folder=Inductions');
  await expect(page.getByText('Scope: Company')).toBeVisible();
  await expect(page.getByLabel('Current Folder')).toHaveValue('');
  await expect(row(page, 'ZZ-1-Mill Lane').or(row(page, 'RAMS uploads')).first()).toBeVisible();
  await expect(page.getByText('Site GONE is not one of your sites.')).toBeVisible();
  await page.locator('#site').selectOption(site);
  await expect(page.getByText('Site GONE is not one of your sites.')).toBeHidden();
});
