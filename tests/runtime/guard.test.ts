/*
 * Puts the browser into a broken state, opens a guarded screen and checks where the person ends
 * up. `signInAs` prepares the session: `token` sets the state of the stored token, and `hosted`
 * adds a session at the hosted service from which a new token can be had. With such a session the
 * screen opens in place; without one the sign-in page appears, carrying the way back. The later
 * tests hold or replay renewals around a logout, where the order of steps is the point.
 */
import { accountByEmail, accounts, addPerson } from '../../local/people.ts';
import { expect, signIn, test } from '../fixtures.ts';

/** What becomes of a person whose session, network or browser is not in order. */

const screen = '/subcontractor/site-profile?site_pk=1';
/**
 * The address is encoded whole, so that its own `?site_pk=1` stays part of `next`: the value ends
 * in `site-profile%3Fsite_pk%3D1`.
 */
const signInPage = `/login?next=${encodeURIComponent(screen)}`;
const renewal = 'POST /securetoken.googleapis.com/v1/token';

test('an expired or missing token is renewed in place, once for the whole page', async ({
  page,
  signInAs,
  backend,
}) => {
  await signInAs('site_manager', { token: 'expired', hosted: true });
  const stored = () => page.evaluate(() => localStorage.getItem('firebaseIdToken'));
  // Remembers how long the log is now, so that requests made while signing in are not counted as
  // renewals.
  const before = backend.requests.length;
  await page.goto(screen);
  await expect(page.locator('#bvHeaderUser')).toHaveText('site.manager@demo.example');
  await expect(page.locator('#dashUpdated')).toHaveText(/\d/);
  expect(page.url()).toContain(screen);
  // The middle part of a token holds its claims as base64 JSON.
  const claims = JSON.parse(atob((await stored())!.split('.')[1]!));
  // `exp` counts seconds and `Date.now()` milliseconds, hence the factor of 1000.
  expect(claims.exp * 1000).toBeGreaterThan(Date.now());
  // The library renews an outdated token when it wakes up, and once more because the guard insists.
  expect(backend.requests.slice(before).filter((request) => request === renewal).length).toBeLessThanOrEqual(2);

  await signInAs('site_manager', { token: 'none', hosted: true });
  await page.goto(screen);
  await expect(page.locator('#bvHeaderUser')).toHaveText('site.manager@demo.example');
});

test('whoever has no session left is asked to sign in, and comes back', async ({ page, signInAs, backend }) => {
  // None of these has a hosted session behind it, so there is nothing to renew from, whatever the
  // stored token looks like.
  for (const token of ['none', 'garbage', 'expired'] as const) {
    await signInAs('site_manager', { token });
    await page.goto(screen);
    await page.waitForURL(`**${signInPage}`);
  }
  const person = { company_id: 'NORTHGATE', email: 'gone@demo.example', contact_name: 'Gus' };
  const user = addPerson(backend.store, { ...person, role: 'site_manager' }, 'irrelevant');
  await signInAs(user, { hosted: true });
  // The account goes after the sign-in, not before: the browser must still hold a hosted session
  // whose account no longer exists.
  accounts(backend.store).remove(accountByEmail(backend.store, user.email)!.id);
  await page.goto(screen);
  await page.waitForURL(`**${signInPage}`);
});

test('a backend that fails shows the sign-in page with a way back', async ({ page, signInAs, backend }) => {
  // Three ways to fail: an error status, a success whose body is not JSON, and a connection that
  // breaks off.
  for (const trouble of [{ status: 500 }, { status: 200, body: '<html>' }, { cut: true }]) {
    await signInAs('site_manager');
    backend.interfere('GET /api/users/me', trouble);
    await page.goto(screen);
    await page.waitForURL(`**${signInPage}`);
    // A usable button also shows that the page has settled there and was not sent back to the
    // failing screen.
    await expect(page.getByRole('button', { name: 'Sign In' })).toBeEnabled();
  }
});

test('a page stays open through a gap in the signal', async ({ page, context, signInAs }) => {
  await signInAs('site_manager');
  await page.goto(screen);
  await context.setOffline(true);
  // Not awaited here, so that the check begins without a signal and ends after it has returned.
  const guarded = page.evaluate(() => window.BVRequireRole!(['site_manager']));
  // Without a connection the answer is null; it neither throws nor sends the person to the sign-in
  // page.
  expect(await page.evaluate(() => window.BVAuth!.loadMe())).toBeNull();
  await context.setOffline(false);
  await guarded;
  expect(await page.evaluate(() => window.BVAuth!.getLastMe()?.user?.role)).toBe('site_manager');
  expect(page.url()).toContain(screen);
});

test('a browser without storage ends on the sign-in page, not in a loop', async ({ page, signInAs }) => {
  await signInAs('site_manager');
  // Runs before the page's own scripts on each load. The getters throw as soon as the storage is
  // touched, not just when it is read or written.
  await page.addInitScript(() => {
    const refuse = {
      get: () => {
        throw new DOMException('denied', 'SecurityError');
      },
    };
    Object.defineProperty(window, 'localStorage', refuse);
    Object.defineProperty(window, 'sessionStorage', refuse);
  });
  await page.goto(screen);
  await page.waitForURL(`**${signInPage}`);
  await expect(page.getByRole('button', { name: 'Sign In' })).toBeEnabled();
});

test('who does not belong on a screen is sent home', async ({ page, signInAs }) => {
  await signInAs('supplier');
  await page.goto(screen);
  await page.waitForURL('**/supplier/supplier-dashboard');
  const operative = await signInAs('operative');
  // The mark is set after signing in, and it sends an operative to the onboarding page instead of
  // a dashboard.
  await page.evaluate(() => localStorage.setItem('needsOnboarding', '1'));
  expect(operative.role).toBe('operative');
  await page.goto(screen);
  await page.waitForURL('**/operative/operative-onboarding');
});

test('signing out also ends the hosted sign-in', async ({ page, signInAs }) => {
  await signInAs('site_manager', { hosted: true });
  await page.goto('/logout');
  // Waits until the logout page has moved on by itself; going elsewhere sooner could cut its work
  // short.
  await page.waitForURL((url) => url.pathname !== '/logout');
  await page.goto(screen);
  // A hosted session that had survived would have renewed the token and opened the screen.
  await page.waitForURL(`**${signInPage}`);
});

test('the back button shows nobody a page from before the sign-out', async ({ page, signInAs }) => {
  await signInAs('supplier');
  await page.goto('/supplier/supplier-invoices');
  await page.evaluate(() => {
    localStorage.clear();
    // `persisted` tells the page that it came back from the browser's back-forward cache, where it
    // is shown again without loading. The cleared storage stands for the sign-out in between.
    dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true }));
  });
  await expect(page).toHaveURL(/\/login\?next=/);
});

test('signing in does not wait for a backend that hangs', async ({ page, backend }) => {
  // The request is held and not released, so signing in must get by without the configuration
  // within twelve seconds.
  backend.hold('GET /api/public/firebase-config');
  await page.goto('/login');
  await signIn(page, 'buyer@demo.example');
  await page.waitForURL('**/subcontractor/subcontractor-dashboard', { timeout: 12_000 });
});

test('a window that is closed in the middle of a renewal does not undo a logout', async ({ page, signInAs }) => {
  await signInAs('site_manager', { hosted: true });
  await page.goto('/404');
  // Copies the library's entry, key and value, while the session is alive. Written back after the
  // logout, it must not open the screen again.
  const hosted = await page.evaluate(() => Object.entries(localStorage).find(([key]) => key.startsWith('firebase:'))!);
  await page.goto('/logout');
  await page.waitForURL((url) => url.pathname !== '/logout');
  // What the other window's library does when its answer comes.
  await page.evaluate((entry) => localStorage.setItem(...entry), hosted);
  await page.goto(screen);
  await page.waitForURL(`**${signInPage}`);

  await signIn(page, 'site.manager@demo.example');
  await page.waitForURL(`**${screen}`);
  // With the token gone, the reload can succeed only through a renewal. The earlier logout must
  // not block it once the password has been given.
  await page.evaluate(() => localStorage.removeItem('firebaseIdToken'));
  await page.reload();
  await expect(page.locator('#dashUpdated'), 'renewed again after the password').toHaveText(/\d/);
});

test('the menu is the same on a page without a guard', async ({ page, signInAs }) => {
  await signInAs('site_manager');
  await page.setViewportSize({ width: 1280, height: 800 });
  const menuOf = async (address: string) => {
    await page.goto(address);
    // Waits until the page has stopped hiding its content; before that, visible links could be
    // missing from the list.
    await expect(page.locator('#bvHiddenAtFirst')).toHaveCount(0);
    return page.locator('.bv-nav a:visible').allInnerTexts();
  };
  const unguarded = await menuOf('/admin/quality-inspection-dashboard');
  expect(unguarded).toEqual(await menuOf('/subcontractor/subcontractor-dashboard'));
});

test('a renewal that ends after a logout signs nobody in again', async ({ page, context, signInAs, backend }) => {
  await signInAs('site_manager', { token: 'expired', hosted: true });
  // The hold must be in place before the page opens, or the renewal could slip through before the
  // other tab has logged out.
  const renewing = backend.hold(renewal);
  await page.goto(screen);
  await renewing.arrived;
  const otherTab = await context.newPage();
  await otherTab.goto('/logout');
  await otherTab.waitForURL((url) => url.pathname !== '/logout');
  renewing.release();
  await page.waitForURL('**/login*');
  // The prefix covers both the library's `firebase:` entries and `firebaseIdToken`.
  expect(await page.evaluate(() => Object.keys(localStorage).filter((key) => key.startsWith('firebase')))).toEqual([]);
});
