import type { Page } from '@playwright/test';
import type { Backend } from '../../local/backend.ts';
import { signIn } from '../fixtures.ts';

export const password = 'Gravel & sand 42 ';

export async function fill(page: Page, fields: Record<string, string>) {
  for (const [label, value] of Object.entries(fields)) {
    await page.getByLabel(label, { exact: true }).and(page.locator(':visible:not([type=checkbox])')).fill(value);
  }
}

/** The link in the last message to that address or number. */
export const linkSentTo = ({ messages }: Backend, to: string) =>
  /http\S+/.exec(messages.findLast((message) => message.to === to)!.text)![0];

export const timesAsked = ({ requests }: Backend, request: string) =>
  requests.filter((asked) => asked === request).length;

/** Leaves the browser as that of somebody who has never been here. */
export async function becomeStranger(page: Page) {
  await page.goto('/images/logo.svg');
  await page.evaluate(() => localStorage.clear());
}

export const logIn = (page: Page, email: string, typed = password) => signIn(page, email, typed);
