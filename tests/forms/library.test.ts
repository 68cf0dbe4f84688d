/*
 * Walks through the pages where forms are found, opened, printed, signed and counted, starting
 * every test as a signed-in site manager. Some tests prepare or inspect records in the local
 * store, and others hold or replace a reply of the backend to see what the page shows meanwhile or
 * after a failure. The counts of cards are fixed numbers that follow the lists of forms and the
 * permissions of that role, so they change along with these.
 */
import type { Page } from '@playwright/test';
import { dailySubmissions, submissions } from '../../local/areas/forms/records.ts';
import { sitesOf } from '../../local/areas/sites/records.ts';
import { members } from '../../local/areas/sites/visits.ts';
import { users } from '../../local/people.ts';
import { formAddress, formKeys } from '../../src/forms/library/records.ts';
import { drawWithFinger } from '../finger.ts';
import { expect, expectTold, press, test } from '../fixtures.ts';

/**
 * Matches any card that contains the text, in whatever case. A click needs exactly one match, so
 * the text has to be particular to one form.
 */
const card = (page: Page, text: string) => page.locator('.formCard', { hasText: text });
/**
 * The content is no more than the opening bytes of a PDF. The name matters too: one page refuses
 * it with another extension, and calls the new form after it without ".pdf".
 */
const paper = { name: 'FORM 004 ladder.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF') };

test.beforeEach(({ signInAs }) => signInAs('site_manager'));

test('the hub leads to every form, copies a link that works, and says when there is no form', async ({
  page,
  context,
  baseURL,
}) => {
  // Without these permissions the test could not read back what the button copied.
  await context.grantPermissions(['clipboard-read', 'clipboard-write']);
  await page.goto('/subcontractor/forms-hub');
  await expect(page.locator('#list > div')).toHaveCount(44);
  const links = await page.locator('main a').evaluateAll((all) => all.map((link) => link.getAttribute('href')));
  // Every known form must be linked from the page; further links are allowed.
  expect(links).toEqual(expect.arrayContaining(formKeys.map(formAddress)));

  await page.getByRole('button', { name: 'Copy link' }).first().click();
  await expectTold(page, 'Copied: /subcontractor/blank forms/form-002');
  // The message shows the path, but the clipboard must hold the full address, so that the link
  // works when pasted elsewhere.
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe(baseURL + formAddress('alloyTower'));
  // The list itself has no match for this word, but the certificates below it do, and the list has
  // to say so instead of just looking empty.
  await page.getByRole('searchbox').fill('snag');
  await expect(page.locator('#list')).toContainText('Found below');
  await expect(page.locator('#certificates a:visible')).toHaveText([/Snag List/]);
  await page.getByRole('searchbox').fill('dumper');
  await page.getByRole('button', { name: 'Open', exact: true }).click();
  await expectTold(page, 'has no digital form yet');

  await page.getByRole('tab', { name: /Defects/ }).click();
  // An array of one pattern also demands exactly one row. The s flag lets the dots run across line
  // breaks.
  await expect(page.locator('#list > div')).toHaveText([/beacon not working.*Sample data/s]);
  await context.setOffline(true);
  await expect(page.locator('#connText')).toHaveText('Offline (demo auto-save still works)');
});

test('the library waits for the permissions, and the launcher frames the form for its site and leads back', async ({
  page,
  backend,
}) => {
  // The script runs on each load, also inside the frame. The ??= fills in the site only where
  // nothing is stored, so it does not overwrite the three sites that the demo data brings.
  await page.addInitScript(() => void (localStorage.sitesData ??= '[{"name":"Mill Lane"}]'));
  // Holding the user's details makes the time before the permissions visible: the site is already
  // counted, but no form may be offered yet.
  const user = backend.hold('GET /api/users/me');
  await page.goto('/subcontractor/forms-library');
  await expect(page.locator('#sitesCount')).toHaveText('1');
  await expect(page.locator('.formCard')).toHaveCount(0);
  user.release();
  await expect(page.locator('#allowedCount')).toHaveText('10');
  await press(page, 'Load Demo Data');
  await expect(page.locator('#sitesCount')).toHaveText('3');

  await page.locator('#siteFilter').selectOption('Mill Lane');
  await press(page, 'Filter');
  await card(page, 'Ladder Inspection').getByRole('button', { name: 'Open Form' }).click();
  const form = page.frameLocator('#formFrame');
  await expect(form.getByRole('heading', { level: 1 })).toContainText('Ladder Inspection');
  // The form inside the frame has taken over the site that was chosen in the library.
  await expect(form.locator('[data-sites]')).toHaveValue('Mill Lane');
  await expect(page.locator('#sitePill, #gpsPill')).toHaveText(['Site: Mill Lane', 'GPS: -']);
  // The key of the draft joins form and site, so drafts of one form for two sites do not overwrite
  // each other.
  expect(await page.evaluate(() => JSON.parse(localStorage.bv_form_context))).toMatchObject({
    gps: null,
    draftKey: 'draft:FORM_004:Mill Lane',
  });
  // Pressed inside the frame, but the page around it has to move. If just the frame went back, the
  // launcher would stay in place and this wait would run out.
  await form.getByRole('button', { name: 'Back', exact: true }).click();
  await page.waitForURL('/subcontractor/forms-library');
});

// Apart from the empty one and the script, all these targets lead to another host. Browsers read a
// backslash as a slash and drop a tab, so the third and fourth become //other.example/x as well,
// although they begin like a path.
test('the launcher frames nothing from another host', async ({ page }) => {
  for (const target of [
    '',
    '//other.example/x',
    '/\\other.example/x',
    '/\t/other.example/x',
    'https://other.example',
    'javascript:alert(1)',
  ]) {
    // Encoding carries the tab, the slashes and the colon unchanged through the query.
    await page.goto(`/subcontractor/form-launcher?target=${encodeURIComponent(target)}`);
    await expectTold(page, 'Missing target form.');
    // The message alone would not do: the frame must never have been given an address.
    await expect(page.locator('#formFrame')).not.toHaveAttribute('src');
  }
});

test('a scan carries category and theme, and its preview stays on the page as a safe link', async ({
  page,
  backend,
}) => {
  await page.goto('/subcontractor/forms-library-enhanced');
  await expect(page.locator('.formCard')).toHaveCount(45);
  // Category and theme are chosen before the file, because the upload takes them along. The
  // preview fetched further down names both: "hea" and "minimal".
  await press(page, 'Health & Safety');
  await expect(page.locator('.formCard:visible')).toHaveCount(8);
  await press(page, 'Minimal');
  // Held back so that the button can be seen disabled while the scan is running.
  const scan = backend.hold('POST /api/form-ocr/scan');
  await page.locator('#fileInput').setInputFiles(paper);
  await expect(page.getByRole('button', { name: 'Scan New Form' })).toBeDisabled();
  scan.release();
  await expectTold(page, '✅ Form converted successfully!');
  const link = page.getByRole('link', { name: 'Open the preview' });
  expect(await (await page.request.get((await link.getAttribute('href'))!)).text()).toContain(
    'Category: hea. Theme: minimal.',
  );

  // Three ways to go wrong: a conversion whose address is a script, a 200 that reports failure
  // without a reason, and a 502 that is not JSON. In all three the link of the earlier scan has to
  // vanish, so that nobody takes the old preview for the new one.
  for (const [reply, told] of [
    [{ status: 200, body: { success: true, preview_url: 'javascript:alert(1)' } }, 'converted'],
    [{ status: 200, body: { success: false } }, '❌ Error: Unknown error'],
    [{ status: 502, body: '<html>' }, '❌ Upload failed: '],
  ] as const) {
    backend.interfere('POST /api/form-ocr/scan', reply);
    await page.locator('#fileInput').setInputFiles(paper);
    await expectTold(page, told);
    await expect(link).toBeHidden();
  }
});

test('the digital forms page prints a blank and tells what became of a paper form', async ({ page, context }) => {
  // A real print dialog cannot be seen by the test, so print sets the title instead. The script is
  // added to the context, as the blank opens in a new tab that needs it too.
  await context.addInitScript(() => void (window.print = () => void (document.title = 'Printed')));
  await page.goto('/forms-digital');
  await expect(page.locator('.formCard h2')).toHaveCount(27);
  await expect(page.locator('.formCard h2').nth(9)).toHaveText('FORM 018 Excavator Daily & Weekly Checks');
  // Waiting for the new tab begins before the click that opens it.
  const blank = context.waitForEvent('page');
  await card(page, 'Accident Report').getByRole('button', { name: 'Download Blank' }).click();
  await expect(await blank).toHaveTitle('Printed');

  await page.locator('#paperForm').setInputFiles({ ...paper, name: 'notes.exe' });
  await expectTold(page, 'Error: Send one of these');
  await page.locator('#paperForm').setInputFiles(paper);
  await expectTold(page, 'Form digitized! New form: FORM 004 ladder');
});

test('a downloaded blank has no answers on it, until somebody fills it in on the screen', async ({ page, context }) => {
  await context.addInitScript(() => void (window.print = () => void dispatchEvent(new Event('beforeprint'))));
  await page.goto('/subcontractor/forms-library-enhanced');
  const opened = context.waitForEvent('page');
  await page.locator('[data-download="FORM-H01"]').click();
  const blank = await opened;
  const written = blank.locator('.bv-onPaper');
  // Makes sure that the places for answers exist. Otherwise the count of zero below would also
  // hold on a page that has none.
  await expect(written.first()).toBeAttached();
  await blank.emulateMedia({ media: 'print' });
  // No letter or digit may stand in any of these places. Checked with print styles on, since that
  // is how the sheet will look on paper.
  await expect(written.filter({ hasText: /\w/ })).toHaveCount(0);
  await expect(blank.locator('#stripPerson')).toBeHidden();

  await blank.emulateMedia({ media: 'screen' });
  // Now there is an answer, typed on the screen, and printing again has to bring it onto the paper
  // in exactly one place.
  await blank.getByRole('textbox').first().fill('A57');
  await press(blank, 'Print');
  await expect(written.filter({ hasText: 'A57' })).toHaveCount(1);
});

test("a site's compliance follows from the forms handed in, and a failed load shows no other site's figures", async ({
  page,
  backend,
  demo,
}) => {
  // A copy of site 1 under its own name and number, so that no records of the demo data count
  // towards it.
  const site = sitesOf(demo).add({ ...sitesOf(demo).get(1)!, site_name: 'Mill Lane', site_id: 'J-9' });
  const [ann, ben] = users(demo.store, demo.company).all({ role: 'operative' });
  for (const { email } of [ann!, ben!]) members(demo).add({ site_pk: site.id, user_email: email, role: 'operative' });
  // setHours returns a timestamp, which becomes today at that hour in local time. The records have
  // to be from today to count as today's forms.
  const todayAt = (hour: number) => new Date(new Date().setHours(hour)).toISOString();
  dailySubmissions(demo).add({
    template_id: 1,
    site_pk: site.id,
    user_id: ann!.id,
    latitude: null,
    longitude: null,
    created_at: todayAt(7),
    signed_at: todayAt(7),
    status: 'completed',
    incomplete_warnings: 0,
  });
  const assignment = { company_id: '', operative_id: '', assignment_id: '', dashboard_url: '' };
  const record = { form_name: 'Workpoint', form_id: 'FORM_014', created_at: todayAt(11), assignment, geo: null };
  const fields = { site: 'Mill Lane', hazards: ['Excavations'] };
  submissions(demo).add({ record: { ...record, fields: { ...fields, assessor_name: ann!.contact_name } } });
  // Ben's form differs from Ann's in being a draft. It must count for nothing, so he is listed
  // with 0% below.
  submissions(demo).add({
    record: { ...record, fields: { ...fields, assessor_name: ben!.contact_name }, draft: true },
  });

  // Stored before the page loads, so that the dashboard opens with this site.
  await page.addInitScript(() => localStorage.setItem('currentSite', 'Mill Lane'));
  await page.goto('/admin/safety-hub-dashboard');
  const figures = page.locator('.figure b');
  await expect(figures).toHaveText(['2', '1', '67%', '1']);
  await expect(page.locator('#statusChart td:not(:empty)')).toHaveText(['1', '1', '1', '1']);
  await press(page, 'Non-compliant');
  await expect(page.locator('#performanceBody tbody tr')).toHaveText([/Ben Ashworth.*0%.*Non-Compliant/s]);

  // The refusal meets the load for the other site. The figures must then give way to a dash,
  // because those of Mill Lane would look as if they belonged to the site now chosen.
  backend.interfere('GET /api/forms/dashboard/compliance', { status: 403, body: { error: 'Not your site' } });
  await page.locator('#siteChoice').selectOption('1');
  await expect(page.getByRole('alert')).toHaveText('Not your site');
  await expect(figures.first()).toHaveText('—');
  await press(page, 'Try again');
  await expect(figures.first()).toHaveText(/\d/);
});

test('a daily form has one submission, takes no empty drawing, and passes no signature on to the next', async ({
  page,
  backend,
  demo,
}) => {
  // Somebody else's details lie in local storage. The form has to show the name of the person who
  // is signed in, not Fay's.
  const founder = { first_name: 'Fay', last_name: 'Founder', email: 'fay@elsewhere.example' };
  await page.addInitScript((user) => localStorage.setItem('user', user), JSON.stringify(founder));
  await page.goto('/subcontractor/bront-forms');
  await expect(page.locator('#complianceScore, #scoreVerdict')).toHaveText(['0', 'Non-Compliant']);
  await card(page, 'Daily Activity Briefing').click();
  await expect(page.getByLabel('Operative Name')).toHaveValue('Simone Clarke');
  // Closing without a signature leaves the form incomplete. The card then opens it again, and the
  // count of create requests at the end shows that this began no second submission.
  await page.locator('#closeModal').click();
  await expect(page.getByText('Form Incomplete')).toBeVisible();
  await card(page, 'Daily Activity Briefing').click();
  await press(page, 'Sign & Submit');
  await expectTold(page, 'Please select a signature method');
  await press(page, 'Draw Signature');
  await page.locator('#signatureCanvas').evaluate((pad) => pad.scrollIntoView({ block: 'center' }));
  await drawWithFinger(page.locator('#signatureCanvas'), [0.1, 0.2], [0.5, 0.4], [0.9, 0.2]);
  // The submission exists before it is signed. Its id is needed here because it is part of the
  // address that is made to fail.
  const { id } = dailySubmissions(demo).all().at(-1)!;
  backend.interfere(`POST /api/forms/submissions/${id}/sign`, { status: 500, body: { error: 'Disk full' } });
  await press(page, 'Sign & Submit');
  await expectTold(page, 'Error signing form: Disk full');
  // The drawing is still there after the failure, so a second press is enough and signs the same
  // submission.
  await press(page, 'Sign & Submit');
  await expect(page.locator('#completedCount')).toHaveText('1');
  await expect(page.locator('#formModal')).toBeHidden();
  expect(dailySubmissions(demo).get(id)).toMatchObject({ status: 'completed', incomplete_warnings: 1 });
  expect(backend.requests.filter((request) => request.endsWith('/create'))).toHaveLength(1);

  // The way of signing is still chosen from the form before, or the message would ask for a
  // method. The drawing is gone, though, and has to be made anew.
  await card(page, 'Ladder Inspection').click();
  await press(page, 'Sign & Submit');
  await expectTold(page, 'Please draw your signature');
});

test('the assistant recommends forms for the work, and marks the answer that it shows in place of none', async ({
  page,
  backend,
}) => {
  const request = 'POST /api/form-recommendations/quick-analyze';
  await page.goto('/subcontractor/user-profile-ai-assistant');
  await press(page, 'Analyze & Recommend');
  await expectTold(page, '❌ Please enter both Site ID and Work Description');
  await page.locator('#aiWorkDescription').fill('Enter a manhole');
  await press(page, 'Analyze & Recommend');
  // An answer without recommendations is told in words, so that an empty result does not look like
  // a failure to load.
  await page.getByRole('tab', { name: /Insights/ }).click();
  await expect(page.getByRole('tabpanel')).toHaveText(
    'No rule knows this work. Ask your safety adviser which forms it needs.',
  );
  await page.locator('#aiWorkDescription').fill('Pour the ground floor slab');
  await press(page, 'Analyze & Recommend');
  await expect(page.locator('.formCard')).toHaveAttribute('href', formAddress('concretePour'));

  backend.interfere(request, { status: 500, body: { success: false, error: 'Busy' } });
  await press(page, 'Analyze & Recommend');
  await expect(page.getByRole('alert')).toHaveText('❌ Error: Busy');
  // The failed request reports its error but leaves the earlier analysis in place.
  await expect(page.locator('#assistant-analysis-panel')).toContainText('WET CEMENT');

  // The reply claims success, but its one recommendation has nothing beyond an id. The page falls
  // back to its demo data, and has to say so and mark it as a sample.
  backend.interfere(request, {
    status: 200,
    body: { success: true, data: { recommendations: [{ form_id: 'ISO-1' }] } },
  });
  await press(page, 'Analyze & Recommend');
  await expect(page.getByRole('tabpanel')).toContainText(/Using demo data instead\.\s*Sample data/);
  await expect(page.locator('.counters b')).toHaveText(['2', '1', '0', '3']);
});
