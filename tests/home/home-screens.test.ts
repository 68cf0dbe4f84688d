/*
 * Checks in a browser what people meet after signing in: first-time setup, the field home, the
 * home screen of each role, its figures and checklists, demo mode and logout. Users and their
 * permissions are changed in the backend's store before a page is opened, so that the page loads
 * the new state. Several tests are about order: they hold back one reply until another has arrived
 * or somebody else has signed in, and then look at what the late reply does.
 */
import { demoRoles } from '../../local/demo.ts';
import { users } from '../../local/people.ts';
import { homeScreenOf, type UserRole } from '../../src/runtime/roles.ts';
import { answerDialog, expect, isReadBy, pressExactly, test } from '../fixtures.ts';

test('first-time setup keeps what was typed until the backend has it, and opens the home screen once', async ({
  page,
  backend,
  signInAs,
}) => {
  const person = users(backend.store).first({ email: 'new.starter@demo.example' })!;
  await signInAs(person);
  await page.goto('/operative/operative-dashboard');
  await expect(page).toHaveURL('/operative/operative-onboarding');
  await expect(page.getByLabel('Full name')).toHaveValue('Nia Rees');

  backend.interfere('POST /api/operative/onboarding/complete', { status: 400, body: { error: 'Name is taken' } });
  await page.getByLabel('Full name').fill(' Nia Rees-Hall ');
  // Enter in the name field moves on to the next field instead of sending a half-filled form.
  await page.getByLabel('Full name').press('Enter');
  await expect(page.getByLabel('Mobile')).toBeFocused();
  await page.getByRole('button', { name: 'Finish setup' }).click();
  await expect(page.getByRole('alert')).toHaveText('Name is taken');
  await expect(page.getByLabel('Full name')).toHaveValue(' Nia Rees-Hall ');

  await page.getByRole('button', { name: 'Finish setup' }).dblclick();
  await expect(page).toHaveURL('/operative/operative-dashboard');
  expect(users(backend.store).get(person.id)).toMatchObject({ contact_name: 'Nia Rees-Hall', needs_onboarding: false });
  const sent = backend.requests.filter((request) => request === 'POST /api/operative/onboarding/complete');
  // The refused attempt counts as one and the double click as one more, so a third request would
  // mean that the second click was sent too.
  expect(sent).toHaveLength(2);
});

test('the late end of a setup leaves whoever has signed in since as they are', async ({ page, backend, signInAs }) => {
  await signInAs(users(backend.store).first({ email: 'new.starter@demo.example' })!);
  await page.goto('/operative/operative-onboarding');
  // Held before the click, so that the setup of the first person is still under way when the next
  // one signs in. Its late success may be announced but must not overwrite the stored name of the
  // newcomer.
  const held = backend.hold('POST /api/operative/onboarding/complete');
  await page.getByRole('button', { name: 'Finish setup' }).click();
  const newcomer = await signInAs('site_manager');
  held.release();
  await expect(page.getByText('Setup complete.')).toBeVisible();
  expect(await page.evaluate(() => localStorage.displayName)).toBe(newcomer.contact_name);
});

test('the field home works without signing in', async ({ page }) => {
  await page.goto('/field/index');
  await expect(page.getByText('Not logged in')).toBeVisible();
  await expect(page.getByRole('link', { name: /My Signatures/ })).toContainText('—');
  await pressExactly(page, 'Menu');
  // Counts only visible matches, since the word may be in the page without being shown.
  await expect(page.getByText('Logout').filter({ visible: true })).toHaveCount(0);
});

test('the field home tells who is signed in and how much waits for a signature', async ({
  page,
  backend,
  signInAs,
}) => {
  await signInAs('operative');
  backend.interfere('GET /api/operative/signatures/inbox', {
    status: 200,
    body: { counters: { outstanding_signatures: 3 } },
  });
  await page.goto('/field/index');
  await expect(page.getByText('operative@demo.example • NORTHGATE')).toBeVisible();
  await expect(page.getByText('3 outstanding')).toBeVisible();
  // A reply with status 200 but without success carries no count, so the pill must show a dash,
  // not 0 or the earlier 3.
  backend.interfere('GET /api/operative/signatures/inbox', { status: 200, body: { success: false } });
  const refusal = page.waitForResponse('**/signatures/inbox?*');
  await page.reload();
  // The dash proves something only once the page has read this reply; before that it could be a
  // mere placeholder.
  await isReadBy(page, refusal);
  await expect(page.locator('#sigPill')).toHaveText('—');
  await expect(page.getByRole('link', { name: 'Logout' })).toBeVisible();
});

/** Where each role tries to look in, and the home screen that it finds itself on. */
const portal = ['/operative/operative-dashboard', 'Subcontractor Dashboard'] as const;
const administration = ['/operative/operative-dashboard', 'Brontavel Admin Dashboard'] as const;
/**
 * Being keyed by UserRole, the table must name every role, or the type check fails when one is
 * added. A supplier, for example, tries the contractor's dashboard and has to end up at "Welcome,
 * Supplier".
 */
const visits: Record<UserRole, readonly [foreign: string, heading: string]> = {
  director: ['/operative/operative-dashboard', 'Directors dashboard'],
  admin: administration,
  super_admin: administration,
  platform_admin: administration,
  company_admin: ['/supplier/supplier-dashboard', 'Subcontractor Dashboard'],
  management: ['/contractor/contractor-dashboard', 'Subcontractor Dashboard'],
  contracts_manager: portal,
  qs: portal,
  buyer: portal,
  operative: ['/subcontractor/subcontractor-dashboard', 'Brontavel User Portal'],
  subcontractor: portal,
  contractor: ['/supplier/supplier-orders', 'Operative Dashboard'],
  supplier: ['/contractor/contractor-dashboard', 'Welcome, Supplier'],
  architect: ['/subcontractor/training-cost-forecast', 'Welcome, Architect'],
  site_manager: portal,
  supervisor: portal,
  site_supervisor: portal,
};

// Makes one test per demo role, so a failure names the role and the page it tried.
for (const role of demoRoles) {
  const [foreign, heading] = visits[role];
  test(`${role} is sent home from ${foreign}`, async ({ page, signInAs }) => {
    await signInAs(role, { hosted: true });
    await page.goto(foreign);
    await expect(page).toHaveURL(homeScreenOf(role));
    await expect(page.getByRole('heading', { level: 1 })).toHaveText(heading);
  });
}

test('the portal shows the modules that a user was granted', async ({ page, backend, signInAs }) => {
  const buyer = await signInAs('buyer');
  // The permissions are changed in the store before the navigation, as the page asks for its user
  // when it loads.
  const open = async (permissions: string[]) => {
    users(backend.store).change(buyer.id, { permissions });
    await page.goto('/subcontractor/subcontractor-dashboard');
    await page.getByRole('button', { name: 'Menu' }).click();
  };
  const navigation = page.getByRole('navigation').getByRole('link');
  // These links need no permission. The comparison with a list covers number and order, so one
  // link too many fails as well.
  const forAll = ['Dashboard', 'Insights', 'AI Video Studio', 'Highways Portal', 'Company Profile', 'Kestrelbox'];
  await open([]);
  await expect(navigation).toHaveText(forAll);
  await expect(page.locator('.bv-header a:visible')).toHaveCount(0);
  await open(['rams.*', 'forms.view']);
  // "rams.*" opens both RAMS modules, while "forms.view" opens just the forms; in the header only
  // the forms get a link.
  await expect(navigation.filter({ hasText: /RAMS|Forms/ })).toHaveText([
    'Forms',
    'RAMS Builder',
    'RAMS Review Portal',
  ]);
  await expect(page.locator('.bv-header a:visible')).toHaveText(['🧾 Forms']);
});

test('until the user is known, a screen leaves out what the last one did', async ({ page, backend, signInAs }) => {
  const buyer = await signInAs('buyer');
  const administration = page.getByRole('link', { name: 'Settings Admin' });
  await page.goto('/subcontractor/subcontractor-dashboard');
  await expect(administration).toBeHidden();

  users(backend.store).change(buyer.id, { permissions: ['admin.*'] });
  // The promise runs its callback at once, so the empty function is already replaced by the
  // resolver when the route is set up.
  let letThrough = () => {};
  const isWanted = new Promise<void>((resolve) => (letThrough = resolve));
  await page.route('**/api/users/me', (route) => isWanted.then(() => route.continue()));
  await page.goto('/subcontractor/subcontractor-dashboard');
  // The figures are there while the question about the user still waits. The page has therefore
  // finished that much without showing the new link, which may appear only after the reply.
  await expect(page.locator('#insightsStatus')).toHaveText('Live');
  await expect(administration).toBeHidden();
  letThrough();
  await expect(administration).toBeVisible();
});

test('an expired token is renewed for the figures and the guard, whoever hears of it first', async ({
  page,
  signInAs,
}) => {
  await signInAs('site_manager', { token: 'expired', hosted: true });
  const figures = page.locator('#insightsStatus');
  // Holds back the guard's first question until the figures are live, so the request for the
  // figures is the one that meets the expired token. Later questions pass without delay.
  await page.route(
    '**/api/users/me',
    async (route) => {
      await expect(figures).toHaveText('Live');
      await route.continue();
    },
    { times: 1 },
  );
  // Set up before the visit and limited to successful replies, so a first refusal of the old token
  // does not end the wait.
  const guardKnowsUser = page.waitForResponse((reply) => reply.url().endsWith('/api/users/me') && reply.ok());
  await page.goto('/subcontractor/subcontractor-dashboard');
  await expect(page.getByText('Company: Northgate Groundworks')).toBeVisible();
  await expect(page.getByRole('link', { name: 'Settings Admin' })).toBeHidden();
  await expect(figures).toHaveText('Live');
  // Only after the guard has its user does the unchanged address show that nobody was sent to the
  // sign-in.
  await guardKnowsUser;
  await expect(page).toHaveURL('/subcontractor/subcontractor-dashboard');
});

test('figures that cannot be loaded leave the rest of the home screen, a refusal only the navigation', async ({
  page,
  backend,
  signInAs,
}) => {
  await signInAs('site_manager');
  const insights = 'GET /api/subcontractor/insights';
  // A server error is told with its status and text, and the rest of the screen stays. The 403
  // further down also hides the overview, but leaves the menu usable.
  backend.interfere(insights, { status: 500, body: { error: 'Ledger is locked' }, times: 2 });
  await page.goto('/subcontractor/subcontractor-dashboard');
  await expect(page.getByText('Data load failed (HTTP 500). Ledger is locked')).toBeVisible();
  await expect(page.locator('#insightsStatus')).toHaveText('No data yet');

  backend.interfere(insights, { status: 403 });
  await page.getByRole('button', { name: 'Refresh the insights' }).click();
  await expect(page.getByText('You do not have permission to view this dashboard.')).toBeVisible();
  await expect(page.getByRole('heading', { name: 'Live Overview' })).toBeHidden();
  await page.getByRole('button', { name: 'Menu' }).click();
  await expect(page.getByRole('link', { name: 'Company Profile' })).toBeVisible();
});

test('a contractor sees what the company holds, also when one of the figures fails', async ({
  page,
  backend,
  signInAs,
}) => {
  await signInAs('contractor');
  backend.interfere('GET /api/contractor/onboarding-sessions', { status: 500 });
  await page.goto('/contractor/contractor-dashboard');
  // The pattern asks for counts that start with 1 to 9, so a zero fails.
  await expect(page.getByText(/^Site packs: RAMS [1-9]\d*, Toolbox [1-9]/)).toBeVisible();
  await expect(page.getByText('Connected.')).toBeVisible();
  // The failed request costs only its own figure; the others and the connection message stand.
  await expect(page.locator('#kPeopleInductions')).toHaveText('No data yet.');
  await page.goto('/subcontractor/subcontractor-training?q=Ann+Lee');
  await expect(page.getByRole('heading')).toHaveText('Module not enabled yet');
});

test('ticks of the go-live checklist stay, and show in both lists of the company', async ({
  page,
  backend,
  signInAs,
}) => {
  const permissions = ['admin.*'];
  const contractor = await signInAs('contractor');
  users(backend.store).change(contractor.id, { permissions });
  await page.goto('/contractor/contractor-dashboard');
  await expect(page.locator('#bvChecklistProgress')).toHaveText('0/15');
  await page.getByLabel('Create initial site').check();
  await page.getByText('5) Sign-off + compliance').click();
  await page.getByLabel('Operative can sign/acknowledge successfully').check();
  await expect(page.locator('#bvChecklistProgress')).toHaveText('2/15');

  await signInAs('company_admin');
  // The company profile arrives after the figures, when the page has already gone to the insights.
  // Content that it adds must not push them out of place.
  const held = backend.hold('GET /api/company/profile');
  await page.goto('/subcontractor/subcontractor-dashboard#insights');
  await expect(page.locator('#insightsStatus')).toHaveText('Live');
  held.release();
  // The two ticks of the contractor count in the longer list of the same company: 2 of 15 there, 2
  // of 28 here.
  await expect(page.locator('#bvChecklistProgress')).toHaveText('2/28');
  // The top is measured from the edge of the window, and polled because the page may still be
  // moving.
  const topOfInsights = () => page.locator('#insights').evaluate((card) => card.getBoundingClientRect().top);
  await expect.poll(topOfInsights).toBeLessThan(250);
  await page.getByRole('button', { name: 'Reset' }).click();
  await expect(page.locator('#bvChecklistProgress')).toHaveText('0/28');
});

test('the demonstration feed is filled once and emptied on request', async ({ page, signInAs }) => {
  await signInAs('site_manager');
  await page.goto('/subcontractor/subcontractor-dashboard');
  const counters = page.locator('#kDrafts, #kPending, #kTasks, #kDefects');
  // Filling the feed a second time must give the same counts, not twice as many.
  for (const _time of ['first', 'second']) {
    await page.getByRole('button', { name: 'Seed Demo' }).click();
    await answerDialog(page, true);
    await expect(counters).toHaveText(['0', '1', '1', '1']);
  }
  // Typed in small letters, it still finds EXC-014.
  await page.getByLabel('Search the live feed').fill('exc-014');
  await expect(page.locator('#feed .what')).toHaveText(['Plant: EXC-014 defect']);
  await page.getByRole('button', { name: 'Clear Demo' }).click();
  await answerDialog(page, true);
  await expect(counters).toHaveText(['0', '0', '0', '0']);
});

test('demo mode goes with the visitor from screen to screen until it is left', async ({ page, signInAs }) => {
  await signInAs('supplier');
  // Only the value 1 turns the demo on; "true" does not.
  await page.goto('/supplier/supplier-dashboard?demo=true');
  await expect(page.getByText('DEMO MODE')).toBeHidden();
  await page.goto('/supplier/supplier-dashboard?demo=1&companyId=<b>Acme</b>&tab=x#end');
  await expect(page.getByText('DEMO MODE — company <b>Acme</b> • persona —')).toBeVisible();
  // This address names no company, so the one shown must have been kept from the visit before. Its
  // markup appears as plain text.
  await page.goto('/supplier/supplier-dashboard?demo=1&persona=Buyer&tab=x#end');
  await expect(page.getByText('DEMO MODE — company <b>Acme</b> • persona Buyer')).toBeVisible();
  await page.getByRole('button', { name: 'Exit demo' }).click();
  // Leaving the demo takes its own parameters out of the address but keeps the tab and the
  // fragment.
  await expect(page).toHaveURL('/supplier/supplier-dashboard?tab=x#end');
  await expect(page.getByText('DEMO MODE')).toBeHidden();
});

test('after Logout the home screen asks who is there', async ({ page, signInAs }) => {
  await signInAs('supplier');
  await page.goto('/supplier/supplier-dashboard');
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('link', { name: 'Logout' }).click();
  await answerDialog(page, true);
  await expect(page).toHaveURL('/field/index');
  await page.goto('/supplier/supplier-dashboard');
  await expect(page).toHaveURL(/\/login\?next=/);

  // The message still stands when the next person has signed in.
  await signInAs('supplier');
  await page.goto('/supplier/supplier-dashboard');
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('link', { name: 'Logout' }).click();
  await expect(page.getByRole('dialog')).toBeVisible();
  // Somebody else signs in while the question is open. The late "yes" must not remove the
  // newcomer's data, and it leads to the sign-in page instead of the field home.
  const newcomer = await signInAs('operative');
  await answerDialog(page, true);
  await expect(page).toHaveURL('/login');
  expect(await page.evaluate(() => localStorage.userEmail)).toBe(newcomer.email);
});
