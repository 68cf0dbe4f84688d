import { test as base, type BrowserContext, expect, type Locator, type Page, type Response } from '@playwright/test';
import { type Backend, openBackend } from '../local/backend.ts';
import { demoCompany, demoPassword } from '../local/demo.ts';
import { type SavedUser, users } from '../local/people.ts';
import { workFolder } from '../local/place.ts';
import { serveTogether } from '../local/serve.ts';
import { type Reach } from '../local/store.ts';
import type { UserRole } from '../src/runtime/roles.ts';
import { keepSession, type Session } from './session.ts';

export { expect };

interface Fixtures {
  /** A backend of the test's own, with the demonstration company in it. */
  backend: Backend;
  /** Reaches the demonstration company's records: `sitesOf(demo).add(…)`. A test that counts seeds its own. */
  demo: Reach;
  /** Signs the browser in as the demonstration user with that role, or as a user of the test's own. */
  signInAs: (who: UserRole | SavedUser, session?: Session) => Promise<SavedUser>;
}

export const test = base.extend<Fixtures>({
  // oxlint-disable-next-line no-empty-pattern
  backend: async ({}, use) => use(await openBackend({ quiet: true })),
  demo: ({ backend }, use) => use({ store: backend.store, company: demoCompany }),

  baseURL: async ({ backend }, use) => {
    const { address, server } = await serveTogether(backend, `${workFolder}/dist`, 0);
    await use(address);
    server.close();
  },

  context: async ({ context, baseURL }, use) => {
    await pointAtBackend(context, baseURL!);
    await use(context);
  },

  signInAs: async ({ context, backend: { store }, baseURL }, use) => {
    await use(async (who, session) => {
      const user = typeof who === 'string' ? users(store, demoCompany).first({ role: who })! : who;
      await keepSession(context, baseURL!, store, user, session);
      return user;
    });
  },
});

/** The older configuration scripts would call the developer's own backend. */
export const pointAtBackend = (context: BrowserContext, address: string) =>
  context.addInitScript((base) => void (window.BRONTAVEL_API ??= base), address);

/** Waits until the page has had the chance to use an answer, for tests in which it must not. */
export async function isReadBy(page: Page, answer: Promise<Response>) {
  await (await answer).finished();
  await page.evaluate(() => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve))));
}

/** Answers the question that the page is asking; `null` presses Cancel. */
export async function answerDialog(page: Page, answer: string | boolean | null) {
  const dialog = page.getByRole('dialog').last();
  if (typeof answer === 'string') await dialog.getByRole('textbox').fill(answer);
  const buttons = dialog.locator('.bv-dialogButtons > button');
  await (answer === null || answer === false ? buttons.first() : buttons.last()).click();
}

/** The page says this in a dialog, which is then answered. */
export async function expectTold(page: Page, text: string | RegExp, answer = true) {
  await expect(page.getByRole('dialog').last()).toContainText(text);
  await answerDialog(page, answer);
}

export const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).click();
export const pressExactly = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

/** By the form, for tests of signing in itself; all others take `signInAs`. */
export async function signIn(page: Page, email: string, password = demoPassword) {
  await page.getByLabel('Email Address').fill(email);
  await page.getByRole('textbox', { name: 'Password' }).fill(password);
  await page.getByRole('button', { name: 'Sign In' }).click();
}

/** Presses a record's action, in sight or in its menu. */
export async function pressAction(record: Locator, name: string) {
  const action = record.locator('.bv-actions, .bv-menu').getByText(name, { exact: true });
  await action.waitFor({ state: 'attached' });
  if (!(await action.isVisible())) await record.getByRole('button', { name: /^More for/ }).click();
  await action.click();
}

/** On a phone, navigation and account are behind the bar's button. */
export async function pressInMenu(page: Page, name: string) {
  await page.getByRole('button', { name: 'Menu', exact: true }).click();
  const menu = page.locator('#bvNavigation');
  await menu
    .locator('a, button')
    .filter({ hasText: new RegExp(`^\\W*${name}\\s*$`) })
    .click();
}

/** Fills the open dialog's fields, named by the beginning of their labels, and sends it. */
export async function answerForm(page: Page, answers: Record<string, string>) {
  for (const [label, answer] of Object.entries(answers)) {
    const field = page.getByRole('dialog').getByLabel(new RegExp(`^${label}`));
    if (await field.evaluate(({ tagName }) => tagName === 'SELECT')) await field.selectOption(answer);
    else await field.fill(answer);
  }
  await answerDialog(page, true);
}
