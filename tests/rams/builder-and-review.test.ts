import { fileDocument, readDocument } from '../../local/areas/drive/records.ts';
import { textIn } from '../../local/reading.ts';
import { ramsFiles } from '../../local/areas/rams/records.ts';
import { sitesOf } from '../../local/areas/sites/records.ts';
import { members } from '../../local/areas/sites/visits.ts';
import { otherCompany } from '../../local/demo.ts';
import { makePdf } from '../../local/pdf.ts';
import { answerDialog, expect, expectTold, isReadBy, test } from '../fixtures.ts';
import { asksBeforeLeaving, hostileMarkup, isSignedIn, leavesUnasked, opened, photo, press } from './helpers.ts';

const builder = '/safety-hub/rams-builder';
const generate = 'POST /api/rams-builder/generate';

test.beforeEach(({ signInAs }) => signInAs('site_manager'));

test('a pack is built for a site, previewed, filed in the drive and opened', async ({ page, demo, backend }) => {
  const { id, ...model } = sitesOf(demo).first({})!;
  const site = sitesOf(demo).add({ ...model, site_id: `T-${id}`, site_name: 'Quarry Road' });
  members(demo).add({ site_pk: site.id, user_email: 'grace.obi@demo.example', role: 'operative' });
  for (const name of ['Plan.PDF', 'Notes.txt'])
    fileDocument(demo, { site: site.site_id, folder: 'DRAWINGS/Drains', name, content: 'x' });
  await page.goto(builder);
  await press(page, 'Select all');
  await page.getByLabel('Site', { exact: true }).selectOption(site.site_id);
  await expect(page.locator('#operatives label:has(:checked)')).toHaveText(['Grace Obi (operative)']);

  await page.getByLabel('Photo').setInputFiles(photo('trench.png'));
  await press(page, 'AI auto-fill');
  await expect(page.locator('#photoMsg')).toContainText('AI not enabled; added questions: Who inspected');
  await expect(page.getByLabel('Hazards')).toHaveValue(/^Excavations \| /);
  await page.getByLabel('Scope of works').fill('Lay <b>ducts</b>');
  await page.getByLabel('Sequence').fill('1) Scan the ground');
  await page.getByRole('button', { name: 'Load', exact: true }).click();
  await press(page, 'Drains');
  await expect(page.locator('#drawingsList label')).toHaveText(['Plan.PDF']);
  await page.getByRole('checkbox', { name: 'Plan.PDF' }).check();
  await press(page, 'Generate RAMS');

  await expect(page.locator('#msg')).toHaveText('Done. Saved into Kestrelbox.');
  const preview = page.frameLocator('[title="RAMS"]').locator('body');
  for (const text of ['Lay <b>ducts</b>', 'Scan the ground', 'Plan.PDF', 'Grace Obi', 'stand-in'])
    await expect(preview).toContainText(text);
  const path = await page.locator('#output button').first().innerText();
  expect(path).toMatch(/Quarry Road\/.*\/RAMS\/.*\.html$/);
  expect(Buffer.from(readDocument(demo, path).content).toString()).toContain('Grace Obi');
  const tab = await opened(page, path);
  await expect(tab.frameLocator('iframe').getByText('Scan the ground')).toBeVisible();
  await tab.close();

  backend.interfere(generate, { status: 500, body: { details: 'Disk full' } });
  await press(page, 'Generate RAMS');
  await expect(page.locator('#msg')).toHaveText('Disk full');
  await expect(preview).toContainText('Scan the ground');

  await page.goto('/safety-hub/safety-settings');
  await page.goBack();
  await expect(page.getByLabel('Scope of works')).toHaveValue('Lay <b>ducts</b>');
  await expect(page.getByLabel('Site', { exact: true })).toHaveValue(site.site_id);
});

test('of many operatives the site’s own are in sight, and "Select all" takes those not drawn too', async ({
  page,
  backend,
  demo,
}) => {
  const users = Array.from({ length: 120 }, (_, number) => ({ uid: `u${number}` }));
  const sites = Object.fromEntries(
    sitesOf(demo)
      .all()
      .map(({ site_id }) => [site_id, { user_uids: ['u99'] }]),
  );
  backend.interfere('GET /api/users/list', { status: 200, body: { users } });
  backend.interfere('GET /api/site-assignments/get', { status: 200, body: { sites } });
  await page.goto(builder);
  await expect(page.locator('#operatives label:has(:checked)')).toHaveText(['u99']);
  await press(page, 'Select all');
  await page.getByRole('checkbox', { name: 'u0', exact: true }).uncheck();
  const [request] = await Promise.all([page.waitForRequest(/rams-builder\/generate/), press(page, 'Generate RAMS')]);
  expect(request.postDataJSON().operative_uids).toHaveLength(119);
});

test('no RAMS is filed while its people are unknown, and what was typed outlasts the sign-in', async ({
  page,
  backend,
}) => {
  backend.interfere('GET /api/users/list', { status: 503, body: { error: 'The directory is away' } });
  await page.goto(builder);
  await expect(page.getByRole('alert')).toHaveText('The directory is away');
  await page.getByLabel('Scope of works').fill('Lay ducts');
  await press(page, 'Select all');
  await press(page, 'Generate RAMS');
  await expect(page.locator('#msg')).toContainText('are not loaded');
  expect(backend.requests).not.toContain(generate);
  await press(page, 'Try again');
  await press(page, 'Select all');
  await expect(page.getByRole('checkbox', { name: 'Ann Lee' })).toBeChecked();

  backend.interfere(generate, { status: 401, body: { error: 'token invalid' } });
  await press(page, 'Generate RAMS');
  await expectTold(page, 'Your entries are still here.', false);
  await asksBeforeLeaving(page);
  await press(page, 'Generate RAMS');
  await expect(page.frameLocator('[title="RAMS"]').locator('body')).toContainText(/Lay ducts[^]*Ann Lee/);
  await page.goto('/subcontractor/kestrelbox');
  await page.goBack();
  await page.getByLabel('Scope of works').click();
  await expect(page.getByLabel('Scope of works')).toHaveValue('Lay ducts');
  await leavesUnasked(page);
});

test('drawings of the site chosen before stay out of the pack', async ({ page, backend }) => {
  await page.goto(builder);
  await expect(page.locator('#msg')).toContainText('Ready');
  const load = page.getByRole('button', { name: 'Load', exact: true });
  await load.click();
  await page.locator('#drawingsList input').first().check();
  const late = backend.hold('GET /api/storage/list');
  await load.click();
  await late.arrived;
  await page.getByLabel('Site', { exact: true }).selectOption({ index: 1 });
  const answer = page.waitForResponse(/storage\/list/);
  late.release();
  await isReadBy(page, answer);
  await expect(page.locator('#drawingsList')).toHaveText('No drawings selected.');
  const [request] = await Promise.all([page.waitForRequest(/rams-builder\/generate/), press(page, 'Generate RAMS')]);
  expect(request.postDataJSON().drawing_paths).toEqual([]);
});

test('an uploaded RAMS is filed under its site, whose name and number another’s name and key equal', async ({
  page,
  demo,
}) => {
  const { id, ...model } = sitesOf(demo).first({})!;
  const { site_id } = sitesOf(demo).add({ ...model, site_id: String(id) });
  await page.goto(`${builder}?site_id=${site_id}`);
  await expect(page.getByLabel('Site', { exact: true })).toHaveValue(site_id);
  await page.getByLabel('RAMS file').setInputFiles(photo('roofing.png'));
  await press(page, 'Upload + Process');
  await expect(page.locator('#msg')).toContainText(`Done. Output folder: ${demo.company}/${site_id}-`);
});

test('markup from the backend runs neither in the preview nor in the opened file', async ({ page, backend, demo }) => {
  const markup = `<h1>Pack</h1><script>localStorage.clear()</script><img src="x" onerror="localStorage.clear()">`;
  const path = fileDocument(demo, { name: 'Pack.html', content: markup });
  backend.interfere(generate, { status: 200, body: { saved: { rams_html: path }, preview: { rams_html: markup } } });
  await page.goto(builder);
  await expect(page.locator('#msg')).toContainText('Ready');
  await press(page, 'Generate RAMS');
  await expect(page.frameLocator('[title="RAMS"]').getByText('Pack')).toBeVisible();
  await expect((await opened(page, path)).frameLocator('iframe').getByText('Pack')).toBeVisible();
  expect(await isSignedIn(page)).toBe(true);
});

test('an uploaded RAMS is reviewed, printed and shared, and a failed review leaves the last', async ({
  page,
  backend,
  demo,
}) => {
  const buffer = Buffer.from(
    makePdf({ title: 'Roofing', sections: [{ paragraphs: ['Method: go up the ladder. Hazards: falls.'] }] }),
  );
  await page.goto(builder);
  await expect(page.locator('#msg')).toContainText('Ready');
  await page.getByLabel('RAMS file').setInputFiles({ name: 'Roofing.pdf', mimeType: 'application/pdf', buffer });
  await press(page, 'Upload + Process');
  await expect(page.locator('#msg')).toContainText('Done. Output folder: ');
  const [asset] = /\d+$/.exec(await page.locator('#msg').innerText())!;

  await page.goto('/safety-hub/rams-review-portal');
  const review = async (id: string) => {
    await page.getByLabel('Asset number').fill(id);
    await press(page, /^Review$/);
  };
  await review('abc');
  await expect(page.getByText('Enter uploaded_asset_id')).toBeVisible();
  await review(`${asset}x`);
  await expect(page.locator('#results')).toContainText(/Score: \d+\/100 • Verdict: REJECTED/);
  await expect(page.locator('.finding.bad h3')).toHaveText(['Controls not found', 'Emergency arrangements not found']);

  const theirs = {
    company_id: otherCompany,
    filename: 'theirs.pdf',
    path: '',
    text: hostileMarkup,
    isGenerated: false,
  };
  await review(String(ramsFiles.everywhere(demo.store).add(theirs).id));
  await expectTold(page, 'Review failed: Asset not found');
  backend.interfere('GET /api/rams-review/2', { cut: true });
  await review('2');
  await expectTold(page, 'Review failed: No connection');
  await expect(page.locator('#results')).toContainText(`Of asset number ${asset}`);

  const [request, tab] = await Promise.all([page.waitForRequest(/\/pdf$/), opened(page, 'PDF')]);
  await tab.close();
  const pdf = await page.request.get(request.url(), { headers: request.headers() });
  expect(textIn('review.pdf', await pdf.body())).toMatch(/Roofing.pdf[^]*Controls not found/);
  await press(page, 'Share with subcontractor');
  await answerDialog(page, 'roofer');
  await expect(page.getByRole('dialog')).toContainText('Share failed: This is not an e-mail address');
  await answerDialog(page, 'roofer@calder.example');
  await expectTold(page, 'Shared (stub)');
  expect(backend.messages.at(-1)).toMatchObject({
    to: 'roofer@calder.example',
    text: expect.stringMatching(/Roofing.pdf[^]*Nobody has judged/),
  });

  const reviewsMade = () => backend.requests.filter((made) => made === 'POST /api/rams-review').length;
  const made = reviewsMade();
  await review('2');
  await expect(page.locator('#results')).not.toContainText('Roofing.pdf');
  expect(reviewsMade(), 'the review that could not be read is not paid for again').toBe(made);
});
