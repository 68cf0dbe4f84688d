import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import { answerDialog, expect } from '../fixtures.ts';

export const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).last().click();

/** Reads the message in front and puts it away. */
export async function expectTold(page: Page, text: string | RegExp) {
  await expect(page.getByRole('dialog').last()).toContainText(text);
  await answerDialog(page, true);
}

export const photo = (name = 'yard.png') => ({
  name,
  mimeType: 'image/png',
  buffer: readFileSync('public/images/logo.png'),
});

/** Signs a page out if any of it runs with the page's rights. */
export const hostileMarkup = `<img src="x" onerror="localStorage.clear()"><script>localStorage.clear()</script><a href="javascript:localStorage.clear()">More</a><form><input></form><style>body{display:none}</style>`;

export const isSignedIn = (page: Page) => page.evaluate(() => Boolean(localStorage.firebaseIdToken));

export async function downloaded(page: Page, button: string | RegExp) {
  const [download] = await Promise.all([page.waitForEvent('download'), press(page, button)]);
  return { name: download.suggestedFilename(), content: readFileSync(await download.path()) };
}

export async function opened(page: Page, button: string | RegExp) {
  const [popup] = await Promise.all([page.waitForEvent('popup'), press(page, button)]);
  return popup;
}
