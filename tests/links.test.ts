import { readFileSync } from 'node:fs';
import { workFolder } from '../local/place.ts';
import { expect, test } from './fixtures.ts';

const homeScreens = [
  '/subcontractor/subcontractor-dashboard',
  '/operative/operative-dashboard',
  '/operative/operative-onboarding',
  '/field',
  '/contractor/contractor-dashboard',
  '/contractor/contractor-projects',
  '/supplier/supplier-dashboard',
  '/supplier/supplier-invoices',
  '/supplier/supplier-stock',
  '/architect/architect-dashboard',
  '/architect/architect-designs',
  '/operative-dashboard',
  '/operative/user-profile',
  '/operative/user-settings',
  '/dashboard',
  '/subcontractor-portal-dashboard',
];

test('every link of the home screens leads somewhere', async ({ request, baseURL }) => {
  const dead: string[] = [];
  const answered = new Map<string, boolean>();
  for (const screen of homeScreens) {
    const page = readFileSync(`${workFolder}/dist${screen}.html`, 'utf8');
    const links = [...page.matchAll(/<a\b[^>]*\bhref="([^"]*)"/g)].map(([, address = '']) => address);
    for (const link of links) {
      const { pathname, hash } = new URL(link.replaceAll('&amp;', '&'), baseURL + screen);
      if (pathname === screen) {
        if (hash && !page.includes(`id="${hash.slice(1)}"`)) dead.push(`${screen}: ${link}`);
        continue;
      }
      if (!answered.has(pathname)) answered.set(pathname, (await request.get(pathname)).ok());
      if (!answered.get(pathname)) dead.push(`${screen}: ${link}`);
    }
  }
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
