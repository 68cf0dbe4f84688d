import { test as base, expect, type BrowserContext, type Page } from '@playwright/test';
import { hostedSignInOf } from '../local/areas/sign-in-service.ts';
import { type Backend, openBackend } from '../local/backend.ts';
import { demoCompany } from '../local/demo.ts';
import { type SavedUser, users } from '../local/people.ts';
import { workFolder } from '../local/place.ts';
import { serveTogether } from '../local/serve.ts';
import { issueToken } from '../local/tokens.ts';
import type { UserRole } from '../src/runtime/roles.ts';

export { expect };

interface Fixtures {
  /** Signs the browser in as the demonstration user with that role, or as a user of the test's own. */
  signInAs: (who: UserRole | SavedUser, session?: Session) => Promise<SavedUser>;
  freshStart: void;
}

interface Session {
  /** What the screens find stored in place of a good token. */
  token?: 'expired' | 'garbage' | 'none';
  /** The hosted service also knows the user, so that a token can be renewed. */
  hosted?: boolean;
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
    await use(async (who, { token, hosted = false } = {}) => {
      const { store } = running.backend;
      const user = typeof who === 'string' ? users(store, demoCompany).first({ role: who })! : who;
      const tokens = { expired: issueToken(store, user, -60), garbage: 'no.real.token', none: '' };
      const known = hosted && hostedSignInOf(store, user, token === 'expired' ? -60 : undefined);
      await keepSession(context, running.address, {
        ...(known && { [known.key]: known.value }),
        firebaseIdToken: token ? tokens[token] : issueToken(store, user),
        userEmail: user.email,
        userRole: user.role,
        userId: String(user.id),
        displayName: user.contact_name,
        needsOnboarding: user.needs_onboarding ? '1' : '0',
      });
      return user;
    });
  },
});

/** Writes the keys once: what the screens do to them afterwards stays done. */
async function keepSession(context: BrowserContext, address: string, keys: Record<string, string>) {
  const page = await context.newPage();
  await page.goto(`${address}/images/logo.svg`);
  await page.evaluate(
    (values) => Object.entries(values).forEach(([key, value]) => localStorage.setItem(key, value)),
    keys,
  );
  await page.close();
}

/** Answers the question that the page is asking; `null` presses Cancel. */
export async function answerDialog(page: Page, answer: string | boolean | null) {
  const dialog = page.getByRole('dialog').last();
  if (typeof answer === 'string') await dialog.getByRole('textbox').fill(answer);
  await dialog.getByRole('button', { name: answer === null || answer === false ? 'Cancel' : /^(OK|Next)$/ }).click();
}
