import { sitesOf } from '../../local/areas/sites/records.ts';
import { workFolder } from '../../local/place.ts';
import { serveTogether } from '../../local/serve.ts';
import { expect, signIn, test } from '../fixtures.ts';

test('pages from one origin sign in, read, save and chat at a backend on another', async ({
  browser,
  backend,
  baseURL,
  demo,
}) => {
  const pagesOnly = await serveTogether({ ...backend, answers: () => false }, `${workFolder}/dist`, 0);
  const context = await browser.newContext({ baseURL: pagesOnly.address });
  await context.addInitScript((base) => void (window.BRONTAVEL_API = base), baseURL);
  const page = await context.newPage();

  await page.goto(`/login?next=${encodeURIComponent('/subcontractor/site-profile?site_pk=1')}`);
  await signIn(page, 'site.manager@demo.example');
  await page.waitForURL('**/site-profile?*');
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Deansgate Basement');
  await page.getByLabel('Site name').fill('Saved across origins');
  await expect(page.locator('#saveToast')).toHaveText(/^Saved at/);
  expect(sitesOf(demo).get(1)?.site_name).toBe('Saved across origins');

  await page.goto('/chat');
  expect(await page.evaluate(() => window.API_CONFIG.CHATBOT_API_URL)).toBe(`${baseURL}/chat-service/chat`);

  await context.close();
  pagesOnly.server.close();
});
