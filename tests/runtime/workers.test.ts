import type { Page } from '@playwright/test';
import { expect, test } from '../fixtures.ts';

const registrations = (page: Page) =>
  page.evaluate(async () => (await navigator.serviceWorker.getRegistrations()).length);

async function underPortalWorker(page: Page) {
  await page.goto('/404');
  await page.evaluate(async () => {
    const { installing } = await navigator.serviceWorker.register('/subcontractor/sw.js');
    await new Promise<void>((resolve) =>
      installing?.addEventListener('statechange', () => installing.state === 'activated' && resolve()),
    );
  });
}

test('the digital forms page opens without a signal, with its styles and scripts', async ({ page, context }) => {
  await page.goto('/forms-digital');
  await page.evaluate(() => navigator.serviceWorker.ready);
  await context.setOffline(true);
  const lost: string[] = [];
  page.on('requestfailed', (request) => lost.push(request.url()));
  await page.reload();
  await expect(page.getByRole('heading', { name: 'Digital Forms Library' })).toBeVisible();
  await expect(page.getByRole('article').filter({ hasText: 'Ladder Inspection' })).toHaveCSS('display', 'flex');
  expect(await page.evaluate(() => typeof window.RUNTIME_CONFIG)).toBe('object');
  expect(lost).toEqual([]);
});

test('the start of the site removes its workers and stays out of the history', async ({ page }) => {
  await page.goto('/forms-digital');
  await page.evaluate(() => navigator.serviceWorker.ready);
  await page.goto('/', { waitUntil: 'commit' });
  await page.waitForURL('/field/index');
  await expect.poll(() => registrations(page)).toBe(0);
  await page.goBack();
  expect(new URL(page.url()).pathname).toBe('/forms-digital');
});

test('without a signal the portal shows its kept dashboard, and says so when there is none', async ({
  page,
  context,
  signInAs,
}) => {
  await signInAs('site_manager');
  await underPortalWorker(page);
  await context.setOffline(true);
  // The browser's emulation tells a page that a worker answers that it is online.
  await page.addInitScript(() => Object.defineProperty(navigator, 'onLine', { value: false }));
  await page.goto('/subcontractor/sites-hub');
  await expect(page).toHaveTitle(/Dashboard/);
  await page.evaluate(async () => {
    for (const name of await caches.keys()) await caches.delete(name);
  });
  const nothing = await page.goto('/subcontractor/sites-hub');
  expect([nothing?.status(), await page.textContent('body')]).toEqual([503, 'Offline']);
  await expect(page.goto('/login')).rejects.toThrow(/ERR_INTERNET_DISCONNECTED/);
});

test('the portal worker keeps files where there is room, and never an answer of the backend', async ({
  page,
  backend,
  signInAs,
}) => {
  await signInAs('site_manager');
  await underPortalWorker(page);
  await page.goto('/subcontractor/site-profile');
  const asked = (name: string) => backend.requests.filter((request) => request === name).length;
  const before = asked('GET /api/worker-test');
  const stored = await page.evaluate(async () => {
    for (let times = 0; times < 2; times++) {
      await fetch('/api/worker-test');
      await fetch('/images/logo.svg');
    }
    return [await caches.match('/images/logo.svg'), await caches.match('/api/worker-test')].map(Boolean);
  });
  expect([asked('GET /api/worker-test') - before, ...stored]).toEqual([2, true, false]);

  const [worker] = page.context().serviceWorkers();
  await worker!.evaluate(() => {
    Cache.prototype.put = () => Promise.reject(new DOMException('Full', 'QuotaExceededError'));
  });
  expect(await page.evaluate(async () => (await fetch('/images/no-photo.svg')).status)).toBe(200);
});

test('the forms worker hands out nothing of a deployment that a new one has replaced', async ({ page, context }) => {
  await page.goto('/forms-digital');
  await page.waitForFunction(() => navigator.serviceWorker.controller);
  await context.route('**/js/runtime-config.js', (route) =>
    route.fulfill({ contentType: 'text/javascript', body: 'window.RUNTIME_CONFIG = { apiBase: "new" }' }),
  );
  await page.goto('/privacy');
  expect(await page.evaluate(() => window.RUNTIME_CONFIG?.apiBase)).toBe('new');

  await context.route('**/forms-digital', (route) =>
    route.fulfill({ contentType: 'text/html', body: '<title>The new forms</title>' }),
  );
  await page.goto('/forms-digital');
  await expect(page).toHaveTitle('The new forms');
});
