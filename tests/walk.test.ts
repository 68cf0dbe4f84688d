/*
 * Plays one long story twice, at two screen sizes, with four visitors whose steps build on one
 * another. The order is binding: the invitations need the company, the site's operative has to
 * have joined, and the induction and signature need what the manager has issued. What passes
 * between visitors goes by hand, as a mailed link, a downloaded file or an induction link. Page
 * errors and refused requests of all four gather in one list, which must be empty at the end.
 */
import type { Browser, BrowserContextOptions, Page } from '@playwright/test';
import type { Backend } from '../local/backend.ts';
import { demoEmail, demoPassword } from '../local/demo.ts';
import { answerDialog, expect, pointAtBackend, pressAction, pressExactly, test } from './fixtures.ts';
import { sign } from './forms/inspections.ts';
import { wearWatch } from './havs/watch.ts';
import { fill, linkSentTo, logIn, password } from './people/steps.ts';

/**
 * A new company's first day, through all areas. Nothing is seeded and no record is read: everybody has a browser of
 * their own, and knows only what the screens and their messages tell them.
 */

const max = { name: 'Max Reed', email: 'max@elm.example', role: 'Site Manager' };
const pat = { name: 'Pat Stone', email: 'pat@elm.example', role: 'Site Operative' };

for (const [size, viewport] of Object.entries({
  'on phones': { width: 390, height: 844 },
  'at desks': { width: 1280, height: 800 },
})) {
  test(`a new company’s first day, ${size}`, async ({ browser, backend, baseURL }) => {
    // Four visitors act one after another in a single test, which takes far longer than the usual
    // limit allows.
    test.setTimeout(180_000);
    const faults: string[] = [];
    const arrive = () => newVisitor(browser, { baseURL, viewport }, faults);
    const [owner, manager, operative, director] = [await arrive(), await arrive(), await arrive(), await arrive()];

    await test.step('a stranger registers a company, sets it up and invites two people', async () => {
      await registerCompany(owner);
      await setUpCompany(owner);
      await invite(owner, max, pat);
      await join(manager, backend, max);
      await join(operative, backend, pat);
    });

    // `test.step` hands back what its function returns, so the link made by the manager reaches
    // the operative's step.
    const inductionCode = await test.step('the manager opens a site and issues its RAMS', async () => {
      await createSite(manager);
      await buildRams(manager);
      // The inner call runs first: the file is fetched from the drive, and its path is then given
      // to the upload.
      await issueRams(manager, await fetchRamsFromDrive(manager));
      return makeInductionCode(manager);
    });

    await test.step('the operative goes to work', async () => {
      await takeInduction(operative, inductionCode);
      await signRams(operative);
      await inspectLadderOffline(await openLadderForm(operative));
      await reportHazard(operative);
      await workWithBreaker(operative);
    });

    await test.step('the manager sees all of it', () => seeTheDay(manager));
    await test.step('the director sees the company', () => seeCompany(director));
    // Comparing with an empty list, and not just its length, puts the messages themselves into the
    // failure report.
    expect(faults).toEqual([]);
    for (const page of [owner, manager, operative, director]) await page.context().close();
  });
}

async function newVisitor(browser: Browser, options: BrowserContextOptions, faults: string[]) {
  // A context has its own cookies and storage, so one visitor's sign-in doesn't replace another's.
  const context = await browser.newContext(options);
  await pointAtBackend(context, options.baseURL!);
  context.setDefaultTimeout(20_000);
  // Listening on the context and not on one page also covers the popups opened later, such as the
  // RAMS viewer and the ladder form.
  context.on('weberror', (failure) => faults.push(failure.error().message));
  // Statuses up to 401 pass; anything above is noted. A 404 becomes "404: " and the address, while
  // a 400 or 401 leaves no entry.
  context.on('response', (reply) => reply.status() > 401 && faults.push(`${reply.status()}: ${reply.url()}`));
  return context.newPage();
}

/**
 * Finds the text anywhere in the row and ignores case, so a person can be looked up by name on one
 * screen and by e-mail on another.
 */
const row = (page: Page, name: string) => page.getByRole('row').filter({ hasText: name });
const openTab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true }).click();

/** A press before the scripts have run would be lost. */
async function follow(page: Page, pressing: Promise<void>) {
  // The press is already under way when it is passed in, but the wait is set in the same turn,
  // before any event can be handled. Callers must therefore not await the press themselves.
  await Promise.all([page.waitForEvent('load'), pressing]);
}

/** By the navigation, which on a phone is behind the bar's button. */
async function goTo(page: Page, name: string) {
  const menu = page.getByRole('button', { name: 'Menu', exact: true });
  // `isVisible` answers at once without waiting, so the page must have loaded before. At desk
  // width the button doesn't show and the link is pressed directly.
  if (await menu.isVisible()) await menu.click();
  await follow(page, page.locator('#bvNavigation').getByRole('link', { name, exact: true }).click());
}

async function openSite(page: Page, tab: string) {
  await goTo(page, 'Sites & Locations');
  await follow(page, pressAction(row(page, 'Elm Yard'), 'Site Profile'));
  // Proves that the right site's page is open before a tab is pressed on it.
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Elm Yard');
  await openTab(page, tab);
}

async function registerCompany(page: Page) {
  await page.goto('/register');
  await follow(page, page.getByRole('link', { name: 'Multi-site tracking' }).click());
  await fill(page, {
    'Company Name *': 'Elm Civils',
    'Company Email *': 'olive@elm.example',
    'Mobile Number *': '07700 900100',
    'Contact Name *': 'Olive Elm',
    'Company Address *': '1 Elm Row, Leeds',
    'Password *': password,
    'Confirm Password *': password,
  });
  // Not wrapped in `follow`, because a dialog has to be answered before the page moves on.
  await pressExactly(page, 'Create company account');
  await answerDialog(page, true);
  await page.waitForURL('/subcontractor/onboarding-wizard');
}

async function setUpCompany(page: Page) {
  await page.getByLabel('Address Line 1').fill('1 Elm Row');
  await page.getByLabel('County').fill('West Yorkshire');
  await page.getByLabel('Post Code').fill('LS1 6EN');
  await page.getByLabel('Accounts Email').fill('accounts@elm.example');
  // Runs for steps 1 to 4, so four presses lead from the first step of the wizard to the fifth,
  // which has the dashboard button.
  for (let step = 1; step < 5; step++) await pressExactly(page, 'Next →');
  await follow(page, page.getByRole('button', { name: 'Go to Dashboard' }).click());
  await expect(page.getByText('Company: Elm Civils')).toBeVisible();
}

async function invite(page: Page, ...people: (typeof max)[]) {
  await goTo(page, 'Users');
  // The owner is the only user so far. Waiting for the count also shows that the list has loaded
  // before the form is filled.
  await expect(page.getByText('1 user', { exact: true })).toBeVisible();
  for (const { name, email, role } of people) {
    await fill(page, { 'Full name': name, Email: email });
    await page.getByLabel('Role', { exact: true }).selectOption(role);
    await pressExactly(page, 'Send invite');
    // One form serves both people, so the first invitation must be confirmed before its fields are
    // overwritten.
    await expect(page.getByText(`Invite delivered to ${email}`)).toBeVisible();
  }
}

async function join(page: Page, backend: Backend, { email }: typeof max) {
  // The link comes from the message sent to this address, so `invite` must have run before.
  await page.goto(linkSentTo(backend, email));
  await fill(page, { Password: password });
  await pressExactly(page, 'Create & join company');
  // The two roles may land on different dashboards, so only the end of the address is checked.
  await page.waitForURL(/-dashboard$/);
}

async function createSite(page: Page) {
  await goTo(page, 'Safety Hub');
  await follow(page, page.getByRole('link', { name: 'Create a site' }).click());
  await page.getByLabel('Site Name').fill('Elm Yard');
  await page.getByLabel('Address line 1').fill('5 Boar Lane');
  await page.getByLabel('Postcode').fill('LS1 6EN');
  // Nobody types a latitude: the page finds it from the address. The form is sent once it is
  // there.
  await expect(page.getByLabel('Latitude')).not.toHaveValue('');
  await pressExactly(page, 'Create Site + ISO Folders');
  await answerDialog(page, true);

  await openSite(page, 'Operatives');
  // Pat must have joined the company by now. Being on this site is also what the later steps count
  // on when they look for his name.
  await page.getByLabel('User email').fill(pat.email);
  await page.getByRole('button', { name: 'Add operative' }).last().click();
  await expect(page.getByText('Role: operative')).toBeVisible();
}

async function buildRams(page: Page) {
  await goTo(page, 'RAMS Builder');
  // The operative is expected to be ticked already, without a press here.
  await expect(page.getByRole('checkbox', { name: pat.name })).toBeChecked();
  await page.getByLabel('Title (optional)').fill('Duct laying');
  await page.getByLabel('Scope of works').fill('Lay ducts in the north trench');
  await page.getByRole('button', { name: 'Generate RAMS' }).click();
  await expect(page.getByText('Done. Saved into Kestrelbox.')).toBeVisible();
}

async function fetchRamsFromDrive(page: Page) {
  await goTo(page, 'Kestrelbox');
  // Three levels, one inside the other, so the order counts. Each click waits until its row
  // appears, which it does once the folder above has opened.
  for (const folder of [/Elm Yard/, /HEALTH & SAFETY/, /^DIR RAMS/]) {
    await page.getByRole('row', { name: folder }).getByRole('button', { name: 'Open' }).click();
  }
  const [download] = await Promise.all([
    page.waitForEvent('download'),
    pressAction(row(page, 'Duct laying.html'), 'Download'),
  ]);
  // The output folder belongs to the running test, so the phone and desk runs don't overwrite each
  // other's file.
  const file = test.info().outputPath(download.suggestedFilename());
  await download.saveAs(file);
  return file;
}

async function issueRams(page: Page, file: string) {
  await openSite(page, 'Safety');
  await pressExactly(page, 'Issue RAMS');
  await answerDialog(page, 'Duct laying');
  // A locator looks the row up afresh at each use, so it stays good when the table is redrawn
  // after an upload or an assignment.
  const rams = row(page, 'Duct laying');
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), pressAction(rams, 'Upload / attach')]);
  await chooser.setFiles(file);
  await expect(page.getByText('Attachment uploaded.')).toBeVisible();

  const [viewer] = await Promise.all([page.waitForEvent('popup'), pressAction(rams, 'View RAMS')]);
  // This is the scope typed in `buildRams`, so the text has come through the drive, the download
  // and the upload.
  await expect(viewer.frameLocator('iframe').getByText('Lay ducts in the north trench')).toBeVisible();
  await viewer.close();

  await pressAction(rams, 'Assign to operatives');
  await page.getByRole('checkbox', { name: pat.name }).check();
  await answerDialog(page, true);
  await expect(rams).toContainText('ISSUED');
}

async function makeInductionCode(page: Page) {
  // Switches the tab without opening the site, and so relies on `issueRams` having left the
  // manager on the site's page.
  await openTab(page, 'Inductions');
  await expect(row(page, pat.name)).toContainText('Not inducted');
  await pressExactly(page, 'Create QR invite link');
  await expect(page.getByText('Invite created.')).toBeVisible();
  return page.getByLabel('Induction link').inputValue();
}

async function takeInduction(page: Page, code: string) {
  await page.goto(code);
  // `all()` below takes the checkboxes present at that moment and doesn't wait for more, so the
  // page has to be ready first.
  await expect(page.locator('#status')).toContainText('Ready');
  await page.getByLabel('Your full name').fill(pat.name);
  await page.getByLabel('Signature name').fill(pat.name);
  for (const item of await page.getByRole('checkbox').all()) await item.check();
  await pressExactly(page, 'Complete Induction');
  await expect(page.locator('#status')).toContainText('you can now proceed to work');
  // Goes back to where the operative was before the link, since the next step starts from the
  // navigation there.
  await page.goBack();
}

async function signRams(page: Page) {
  await goTo(page, 'Signatures');
  // The link is there because the manager assigned the RAMS to this operative; its name carries
  // the title given on issuing.
  await follow(page, page.getByRole('link', { name: 'Sign now: Duct laying' }).click());
  await expect(page.getByLabel('Full Name *')).toHaveValue(pat.name);
  await sign(page, 'signatureCanvas');
  await follow(page, pressExactly(page, 'Submit'));
  await expect(page.getByText('1 signed today')).toBeVisible();
}

async function openLadderForm(page: Page) {
  await goTo(page, 'Inspections');
  const ladder = page.getByRole('article').filter({ hasText: 'Ladder Inspection' });
  // The form opens in a window of its own. It is returned, while the operative's first page stays
  // open for the steps that follow.
  const [form] = await Promise.all([
    page.waitForEvent('popup'),
    ladder.getByRole('link', { name: 'Fill Out Online' }).click(),
  ]);
  return form;
}

async function inspectLadderOffline(page: Page) {
  // Done while still online: the choice waits until the new site is in the list, which could no
  // longer arrive once the connection is cut.
  await page.getByLabel('Location / Site').selectOption('Elm Yard');

  // Applies to the whole context, so the operative's other page is offline too until the
  // connection is restored below.
  await page.context().setOffline(true);
  await page.getByLabel('What type of ladder?').fill('Step ladder');
  await fill(page, { 'I.D': 'No 1' });
  await page.getByLabel('Inspected by').fill(pat.name);
  // With a pass on each check, the manager's activity log can later say "no failed checks".
  for (const pass of await page.locator('.check').getByText('Pass', { exact: true }).all()) await pass.click();
  await page.getByLabel('Overall Condition').selectOption('Acceptable');
  await page.getByLabel('Quarantine ladder?').selectOption('No');
  await sign(page);
  await pressExactly(page, 'Submit Inspection');
  await answerDialog(page, true);
  await expect(page.getByText('Queue: 1')).toBeVisible();

  await page.context().setOffline(false);
  // Nothing is pressed after the connection returns: the waiting inspection has to go out by
  // itself, taking the queue from 1 to 0.
  await expect(page.getByText('Queue: 0')).toBeVisible();
  await page.close();
}

async function reportHazard(page: Page) {
  await goTo(page, 'Report a hazard');
  // Type and location together form the line that the manager looks for at the end, "Hazard
  // Spotted: Gate 2".
  await page.getByLabel('Incident Type').selectOption('Hazard Spotted');
  await page.getByLabel('Location').fill('Gate 2');
  await page.getByLabel('Description').fill('The trench has no barrier.');
  await pressExactly(page, 'Submit Safety Report');
  await expect(page.getByText('submitted successfully')).toBeVisible();
}

/** Half an hour with it is above the action value and below the limit. */
async function workWithBreaker(page: Page) {
  const watch = await wearWatch(page);
  await watch.connect('Breaker, 10 kg');
  // Counted in seconds: 30 * 60 is 1800, the half hour named above.
  await watch.work(30 * 60);
  // Asks the watch again and again, as the warning may come a little after the work is done.
  await expect.poll(watch.told).toContain('WARN');
}

async function seeTheDay(page: Page) {
  await openSite(page, 'Inductions');
  // Has to be exact: a plain text search ignores case and accepts parts, so "Not inducted" would
  // pass as well.
  await expect(row(page, pat.email).getByText('Inducted', { exact: true })).toBeVisible();
  await openTab(page, 'Safety');
  await pressAction(row(page, 'Duct laying'), 'View signatures');
  await expect(page.getByText('1 assigned · 1 signed · 0 outstanding')).toBeVisible();
  await openTab(page, 'Activity log');
  await expect(page.getByRole('tabpanel').getByText('Ladder Inspection came in: no failed checks')).toBeVisible();

  await goTo(page, 'HAVS Dashboard');
  // The manager's side of the operative's half hour: the watch said "WARN", and the dashboard
  // shows "AMBER" for the same exposure.
  await expect(row(page, pat.email)).toContainText('AMBER');
  await goTo(page, 'Hazards & Actions');
  await expect(page.frameLocator('iframe').getByText('Hazard Spotted: Gate 2')).toBeVisible();
}

async function seeCompany(page: Page) {
  await page.goto('/login');
  // The director comes in with a demo account, not by invitation, and sees the new company from
  // outside it.
  await follow(page, logIn(page, demoEmail('director'), demoPassword));
  await page.getByRole('main').getByRole('button', { name: 'Companies' }).click();
  await expect(row(page, 'Elm Civils')).toContainText('olive@elm.example');
}
