import { readFileSync } from 'node:fs';
import { everyScreen } from './every-screen.ts';
import { expect, test } from './fixtures.ts';

/** Runs in the browser: where a page's links, forms and frames lead, and the places or routes that a link's "#…" can name. */
function waysOut(markup: string) {
  const page = new DOMParser().parseFromString(markup, 'text/html');
  const parts = [page, ...[...page.querySelectorAll('template')].map(({ content }) => content)];
  const all = (attribute: string) =>
    parts.flatMap((part) => [...part.querySelectorAll(`[${attribute}]`)].map((tag) => tag.getAttribute(attribute)!));
  return { targets: ['href', 'action', 'formaction', 'src'].flatMap(all), places: ['id', 'data-route'].flatMap(all) };
}

test('every link, form and frame of every screen leads somewhere', async ({ page, request, baseURL }) => {
  test.slow();
  const screens = new Map<string, ReturnType<typeof waysOut>>();
  for (const { address, file } of everyScreen()) {
    screens.set(address, await page.evaluate(waysOut, readFileSync(file, 'utf8')));
  }

  const answered = new Map<string, boolean>();
  async function leadsSomewhere({ pathname, hash }: URL) {
    if (!answered.has(pathname)) answered.set(pathname, (await request.get(pathname)).ok());
    const places = screens.get(decodeURI(pathname))?.places;
    return answered.get(pathname) && (!hash || places?.includes(hash.slice(1)));
  }

  const dead: string[] = [];
  for (const [address, { targets }] of screens) {
    for (const target of new Set(targets)) {
      const url = new URL(target, baseURL + address);
      if (url.origin !== baseURL) continue;
      if (target === '#' || !(await leadsSomewhere(url))) dead.push(`${address}: ${target}`);
    }
  }
  expect(answered.size).toBeGreaterThan(0);
  expect(dead).toEqual([]);
});

test('an address without a screen leads back to the own home, and a stranger to the sign-in', async ({
  page,
  signInAs,
}) => {
  await page.goto('/no-such-screen');
  await expect(page.getByRole('link', { name: 'Sign in' })).toBeVisible();
  await signInAs('site_manager');
  await page.reload();
  await expect(page.getByRole('link', { name: 'Sign in' })).toBeHidden();
  await page.getByRole('link', { name: 'Go to the start' }).click();
  await expect(page).toHaveURL('/subcontractor/subcontractor-dashboard');
});
