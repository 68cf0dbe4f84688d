/*
 * Lets people of two companies use one browser in turn and checks that forms, site lists and
 * sessions do not cross over. Drafts wait in the browser's storage, so they outlive a change of
 * user, and each must reach the company it was begun for. `signInAs` changes the session under
 * pages that stay open, while `signIn` goes through the sign-in page. The outcome is read on both
 * sides: on the screen, and in the stored submissions of either company.
 */
import type { Page } from '@playwright/test';
import { assignments } from '../../local/areas/forms/forms.ts';
import { sitesOf } from '../../local/areas/sites/records.ts';
import { submissions } from '../../local/areas/forms/records.ts';
import { type SavedUser, users } from '../../local/people.ts';
import type { Reach } from '../../local/store.ts';
import { expect, isReadBy, press, signIn, test } from '../fixtures.ts';
import { formPage } from '../forms/inspections.ts';

const ladder = formPage('form-004-ladder-inspection');
/**
 * Keeps the same store and changes the company alone, so both companies' records can be read from
 * one backend.
 */
const calderOf = ({ store }: Reach): Reach => ({ store, company: 'CALDER' });
/**
 * The demo data must hold a site manager for this company; the `!` hides an absence until the
 * first use.
 */
const rita = ({ store }: Reach): SavedUser => users(store, 'CALDER').first({ role: 'site_manager' })!;
/**
 * The inspector's name serves as a label: each test fills in its own and looks for it in either
 * company.
 */
const inspectors = (reach: Reach) =>
  submissions(reach)
    .all()
    .map(({ record }) => record.fields.inspected_by);

async function keepDraft(page: Page, inspector: string) {
  await page.getByLabel('Inspected by').fill(inspector);
  await press(page, 'Save Draft');
  // Waits until the draft is in the queue, since what follows may leave the page. The count
  // assumes that the queue was empty before.
  await expect(page.getByText('Queue: 1')).toBeVisible();
}

test('an inspection waits for its own company, whose sites the next one is not offered', async ({
  page,
  signInAs,
  demo,
}) => {
  await signInAs('site_manager');
  await page.goto(ladder);
  await expect(page.getByRole('option', { name: 'Deansgate Basement' })).toBeAttached();
  await keepDraft(page, 'For Northgate');

  await page.goto('/login');
  await signIn(page, rita(demo).email);
  await page.waitForURL(/dashboard/);
  await page.goto(ladder);
  await expect(page.getByText('Waiting for another company: 1 form.')).toBeVisible();
  // The newcomer's sync must leave the other company's form where it is.
  await press(page, 'Sync');
  await expect(page.getByRole('option', { name: 'Deansgate Basement' })).toHaveCount(0);

  // Another colleague of the first company is enough. Opening the form sends what waits, without a
  // press on Sync.
  await signInAs('operative');
  await page.goto(ladder);
  await expect(page.getByText('Queue: 0')).toBeVisible();
  expect(inspectors(demo)).toContain('For Northgate');
  expect(inspectors(calderOf(demo))).toEqual([]);
  // After delivery no copy may stay behind in the browser.
  expect(await page.evaluate(() => Object.keys(localStorage).join())).not.toContain('offlineFormFor-');
});

test('whoever has changed to another company is offered its sites alone, also by a form opened directly', async ({
  page,
  signInAs,
  demo,
}) => {
  const { id } = await signInAs('site_manager');
  await page.goto(ladder);
  await expect(page.getByRole('option', { name: 'Deansgate Basement' })).toBeAttached();
  // The account moves in the store while the browser stays signed in, so sites remembered from the
  // first visit are now the wrong ones.
  users(demo.store).change(id, { company_id: 'CALDER' });
  // Copies an existing site under a new number and name, so the new company has one that can be
  // told apart.
  sitesOf(calderOf(demo)).add({ ...sitesOf(demo).all()[0]!, site_id: 'CA-9', site_name: 'Hebden Weir' });
  await page.goto(ladder);
  await expect(page.getByRole('option', { name: 'Hebden Weir' })).toBeAttached();
  await expect(page.getByRole('option', { name: 'Deansgate Basement' })).toHaveCount(0);
});

test('a form that is open while somebody else signs in is kept for the company that began it', async ({
  page,
  context,
  signInAs,
  demo,
}) => {
  await signInAs('site_manager');
  await page.goto(ladder);
  // The page is not loaded again: it still shows the first user's form while the session already
  // belongs to somebody else.
  await signInAs(rita(demo));
  await keepDraft(page, 'Begun earlier');
  await press(page, 'Sync');
  await expect(page.getByText('Somebody else has signed in on this device.').first()).toBeVisible();

  // A second tab shares the storage, so it shows how the waiting form looks to the newcomer.
  const hers = await context.newPage();
  await hers.goto(ladder);
  await expect(hers.getByText('Waiting for another company: 1 form.')).toBeVisible();

  await signInAs('site_manager');
  // The same open page sends again once its own user is back, without a reload.
  await press(page, 'Sync');
  await expect(page.getByText('Queue: 0')).toBeVisible();
  expect(inspectors(demo)).toContain('Begun earlier');
  expect(inspectors(calderOf(demo))).toEqual([]);
});

test('a form from a code reaches its company, whoever signs in afterwards', async ({ page, signInAs, demo }) => {
  const { company_id, assignment_id } = assignments(demo).all()[0]!;
  // Nobody is signed in here; the company and the assignment come from the address alone.
  await page.goto(`${ladder}?${new URLSearchParams({ company_id, assignment_id })}`);
  await keepDraft(page, 'Without an account');
  await signInAs(rita(demo));
  await page.goto(ladder);
  // Sending goes on in the background after the page has opened, so the store is asked repeatedly.
  // The form arrives although the session belongs to another company.
  await expect.poll(() => inspectors(demo)).toContain('Without an account');
  expect(inspectors(calderOf(demo))).toEqual([]);
});

test('an open page sends nothing under another name, and goes on when its user is back', async ({
  page,
  signInAs,
  backend,
  demo,
}) => {
  await signInAs('admin');
  await page.goto('/admin');
  await page.locator('#incidentDescription').fill('Diesel in the drain');
  await signInAs(rita(demo));
  await press(page, 'Submit Report');
  await expect(page.locator('#environmentReportMsg')).toContainText('Somebody else has signed in on this device.');
  // The notice must be in sight without scrolling, wherever on the page the button was pressed.
  await expect(page.locator('.bv-somebodyElse')).toBeInViewport();
  expect(backend.requests).not.toContain('POST /api/environment/report');

  await signInAs('admin');
  await expect(page.locator('.bv-somebodyElse')).toHaveCount(0);
  // The page was not reloaded, so the words typed before the change are still there to be sent.
  await expect(page.locator('#incidentDescription')).toHaveValue('Diesel in the drain');
  await press(page, 'Submit Report');
  await expect(page.locator('#environmentReportMsg')).toContainText('Report submitted!');
});

test('somebody who has only registered, and never seen the sign-in page, is somebody else too', async ({
  page,
  context,
  signInAs,
  demo,
}) => {
  await signInAs('site_manager');
  await page.goto(ladder);
  await expect(page.getByRole('option', { name: 'Deansgate Basement' })).toBeAttached();
  await keepDraft(page, 'For Northgate');
  // The hosted service alone knows the newcomer, and gives a token to whichever page asks.
  await signInAs(rita(demo), { hosted: true, token: 'none' });
  // Removes the remembered address as well, so that the page cannot recognise the newcomer by it.
  await page.evaluate(() => localStorage.removeItem('userEmail'));
  await press(page, 'Sync');
  await expect(page.getByText('Somebody else has signed in on this device.').first()).toBeVisible();

  const hers = await context.newPage();
  await hers.goto(ladder);
  await expect(hers.getByText('Waiting for another company: 1 form.')).toBeVisible();
  expect(inspectors(calderOf(demo))).toEqual([]);
});

test('the back button shows nobody what was loaded for the one before', async ({ page, signInAs, demo }) => {
  await signInAs('company_admin');
  await page.goto('/subcontractor/company-profile');
  await expect(page.getByText('Northgate Groundworks')).toBeVisible();
  await page.goto('/login');
  await signIn(page, rita(demo).email);
  await page.waitForURL(/dashboard/);
  // The first step back leads to the sign-in page, the second to the company profile.
  await page.goBack();
  await page.goBack();
  await expect(page).toHaveURL(/company-profile/);
  // Without this wait the count of zero could pass before the page has had time to show anything.
  await page.waitForLoadState('networkidle');
  await expect(page.getByText('Northgate Groundworks')).toHaveCount(0);
});

test('a late refusal of the former user’s token leaves the newcomer signed in', async ({
  page,
  signInAs,
  backend,
  demo,
}) => {
  await signInAs('site_manager');
  // The refusal is prepared now but held back until the next user has signed in.
  const asked = backend.hold('GET /api/users/me', { status: 401, body: { error: 'Token invalid' } });
  await page.goto('/subcontractor/dashboard');
  await asked.arrived;
  await signInAs(rita(demo));
  // Listening starts before the release, or the response could pass unnoticed.
  const answer = page.waitForResponse(/users\/me/);
  asked.release();
  await isReadBy(page, answer);
  // Both must remain: a page that took the late 401 for its current session would have removed the
  // newcomer's token.
  expect(await page.evaluate(() => [localStorage.userEmail, Boolean(localStorage.firebaseIdToken)])).toEqual([
    rita(demo).email,
    true,
  ]);
});
