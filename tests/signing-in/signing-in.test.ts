import type { Page } from '@playwright/test';
import { demoEmail, demoPassword, demoRoles } from '../../local/demo.ts';
import { accountByEmail, accounts, addPerson, userByEmail, users } from '../../local/people.ts';
import { codeAt } from '../../local/areas/signing-in/totp.ts';
import { roleRoutes } from '../../src/runtime/roles.ts';
import { expect, signIn, test } from '../fixtures.ts';

const pathOf = (page: Page) => new URL(page.url()).pathname + new URL(page.url()).search;

for (const role of demoRoles) {
  test(`${role} signs in and begins at home`, async ({ page }) => {
    await page.goto('/login');
    await signIn(page, demoEmail(role));
    await page.waitForURL(`**${roleRoutes[role]}`, { waitUntil: 'commit' });
  });
}

test('pressed before its script has arrived, the button signs in once it has', async ({ page, backend }) => {
  let release = () => {};
  const held = new Promise<void>((resolve) => (release = resolve));
  await page.route('**/_astro/login*.js', async (route) => {
    await held;
    await route.continue();
  });
  await page.goto('/login?next=%2Fforms-library', { waitUntil: 'commit' });
  const before = backend.requests.length;
  await signIn(page, demoEmail('operative'));
  expect(pathOf(page)).toBe('/login?next=%2Fforms-library');
  expect(backend.requests.slice(before).filter((request) => request.startsWith('POST'))).toEqual([]);
  release();
  await page.waitForURL('**/forms-library');
});

test('a refusal says why and leaves what was typed', async ({ page, backend }) => {
  await page.goto('/login');
  await signIn(page, 'nobody@demo.example', 'wrong');
  await expect(page.getByRole('alert')).toHaveText('Incorrect email or password. Please try again.');
  await expect(page.getByLabel('Email Address')).toHaveValue('nobody@demo.example');

  for (const trouble of [{ status: 500 }, { status: 200, body: '<html>' }, { cut: true }]) {
    backend.interfere('POST /api/auth/login-check', trouble);
    await signIn(page, demoEmail('buyer'));
    await expect(page.getByRole('alert')).toHaveText('Login failed. Please check your credentials.');
    await expect(page.getByRole('button', { name: 'Sign In' })).toBeEnabled();
  }
});

test('a sign-in library that did not arrive is asked for again', async ({ page }) => {
  await page.route('**/_astro/hosted*.js', (route) => route.abort());
  await page.goto('/login');
  await signIn(page, demoEmail('buyer'));
  await expect(page.getByRole('alert')).toHaveText('Network error. Please check your internet connection.');
  await page.unroute('**/_astro/hosted*.js');
  await page.getByRole('button', { name: 'Sign In' }).click();
  await page.waitForURL(`**${roleRoutes.buyer}`);
});

test('a browser that keeps nothing is told so instead of being asked again and again', async ({ page }) => {
  await page.addInitScript(() => {
    Storage.prototype.setItem = () => {
      throw new DOMException('full', 'QuotaExceededError');
    };
  });
  await page.goto('/login');
  await signIn(page, demoEmail('operative'));
  await expect(page.getByRole('alert')).toContainText('cannot keep you signed in');
});

test('a director outside the allowed list is signed out again', async ({ page, backend }) => {
  const director = { company_id: 'NORTHGATE', email: 'other.director@demo.example', contact_name: 'Olga' };
  addPerson(backend.store, { ...director, role: 'director' }, demoPassword);
  await page.goto('/login');
  await signIn(page, director.email);
  await expect(page.getByRole('alert')).toHaveText('This email is not authorized for the directors portal.');
  const left = await page.evaluate(() => Object.keys(localStorage).filter((key) => /token|firebase/i.test(key)));
  expect(left).toEqual([]);
});

test.describe('the code sent to the phone', () => {
  test.beforeEach(async ({ page, backend }) => {
    const person = { company_id: 'NORTHGATE', contact_name: 'Ned', role: 'qs', two_step: true } as const;
    const email = `ned.${Date.now()}@demo.example`;
    addPerson(backend.store, { ...person, email, mobile: '07700 900789' }, demoPassword);
    await page.goto('/login?next=%2Fsites');
    await signIn(page, email);
    await page.waitForURL('**/2fa-verify?next=%2Fsites');
    await expect(page.getByText('Code sent to *******0789')).toBeVisible();
  });

  const sentCode = (messages: { text: string }[]) => /\d{6}/.exec(messages.at(-1)!.text)![0];

  test('opens the page that asked, and is sent once', async ({ page, backend }) => {
    const token = await page.evaluate(() => localStorage.getItem('firebaseIdToken'));
    const headers = { Authorization: `Bearer ${token}` };
    expect((await page.request.get('/api/users/me', { headers })).status()).toBe(401);

    await page.getByLabel('Digit 1 of 6').pressSequentially('1');
    await page.getByLabel('Digit 2 of 6').pressSequentially('x');
    await expect(page.getByLabel('Digit 2 of 6')).toHaveValue('');
    await page.getByLabel('Digit 1 of 6').focus();
    const before = backend.requests.length;
    await page.keyboard.type(sentCode(backend.messages));
    await page.keyboard.press('Enter');
    await page.waitForURL('**/sites');
    expect(backend.requests.slice(before).filter((request) => request === 'POST /api/2fa/verify')).toHaveLength(1);
    expect((await page.request.get('/api/users/me', { headers })).status()).toBe(200);
  });

  test('can be pasted, and refused', async ({ page, backend }) => {
    const paste = (text: string) =>
      page.getByLabel('Digit 3 of 6').evaluate((box, pasted) => {
        const clipboardData = new DataTransfer();
        clipboardData.setData('text', pasted);
        box.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
      }, text);
    const code = sentCode(backend.messages);
    await paste(code === '111111' ? '222222' : '111111');
    await expect(page.getByRole('alert')).toHaveText('That code is not right. Please try again.');
    await expect(page.getByLabel('Digit 1 of 6')).toHaveValue('');
    await paste(`${code.slice(0, 3)}-${code.slice(3)} `);
    await page.waitForURL('**/sites');
  });
});

test('after a code that could not be sent, another can be asked for', async ({ page, signInAs, backend }) => {
  const user = await signInAs(userByEmail(backend.store, 'two.step@demo.example')!);
  users(backend.store).change(user.id, { two_step_passed: '' });
  backend.interfere('POST /api/2fa/send-code', { status: 502, body: '<html>' });
  await page.goto('/2fa-verify');
  await expect(page.getByRole('alert')).toHaveText('Network error. Please try again.');
  await page.getByRole('button', { name: 'Resend Code' }).click();
  await expect(page.getByText('Code sent to *******0456')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Resend Code' })).toBeDisabled();
  await expect(page.getByText(/Resend available in 5\ds/)).toBeVisible();
});

test('a forgotten password is replaced through the e-mailed link', async ({ page, backend }) => {
  const { email } = addPerson(
    backend.store,
    { company_id: 'NORTHGATE', email: 'forgot@demo.example', role: 'buyer', contact_name: 'Fay' },
    'forgotten',
  );
  await page.clock.install();
  await page.goto(`/forgot-password?email=${email}`);
  await page.getByRole('button', { name: 'Send Reset Instructions' }).click();
  await expect(page.getByRole('alert')).toContainText('If an account exists for that email');
  const link = /http\S+/.exec(backend.messages.findLast(({ to }) => to === email)!.text)![0];

  // A failure right after a success is not covered by the hint that was to follow it.
  backend.interfere('POST /identitytoolkit.googleapis.com/v1/accounts:sendOobCode', { status: 500 });
  backend.interfere('POST /api/auth/reset-password', { status: 500, body: { message: 'The mail server is down' } });
  await page.getByRole('button', { name: 'Send Reset Instructions' }).click();
  await expect(page.getByRole('alert')).toHaveText('The mail server is down');
  await page.clock.fastForward(4000);
  await expect(page.getByRole('alert')).toHaveText('The mail server is down');

  await page.goto(link);
  await page.getByLabel('New password').fill('remembered');
  await page.getByRole('button', { name: 'Save password' }).click();
  await page.getByRole('link', { name: 'Sign in' }).click();
  await signIn(page, email, 'remembered');
  await page.waitForURL(`**${roleRoutes.buyer}`);
});

test('a new director sets up an account with an authenticator app', async ({ page, backend }) => {
  await page.goto('/director/setup?token=demonstration');
  const [password, again] = [page.getByLabel('Password *', { exact: true }), page.getByLabel('Confirm Password *')];
  await page.getByLabel('Email Address *').fill(' New.Director@demo.example ');
  await password.fill('eleven char');
  await again.fill('eleven char');
  await page.getByRole('button', { name: 'Continue' }).click();
  await expect(page.getByRole('alert')).toHaveText('Password must be at least 12 characters');
  await password.fill('twelve chars');
  await again.fill('twelve chars');
  await page.getByRole('button', { name: 'Continue' }).click();

  await expect(page.getByRole('img', { name: 'QR code' })).toBeVisible();
  const secret = await page.locator('#secretKeyDisplay').innerText();
  const field = page.getByLabel('Enter 6-digit code from app *');
  await field.fill(codeAt(secret, 0));
  await page.getByRole('button', { name: 'Verify' }).click();
  await expect(page.getByRole('alert')).toHaveText('Invalid code. Please try again.');
  await expect(field).toHaveValue('');
  await field.evaluate(
    (target, text) => {
      const clipboardData = new DataTransfer();
      clipboardData.setData('text', text);
      target.dispatchEvent(new ClipboardEvent('paste', { clipboardData, cancelable: true }));
    },
    codeAt(secret).replace(/^.../, '$& '),
  );
  await page.getByRole('button', { name: 'Verify' }).click();
  await page.getByRole('link', { name: 'Go to Accounts Login' }).click();
  await signIn(page, 'new.director@demo.example', 'twelve chars');
  await page.waitForURL(`**${roleRoutes.director}`);
  expect(accountByEmail(backend.store, 'new.director@demo.example')).toBeDefined();
});

test('a director’s reset link works once', async ({ page, backend }) => {
  const account = accountByEmail(backend.store, demoEmail('director'))!;
  await page.goto('/director/reset?token=demonstration');
  await page.getByLabel('New Password', { exact: true }).fill('a longer password');
  await page.getByLabel('Confirm New Password').fill('a longer password');
  await page.getByRole('button', { name: 'Update Password' }).click();
  await page.waitForURL('**/login');
  expect(accounts(backend.store).get(account.id)?.password).not.toBe(account.password);
});

test('the directors’ older sign-in opens the console, and only when it is asked for', async ({ page }) => {
  await page.goto('/directors/accounts-login');
  await page.waitForURL('**/login');
  await page.goto('/directors/accounts-login?legacy=1');
  await signIn(page, demoEmail('buyer'));
  await expect(page.getByRole('alert')).toContainText('not authorized as a director');
  await signIn(page, demoEmail('director'));
  await page.waitForURL(`**${roleRoutes.director}`);
});

test('a page with a form of its own signs in through the older script', async ({ page }) => {
  await page.goto('/404');
  await page.setContent(`<form id="loginForm"><input id="loginEmail"><input id="loginPassword"><button>Go</button></form>
    <p id="loginMsg"></p>`);
  await page.addScriptTag({ url: '/js/login.js' });
  await page.getByRole('button', { name: 'Go' }).click();
  await expect(page.getByText('Please enter both email and password.')).toBeVisible();
  await page.locator('#loginEmail').fill(demoEmail('architect'));
  await page.locator('#loginPassword').fill(demoPassword);
  await page.getByRole('button', { name: 'Go' }).click();
  await page.waitForURL(`**${roleRoutes.architect}`);
});

test('a password that was begun before the scripts arrived keeps its end', async ({ page }) => {
  const { promise: isWanted, resolve: letThrough } = Promise.withResolvers<void>();
  await page.route('**/_astro/*.js', (route) => isWanted.then(() => route.continue()));
  await page.goto('/login', { waitUntil: 'commit' });
  const password = page.locator('input[type="password"]');
  await password.pressSequentially('demon');
  letThrough();
  await expect(page.getByRole('button', { name: 'Show password' })).toBeVisible();
  await page.keyboard.type('stration');
  await expect(password).toHaveValue('demonstration');
});
