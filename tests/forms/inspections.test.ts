/*
 * Plays the inspection forms through in the browser, from the first answer to the record that
 * comes out. Records that were sent are read from the backend's store, and those kept on the
 * device from the queue in local storage; both are read once, so a test first waits for the page
 * to say that sending or saving is over. Replies of the backend are held back or replaced by
 * failures to reach the moments between a press and its answer. Dialogs have to be answered before
 * the next step on the form.
 */
import type { Page } from '@playwright/test';
import { assignments } from '../../local/areas/forms/forms.ts';
import { submissions } from '../../local/areas/forms/records.ts';
import { sitesOf } from '../../local/areas/sites/records.ts';
import type { Backend } from '../../local/backend.ts';
import { demoCompany } from '../../local/demo.ts';
import { phonePhoto } from '../files.ts';
import { answerDialog, expect, test } from '../fixtures.ts';
import { answer, formPage, keepOnDevice, passes, queuedForms, sign } from './inspections.ts';

/**
 * Takes the last of the demo company's stored submissions. The store is read directly and at once;
 * with nothing stored, reading the record throws and the test fails.
 */
const lastReceived = (backend: Backend) =>
  submissions({ store: backend.store, company: demoCompany }).all().at(-1)!.record;

/** Sites come with the device when nobody is signed in or there is no signal. */
async function open(page: Page, name: string, query = '') {
  // Local storage belongs to the origin of the open page, so the form has to be opened before
  // sites can be put there.
  await page.goto(formPage(name) + query);
  await keepOnDevice(page, 'sitesData', [{ name: 'Mill Lane' }]);
  // The first load ran without the sites. Loading again lets the form start with them in place,
  // and the query survives because it is part of the address.
  await page.reload();
  await page.getByLabel('Location / Site').selectOption('Mill Lane');
}

// Nobody signs in: company, operative and assignment reach the form through the query of its
// address alone, and must come back in the record.
test('an operative without an account inspects a tower from the code on it', async ({ page, backend, demo }) => {
  const assignment = assignments(demo).first({ form_id: 'FORM_002' })!;
  const { company_id = '', operative_id = '', assignment_id = '' } = assignment;
  const query = new URLSearchParams({ company_id, operative_id, assignment_id, dashboard_url: '/operative/x' });
  await open(page, 'form-002-alloy-tower-inspection-checklist', `?${query}`);
  await expect(page.locator('body')).toHaveClass(/template-light/);

  // The spaces around the name are deliberate. The record is expected to hold "Ann Lee" without
  // them.
  await page.getByLabel('Inspected by').fill('  Ann Lee ');
  // Seven answers, one for each check: three written out and four passes. The second is the
  // failure, hence nth(1) below and any_fail in the record.
  await answer(page, ['Pass', 'Fail', 'N/A', ...passes(4)]);
  const failed = page.locator('.check').nth(1);
  await failed.getByLabel('Explanation (optional)').fill('Brace missing');
  // The second file is named as a JPEG but holds a single byte, so it cannot be decoded.
  const pictures = [
    await phonePhoto(page, 'brace.jpg'),
    { name: 'broken.jpg', mimeType: 'image/jpeg', buffer: Buffer.of(1) },
  ];
  // The unreadable file goes first, to show that it does not keep the good one behind it from
  // being added.
  await failed.getByLabel('Add photos').setInputFiles([pictures[1]!, pictures[0]!]);
  await expect(page.getByRole('dialog')).toContainText('no readable picture: broken.jpg');
  await answerDialog(page, true);
  await page.getByLabel('Description of Defect / Close-out').fill('Brace missing on lift 2');
  await page.getByLabel('Priority').selectOption('critical');
  await page.getByRole('button', { name: 'Add Defect' }).click();
  await page.getByLabel('Signer Full Name').fill('Ann Lee');
  await page.getByLabel(/^Role/).selectOption('operative');

  // Pressed once without a signature, which must be refused, and again after signing. The answers
  // given before the refusal are not entered a second time, so they have to outlast it.
  await page.getByRole('button', { name: 'Submit Inspection' }).click();
  await expect(page.getByRole('dialog')).toContainText('Please sign with your finger/stylus before submitting.');
  await answerDialog(page, true);
  await sign(page);
  await page.getByRole('button', { name: 'Submit Inspection' }).click();
  await expect(page.getByRole('dialog')).toContainText('Form submitted successfully!');
  await answerDialog(page, true);

  const record = lastReceived(backend);
  // toMatchObject ignores further keys of an object but wants lists of equal length, so exactly
  // one defect may be there, with empty photos and docs.
  expect(record).toMatchObject({
    form_id: 'FORM_002',
    ref_no: expect.stringMatching(/^BV-F002-\d{12}$/),
    assignment: { company_id, operative_id, assignment_id, dashboard_url: '/operative/x' },
    fields: { location: 'Mill Lane', inspected_by: 'Ann Lee' },
    defects: [{ equipment_no: '', description: 'Brace missing on lift 2', priority: 'critical', photos: [], docs: [] }],
    flags: { any_fail: true, any_critical_defect: true },
  });
  const checks = record.checks as { result: string; photos: { name: string; dataUrl: string }[] }[];
  expect(checks.map(({ result }) => result)).toEqual(['pass', 'fail', 'na', 'pass', 'pass', 'pass', 'pass']);
  expect(checks[1]!.photos.map(({ name }) => name)).toEqual(['brace.jpg']);
  // The stored picture is decoded in the browser to learn its real size. It must come out at 1400
  // by 1050, which is 4:3, since 1400 × 3 / 4 = 1050.
  const size = await page.evaluate(async (source) => {
    const picture = new Image();
    picture.src = source;
    await picture.decode();
    return [picture.naturalWidth, picture.naturalHeight];
  }, checks[1]!.photos[0]!.dataUrl);
  expect(size).toEqual([1400, 1050]);

  // The next tower starts from an empty form with the same assignment.
  await expect(page.getByText('Defect 2')).toBeHidden();
  await expect(page.getByLabel('Inspected by')).toHaveValue('');
  await expect(page.locator('#signature_dataurl')).toHaveValue('');
  // Reset fields and kept fields are told apart here: name, signature, defect and pictures go,
  // while the assignment from the address stays, so the next submission needs no new scan of the
  // code.
  await expect(page.locator('#assignment_id')).toHaveValue(assignment_id);
  await expect(page.getByText('it can only be saved as a draft')).toBeHidden();
  await expect(page.locator('.thumbnails img')).toHaveCount(0);
});

// The form is opened without a query and without signing in, so there is no assignment to be had.
// No signature is drawn either, yet the dialog has to name assignment_id. The queue must stay
// empty: a refused submission is not quietly kept for later.
test('an inspection without its assignment can only be kept as a draft', async ({ page }) => {
  await open(page, 'form-003-basic-scaffold-tube-and-fittings-inspection');
  await expect(page.getByText('it can only be saved as a draft')).toBeVisible();
  await page.getByLabel('Inspected by').fill('Ann Lee');
  await answer(page, passes(10));
  await page.getByLabel('Signer Full Name').fill('Ann Lee');
  await page.getByLabel(/^Role/).selectOption('supervisor');
  await page.getByRole('button', { name: 'Submit Inspection' }).click();
  await expect(page.getByRole('dialog')).toContainText('(assignment_id missing)');
  expect(await queuedForms(page)).toEqual([]);
});

test('a lifting register made without a signal is sent when it returns', async ({
  page,
  context,
  signInAs,
  backend,
}) => {
  await signInAs('operative');
  await open(page, 'form-006-register-of-crane-lifting-equipment');
  // One press makes two items, because the register starts with one. The loop fills "Item 1" with
  // CS-0 and "Item 2" with CS-1.
  await page.getByRole('button', { name: 'Add Item' }).click();
  for (const [index, description] of ['Chain sling, red tag', 'Shackle 3.25 t'].entries()) {
    const item = page.getByRole('group', { name: `Item ${index + 1}` });
    await item.getByLabel('Description').fill(description);
    await item.getByLabel('ID No').fill(`CS-${index}`);
    await item.getByLabel('LOLER Cert Start Date').fill('2026-01-01');
    await item.getByLabel('LOLER Cert End Date').fill('2026-06-30');
    await item.getByLabel('Status').selectOption('onsite');
    // Chosen after Status, because a "no" is what changes the status. The second item goes from
    // onsite to quarantined, and setting Status last would undo that.
    await item.getByLabel('Inspection Satisfactory').selectOption(index === 1 ? 'no' : 'yes');
  }
  await expect(page.getByText('AI assist: set Status to Quarantined (Inspection = No).')).toBeVisible();
  await page.getByLabel('Inspected by').fill('Ann Lee');
  await page.getByLabel(/^Role/).selectOption('supervisor');
  await sign(page);
  await context.setOffline(true);
  // The page must have noticed the lost connection before the register is submitted, or it would
  // take the other path and try to send.
  await expect(page.getByText('Offline', { exact: true })).toBeVisible();
  await page.getByRole('button', { name: 'Submit Register' }).click();
  await expect(page.getByRole('dialog')).toContainText('Offline. Saved and will sync when online.');
  await answerDialog(page, true);
  await expect(page.getByText('Queue: 1')).toBeVisible();
  await context.setOffline(false);
  // An empty queue tells that the register has left the device, which lastReceived needs because
  // it does not wait.
  await expect(page.getByText('Queue: 0')).toBeVisible();
  const register = lastReceived(backend).register as { description: string; status: string }[];
  expect(register.map(({ description, status }) => [description, status])).toEqual([
    ['Chain sling, red tag', 'onsite'],
    ['Shackle 3.25 t', 'quarantined'],
  ]);
});

test('a quarantined ladder without a defect is questioned', async ({ page, signInAs, backend }) => {
  await signInAs('operative');
  await open(page, 'form-004-ladder-inspection');
  await page.getByLabel('What type of ladder?').fill('Step ladder');
  await page.getByLabel('I.D', { exact: true }).fill('No 1');
  await page.getByLabel('Inspected by').fill('Ann Lee');
  // All five checks pass, so any_fail stays false and the quarantine below can only stem from the
  // overall condition.
  await answer(page, passes(5));
  await page.getByLabel('Overall Condition').selectOption('unacceptable');
  await expect(page.getByText('Quarantine Selected:')).toBeVisible();
  // The "no" takes the notice away, but the unacceptable condition still counts: the dialog asks
  // about the quarantine all the same, and the record carries quarantined: true.
  await page.getByLabel('Quarantine ladder?').selectOption('no');
  await expect(page.getByText('Quarantine Selected:')).toBeHidden();
  await sign(page);

  // Forgets the requests made while the form was opened and filled in, so that the check below
  // speaks of this one press.
  backend.requests.length = 0;
  await page.getByRole('button', { name: 'Submit Inspection' }).click();
  await expect(page.getByRole('dialog')).toContainText('Quarantine selected but no defect logged. Submit anyway?');
  await answerDialog(page, false);
  expect(backend.requests).not.toContain('POST /api/save-form');
  // The reply is kept back until release, which leaves time to look at the form while it is
  // sending. It then arrives as a 502 with HTML in place of JSON, and the form has to treat that
  // as a lost connection.
  const sending = backend.hold('POST /api/save-form', { status: 502, body: '<html>Bad gateway</html>' });
  await page.getByRole('button', { name: 'Submit Inspection' }).click();
  await answerDialog(page, true);
  // What is typed while the record is on its way would be in no record.
  await expect(page.locator('#form004')).toHaveJSProperty('inert', true);
  // Nor does a draft of it go out beside it.
  await page.getByRole('button', { name: 'Save Draft' }).click();
  sending.release();
  await expect(page.getByRole('dialog')).toContainText('Connection issue. Saved offline and will sync when online.');
  await answerDialog(page, true);
  // Exactly one record may be queued. A second would be the draft that was asked for during the
  // sending.
  const [record, ...others] = await queuedForms(page);
  expect(others).toEqual([]);
  // The two declaration fields were never typed into here; they take over the chosen site and the
  // name of the inspector.
  expect(record).toMatchObject({
    fields: { decl_location: 'Mill Lane', decl_name: 'Ann Lee' },
    flags: { any_fail: false, quarantined: true },
  });
  // Unlike after a successful submission, the answers stay on the form, and it can be edited
  // again.
  await expect(page.getByLabel('I.D', { exact: true })).toHaveValue('No 1');
  await expect(page.locator('#form004')).toHaveJSProperty('inert', false);
});

test('notes on one inspection do not end up in the next', async ({ page, signInAs, backend }) => {
  await signInAs('operative');
  await page.goto(formPage('form-002-alloy-tower-inspection-checklist'));
  // Keeps the reply away until the form has been reset, so that it arrives for an inspection that
  // is no longer there.
  const notes = backend.hold('POST /api/ai/defect-summary');
  const write = page.getByRole('button', { name: 'AI Notes' });
  await write.click();
  await page.getByRole('button', { name: 'Reset' }).click();
  await answerDialog(page, true);
  notes.release();
  // Once the button is no longer busy, the late reply has been dealt with. Without this wait the
  // field would be found empty before the reply had a chance to write into it.
  await expect(write).not.toHaveAttribute('aria-busy');
  await expect(page.getByLabel('AI / Notes (optional)')).toHaveValue('');
});

test('a week of lift checks carries the days that stand above them', async ({ page, signInAs }) => {
  await signInAs('operative');
  await page.goto(formPage('form-005-mewp-daily-weekly-service-checks'));
  // On a phone, ticks go to the day that is chosen here.
  await expect(page.locator('.columns :checked')).toBeInViewport({ ratio: 1 });
  // The days are counted back from the chosen date, whatever weekday it falls on. 8 January 2025
  // is a Wednesday, yet it becomes the Sun column, and Mon lies six days before it: 8 − 6 = 2,
  // shown as 02/01.
  await page.getByLabel('Date Week Ending').fill('2025-01-08');
  await page.getByRole('radio', { name: 'Mon 02/01' }).check();
  const tyres = page.getByRole('row', { name: 'Are all tyres' });
  await tyres.getByRole('checkbox', { name: 'Mon' }).check();
  await page.getByLabel('Defect / Close-out').fill('Slow leak');
  await page.getByRole('button', { name: 'AI Notes' }).click();
  await expect(page.getByText('AI notes added.')).toBeVisible();
  await expect(page.getByLabel('AI / Notes (optional)')).toHaveValue(/Slow leak/);
  await page.getByRole('button', { name: 'Save Draft' }).click();
  await expect(page.getByText('Queue: 1')).toBeVisible();
  const [draft] = await queuedForms(page);
  expect(draft!.week).toMatchObject({ week_ending: '2025-01-08', mon: '2025-01-02', sun: '2025-01-08' });
  // The ticks are keyed "Mon" while the dates of the week are keyed "mon". Filtering all rows, and
  // not just looking at the ticked one, shows that no other row received the tick.
  const ticked = (draft!.weekly as { index: number; ticks: Record<string, boolean> }[]).filter(
    ({ ticks }) => ticks.Mon,
  );
  expect(ticked.map(({ index }) => index)).toEqual([2]);
});

test('sites that could not be loaded are asked for again', async ({ page, signInAs, backend }) => {
  await signInAs('operative');
  // The failure has to meet the first load of the list. The Sync below gets the real sites, which
  // the page can offer without being reloaded.
  backend.interfere('GET /api/sites/list', { status: 502, body: '<html>Bad gateway</html>' });
  await page.goto(formPage('form-004-ladder-inspection'));
  await expect(page.getByText('The sites could not be loaded.')).toBeVisible();
  await page.getByRole('button', { name: 'Sync' }).click();
  await page.getByLabel('Location / Site').selectOption('Deansgate Basement');
  await expect(page.getByText('The sites could not be loaded.')).toBeHidden();
});

test('a form that stays open learns a site’s new name, and tells two sites of one name apart', async ({
  page,
  signInAs,
  demo,
}) => {
  await signInAs('site_manager');
  await page.goto(formPage('form-004-ladder-inspection'));
  const sites = page.getByLabel('Location / Site');
  const [first, second] = sitesOf(demo).all();
  await sites.selectOption(first!.site_name);
  // Both sites are renamed in the store behind the open page, which learns of it through Sync
  // alone.
  for (const { id } of [first!, second!]) sitesOf(demo).change(id, { site_name: 'Station Road' });
  await page.getByRole('button', { name: 'Sync' }).click();
  // The choice follows the site and not its name. As two sites now share one name, the site_id is
  // added in brackets to tell them apart.
  await expect(sites).toHaveValue(`Station Road (${first!.site_id})`);
  await expect(sites.getByText(/Station Road/)).toHaveCount(2);
  // The old name must not linger as an option of its own beside the new one.
  await expect(sites.getByText(first!.site_name)).toHaveCount(0);
});

test('a sheet that was opened on Friday is begun on Monday', async ({ page }) => {
  // Set before the page is opened, so that its first dates are those of Friday, 3 January 2025.
  await page.clock.setFixedTime('2025-01-03T15:00');
  await page.goto(formPage('form-005-mewp-daily-weekly-service-checks'));
  await expect(page.getByRole('radio', { name: 'Fri 03/01' })).toBeChecked();
  // The page stays open while the clock moves to Monday. Typing into the untouched sheet is what
  // brings its dates up to date: the week now ends on Sunday, 6 + 6 = 12 January.
  await page.clock.setFixedTime('2025-01-06T07:40');
  await page.getByLabel('Inspected by').fill('Ann Lee');
  await expect(page.getByLabel('Date Week Ending')).toHaveValue('2025-01-12');
  await expect(page.getByLabel('Inspection Date')).toHaveValue('2025-01-06');
  await expect(page.getByRole('radio', { name: 'Mon 06/01' })).toBeChecked();
  // What somebody has chosen stays.
  await page.getByRole('button', { name: 'Reset' }).click();
  await answerDialog(page, true);
  // Entered by hand this time. The clock then moves on to Tuesday the 7th and typing starts, but a
  // date that somebody entered is not replaced, although it lies in the past.
  await page.getByLabel('Date Week Ending').fill('2025-01-05');
  await page.clock.setFixedTime('2025-01-07T07:40');
  await page.getByLabel('Inspected by').fill('Ann Lee');
  await expect(page.getByLabel('Date Week Ending')).toHaveValue('2025-01-05');
});

test('a failed tool is taken out of use, and the last row stays', async ({ page }) => {
  await page.goto(formPage('form-011-puwer-register'));
  // Choosing a result suggests an action. "Yes" without defects gives none, and with a defect
  // noted it leaves the action open; "no" turns none into quarantine but respects an action as
  // strong as dispose.
  const suggested = [
    { action: '', defects: '', result: 'yes', becomes: 'none' },
    { action: '', defects: 'Worn disc', result: 'yes', becomes: '' },
    { action: 'none', defects: '', result: 'no', becomes: 'quarantine' },
    { action: 'dispose', defects: '', result: 'no', becomes: 'dispose' },
  ];
  const result = page.getByLabel('Inspection Satisfactory (Y/N)');
  const action = page.getByLabel('Remedial Action');
  const defects = page.getByLabel('Details of Found Defects');
  for (const { becomes, ...row } of suggested) {
    // The result is emptied first and chosen last, since its choice triggers the suggestion. An
    // action or defect entered after it would not be taken into account.
    await result.selectOption('');
    await action.selectOption(row.action);
    await defects.fill(row.defects);
    await result.selectOption(row.result);
    await expect(action).toHaveValue(becomes);
  }
  // The last round ended with a "no" and no defect described, so the cursor waits in the field
  // that needs filling.
  await expect(defects).toBeFocused();
  await page.getByRole('button', { name: 'Remove' }).click();
  await expect(page.getByRole('dialog')).toContainText('At least one tool row must remain.');
});

test('a later pick of photos replaces one that is still being reduced', async ({ page }) => {
  await page.goto(formPage('form-011-puwer-register'));
  // Matches both wordings, so the locator still finds the input when its label changes from Add to
  // Replace.
  const picker = page.getByLabel(/^(Add|Replace) photos$/);
  const [first, second, third] = [
    await phonePhoto(page, '1.jpg'),
    await phonePhoto(page, '2.jpg'),
    await phonePhoto(page, '3.jpg'),
  ];
  // The second pick follows without waiting for the pictures of the first, which are then still
  // being worked on. The three pictures were made beforehand to keep this gap short.
  await picker.setInputFiles([first, second]);
  await picker.setInputFiles([third]);
  // Pressed at once: the draft waits for the picture.
  await page.getByRole('button', { name: 'Save Draft' }).click();
  await expect(page.getByText('Queue: 1')).toBeVisible();
  const [draft] = await queuedForms(page);
  // Lists are compared with their length: one photo, the third, and no trace of the first two,
  // even if their reduction ends later.
  expect(draft!.register).toMatchObject([{ photos: [{ name: '3.jpg' }] }]);
  await expect(page.locator('.thumbnails img')).toHaveCount(1);
  await page.getByTitle('Tap to enlarge').click();
  await expect(page.getByRole('dialog', { name: 'Photo' }).getByRole('img')).toBeVisible();
});

test('Back never leaves the site for an address from the link', async ({ page, baseURL, signInAs }) => {
  await signInAs('operative');
  await page.goto(formPage('form-004-ladder-inspection'));
  // %09 is a tab. Browsers drop tabs from an address, so this one reads as //evil.example, which
  // names another host although it begins with a single slash.
  await page.goto(`${formPage('form-004-ladder-inspection')}?dashboard_url=/%09/evil.example`);
  await page.getByRole('button', { name: 'Back' }).click();
  await expect(page).not.toHaveURL(/evil/);
  // A plain path on the same site is followed, which shows that dashboard_url is not simply
  // ignored.
  await page.goto(`${formPage('form-004-ladder-inspection')}?dashboard_url=/operative/operative-dashboard`);
  await page.getByRole('button', { name: 'Close' }).click();
  await expect(page).toHaveURL(`${baseURL}/operative/operative-dashboard`);
});
