import { test as base, expect, type Page, type Response } from '@playwright/test';
import { type Backend, openBackend } from '../local/backend.ts';
import { demoCompany } from '../local/demo.ts';
import { type SavedUser, users } from '../local/people.ts';
import { workFolder } from '../local/place.ts';
import { serveTogether } from '../local/serve.ts';
import type { UserRole } from '../src/runtime/roles.ts';
import { keepSession, type Session } from './session.ts';

export { expect };

interface Fixtures {
  /** Signs the browser in as the demonstration user with that role, or as a user of the test's own. */
  signInAs: (who: UserRole | SavedUser, session?: Session) => Promise<SavedUser>;
  freshStart: void;
}

interface WorkerFixtures {
  running: { backend: Backend; address: string };
  /** A backend of the worker's own. Read and seed records through `backend.store`. */
  backend: Backend;
}

export const test = base.extend<Fixtures, WorkerFixtures>({
  running: [
    // oxlint-disable-next-line no-empty-pattern
    async ({}, use) => {
      const backend = await openBackend({ quiet: true });
      const { address, server } = await serveTogether(backend, `${workFolder}/dist`, 0);
      await use({ backend, address });
      server.close();
      backend.close();
    },
    { scope: 'worker' },
  ],
  backend: [async ({ running }, use) => use(running.backend), { scope: 'worker' }],
  freshStart: [
    async ({ running }, use) => {
      running.backend.forget();
      await use();
    },
    { auto: true },
  ],
  baseURL: async ({ running }, use) => use(running.address),

  context: async ({ context, running }, use) => {
    // The older configuration scripts would call the developer's own backend.
    await context.addInitScript((address) => void (window.BRONTAVEL_API ??= address), running.address);
    await use(context);
  },

  signInAs: async ({ context, running }, use) => {
    await use(async (who, session) => {
      const { store } = running.backend;
      const user = typeof who === 'string' ? users(store, demoCompany).first({ role: who })! : who;
      await keepSession(context, running.address, store, user, session);
      return user;
    });
  },
});

/** Waits until the page has had the chance to use an answer, for tests in which it must not. */
export async function isReadBy(page: Page, answer: Promise<Response>) {
  await (await answer).finished();
  await page.evaluate(() => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve))));
}

/** Answers the question that the page is asking; `null` presses Cancel. */
export async function answerDialog(page: Page, answer: string | boolean | null) {
  const dialog = page.getByRole('dialog').last();
  if (typeof answer === 'string') await dialog.getByRole('textbox').fill(answer);
  await dialog.getByRole('button', { name: answer === null || answer === false ? 'Cancel' : /^(OK|Next)$/ }).click();
}
