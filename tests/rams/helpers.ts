import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import { smallPicture } from '../files.ts';

export const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).last().click();

export const photo = (name = 'yard.png') => smallPicture(name);

/** Signs a page out if any of it runs with the page's rights. */
export const hostileMarkup = `<img src="x" onerror="localStorage.clear()"><script>localStorage.clear()</script><a href="javascript:localStorage.clear()">More</a><form><input></form><style>body{display:none}</style>`;

export const isSignedIn = (page: Page) => page.evaluate(() => Boolean(localStorage.firebaseIdToken));

/** Whoever is leaving is asked first, and stays. */
export async function asksBeforeLeaving(page: Page) {
  const question = page.waitForEvent('dialog');
  await page.close({ runBeforeUnload: true });
  await (await question).dismiss();
  // Until the page has heard the answer, the browser drops whatever else would leave it.
  await page.evaluate(() => {});
}

export async function leavesUnasked(page: Page) {
  // A question without an answer would keep the page open.
  page.on('dialog', () => {});
  await Promise.all([page.waitForEvent('close'), page.close({ runBeforeUnload: true })]);
}

export async function downloaded(page: Page, button: string | RegExp) {
  const [download] = await Promise.all([page.waitForEvent('download'), press(page, button)]);
  return { name: download.suggestedFilename(), content: readFileSync(await download.path()) };
}

export async function opened(page: Page, button: string | RegExp) {
  const [popup] = await Promise.all([page.waitForEvent('popup'), press(page, button)]);
  return popup;
}
