/*
 * Drives the vault page as a signed-in site manager and checks each action in up to three places:
 * on the screen, in the records read through `demo`, and in the requests that `backend` has noted.
 * Several tests lean on a file that is there from the start, "Street works permit.pdf". Slow,
 * failed or odd answers are arranged before the press that asks for them, because an answer
 * already given can no longer be changed.
 */
import type { Page } from '@playwright/test';
import { vaultFiles } from '../../local/areas/vault/records.ts';
import { answerDialog, expect, isReadBy, test } from '../fixtures.ts';

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).first().click();
const tree = (page: Page) => page.getByRole('navigation', { name: 'Folder pack' });
/**
 * Matches part of the text, so "2.0 HEALTH & SAFETY" finds the folder whose full title ends in
 * "(ISO 45001)". Staying inside the tree keeps the "Showing:" line, which repeats the title, from
 * matching too.
 */
const openMain = (page: Page, title: string) => tree(page).getByText(title).click();

/**
 * The opener and the group it opens share one name. Looking for the entry inside that group keeps
 * a common word such as "Delete" from hitting a button elsewhere on the page.
 */
async function choose(page: Page, opener: string, entry: string) {
  await page.getByRole('button', { name: opener }).click();
  await page.getByRole('group', { name: opener }).getByRole('button', { name: entry }).click();
}

async function upload(page: Page, name: string, mimeType = 'text/plain') {
  // The wait starts before the press and is awaited after it; begun later, it could miss the
  // chooser.
  const choosing = page.waitForEvent('filechooser');
  await press(page, 'Upload');
  await (await choosing).setFiles({ name, mimeType, buffer: Buffer.from('Scan before you dig') });
}

test.use({ viewport: { width: 1280, height: 800 } });
test.beforeEach(async ({ page, signInAs }) => {
  await signInAs('site_manager');
  await page.goto('/subcontractor/highways/brontavel-vault');
  await expect(page.getByRole('table')).toBeVisible();
});

test('a file is uploaded without the token, shared, recycled and restored', async ({ page, request, demo }) => {
  // Holds characters that HTML or a URL would alter if left unescaped. The record, the menu's name
  // and the delete dialog must all show it unchanged.
  const name = '<i>50% #1 🚧.txt';
  await openMain(page, '2.0 HEALTH & SAFETY');
  await press(page, 'Accidents / Incidents');
  const sending = page.waitForRequest((sent) => sent.method() === 'PUT');
  await upload(page, name);
  // `allHeaders` gives names in lower case, so this spelling also covers "Authorization".
  expect(await (await sending).allHeaders()).not.toHaveProperty('authorization');
  await expect(page.getByText('Uploaded OK')).toBeVisible();
  expect(vaultFiles(demo).first({ filename: name })).toMatchObject({
    folderPath: '2.0 HEALTH & SAFETY (ISO 45001)/Accidents / Incidents',
    isoCategory: 'ISO_45001',
  });

  await choose(page, `More for ${name}`, 'Share link');
  for (const days of ['abc', '0']) {
    await page.getByLabel('Share link expiry').clear();
    // Types at the keyboard, not into a locator, and so relies on `clear` having left the focus in
    // the field.
    await page.keyboard.type(days);
    await answerDialog(page, true);
    await expect(page.getByText('Enter a whole number of days above 0.')).toBeVisible();
  }
  // A number followed by a word is accepted, unlike "abc" and "0" just before.
  await page.getByLabel('Share link expiry').fill('14 days');
  await answerDialog(page, true);
  const link = await page.getByRole('textbox', { name: 'Copy share link:' }).inputValue();
  await answerDialog(page, true);
  expect(await (await request.get(link)).text()).toBe('Scan before you dig');

  await page.getByRole('region', { name: 'Preview' }).getByRole('button', { name: 'Delete' }).click();
  await expect(page.getByRole('dialog')).toContainText(name);
  await answerDialog(page, true);
  await expect(page.getByText('No files found in this folder.')).toBeVisible();
  // The link copied before the deletion now answers 410 Gone, although the file itself is still in
  // the recycle bin and can come back.
  expect((await request.get(link)).status()).toBe(410);

  await press(page, 'Recycle Bin');
  await expect(page.getByText('DELETED')).toBeVisible();
  await choose(page, `More for ${name}`, 'Restore');
  await expect(page.getByText('DELETED')).toBeHidden();
});

test('a cancelled share makes no link, and bytes that did not arrive make no file', async ({ page, backend }) => {
  await choose(page, 'More for Street works permit.pdf', 'Share link');
  await answerDialog(page, null);
  // Answers inside the browser, so the bytes never reach the backend. The request list must then
  // lack "complete-upload", and the share cancelled above must have left no "share" entry either.
  await page.route('**/api/vault/bytes/*', (route) => route.fulfill({ status: 503 }));
  await upload(page, 'talk.txt');
  await expect(page.getByText('Upload error: Upload failed: 503')).toBeVisible();
  expect(backend.requests.filter((sent) => /share|complete-upload/.test(sent))).toEqual([]);
});

test('late answers fill neither another folder nor its preview, and a script is never previewed', async ({
  page,
  backend,
  demo,
}) => {
  const { id } = vaultFiles(demo).first({ filename: 'Street works permit.pdf' })!;
  // Meant for the first press alone: "Try again" has to get the real address, which the iframe
  // check below then sees.
  backend.interfere(`GET /api/vault/file/${id}/download-url`, {
    status: 200,
    body: { downloadUrl: 'javascript:alert(1)' },
  });
  // Makes the page believe that the browser can show PDFs, whatever this browser reports. `void`
  // drops the result, which would otherwise be the navigator object sent back to the test.
  await page.evaluate(() => void Object.defineProperty(navigator, 'pdfViewerEnabled', { value: true }));
  await press(page, 'Street works permit.pdf');
  await expect(page.getByText('Preview error:')).toBeVisible();
  await press(page, 'Try again');
  await expect(page.locator('iframe')).toHaveAttribute('src', /\/api\/vault\/open\//);

  const slow = backend.hold('GET /api/vault/files');
  await openMain(page, '2.0 HEALTH & SAFETY');
  // Without this wait the second folder could be opened before the first one's request had gone
  // out, and the hold might catch the wrong request.
  await slow.arrived;
  await openMain(page, 'DRAWINGS');
  await expect(page.getByText('No files found in this folder.')).toBeVisible();
  const late = page.waitForResponse(/HEALTH/);
  slow.release();
  // The late answer must have been read before the table is looked for. An absent table would pass
  // at once and prove nothing about what the answer does.
  await isReadBy(page, late);
  await expect(page.getByRole('table')).toBeHidden();
  await expect(page.getByText('Select a file', { exact: true })).toBeVisible();
});

test('beside a site’s number stand that site’s files alone', async ({ page, demo }) => {
  const { id } = vaultFiles(demo).first({ filename: 'Street works permit.pdf' })!;
  vaultFiles(demo).change(id, { siteId: 'M-2' });
  await page.getByText('Company, site and filing details').click();
  await page.getByLabel('Site ID').fill('M-1');
  // `fill` raises an input event only; moving the focus away makes the browser raise the change
  // event as well.
  await page.getByLabel('Job ID').focus();
  await expect(page.getByText('No files found in this folder.')).toBeVisible();
  await page.getByLabel('Site ID').fill('M-2');
  await page.getByLabel('Job ID').focus();
  await expect(page.getByRole('row', { name: 'Street works permit.pdf' })).toBeVisible();
});

test('uploads follow a renamed folder, and the pack keeps its changes', async ({ page, demo }) => {
  await tree(page).getByText('1.0 SITE ADMINISTRATION').click({ button: 'right' });
  await press(page, 'Rename');
  await expect(page.getByRole('dialog')).toContainText('stay under “1.0 SITE ADMINISTRATION”');
  // Only the words are typed. The number stays, so "OFFICE" becomes "1.0 OFFICE", and new uploads
  // carry that path.
  await answerDialog(page, 'OFFICE');
  await expect(page.getByText('Showing: 1.0 OFFICE')).toBeVisible();
  await upload(page, 'keys.txt');
  await expect(page.getByText('Uploaded OK')).toBeVisible();
  expect(vaultFiles(demo).first({ filename: 'keys.txt' })?.folderPath).toBe('1.0 OFFICE');

  await choose(page, 'Folder menu: DRAWINGS', 'Change Color');
  await page.getByLabel('Background:').fill('#ff0000');
  await answerDialog(page, true);
  await choose(page, 'Folder menu: 1.0 OFFICE', 'Delete');
  await answerDialog(page, true);
  // The deleted folder was the open one, so the page has to move to another that still exists.
  await expect(page.getByText('Showing: 2.0 HEALTH & SAFETY (ISO 45001)')).toBeVisible();
  await page.reload();
  await expect(page.locator('#folderCount')).toHaveText('8');
  await expect(tree(page).getByText('DW')).toHaveCSS('background-color', 'rgb(255, 0, 0)');
});

test('of two folders with one title, only the one that was pressed is deleted', async ({ page }) => {
  await page.evaluate(() => {
    // The icons "0", "1" and "2" mark the positions, since the two "Permits" can't be told apart
    // by title. Deleting the last must leave "0" and "1"; a deletion by title would leave "1"
    // alone.
    const pack = ['Permits', 'Plans', 'Permits'].map((id, position) => ({ id, icon: `${position}` }));
    localStorage.setItem('vaultFolders', JSON.stringify(pack));
  });
  await page.reload();
  await page.getByRole('button', { name: 'Folder menu: Permits' }).last().click();
  await page.getByRole('group', { name: 'Folder menu: Permits' }).getByRole('button', { name: 'Delete' }).click();
  await answerDialog(page, true);
  await expect(tree(page).locator('.icon')).toHaveText(['0', '1']);
});

test('a job-number folder can be selected again from its list', async ({ page }) => {
  await page.goto('/subcontractor/brontavel-vault');
  await press(page, '+ New Folder');
  await page.getByLabel('Enter new folder name').fill('Site Photos');
  await answerDialog(page, true);
  await expect(page.getByText('Showing: BV-00001/Site_Photos')).toBeVisible();
  await page.reload();
  await press(page, 'Reload Folders');
  // The list joins number and name with an underscore, while the selected path has a slash:
  // "BV-00001_Site_Photos" must lead back to "BV-00001/Site_Photos".
  await press(page, 'AI-ROOT/BV-00001_Site_Photos');
  await expect(page.getByText('Showing: BV-00001/Site_Photos')).toBeVisible();
  await expect(tree(page).getByText('DRAWINGS')).toBeVisible();
});
