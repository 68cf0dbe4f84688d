import type { BrowserContext } from '@playwright/test';
import { hostedSignInOf } from '../local/areas/signing-in/sign-in-service.ts';
import type { SavedUser } from '../local/people.ts';
import type { Store } from '../local/store.ts';
import { issueToken } from '../local/tokens.ts';

export interface Session {
  /** What the screens find stored in place of a good token. */
  token?: 'expired' | 'garbage' | 'none';
  /** The hosted service also knows the user, so that a token can be renewed. */
  hosted?: boolean;
}

/** Leaves a browser as it is after signing in. The keys are written once: what the screens do to them stays done. */
export async function keepSession(
  context: BrowserContext,
  address: string,
  store: Store,
  user: SavedUser,
  { token, hosted = false }: Session = {},
) {
  const tokens = { expired: issueToken(store, user, -60), garbage: 'no.real.token', none: '' };
  const known = hosted && hostedSignInOf(store, user, token === 'expired' ? -60 : undefined);
  const keys = {
    ...(known && { [known.key]: known.value, bv_loggedOutUid: '' }),
    firebaseIdToken: token ? tokens[token] : issueToken(store, user),
    userEmail: user.email,
    userRole: user.role,
    userId: String(user.id),
    displayName: user.contact_name,
    needsOnboarding: user.needs_onboarding ? '1' : '0',
  };
  // A page costs a process of the browser: the test's own serves while it has shown nothing yet.
  const unused = context.pages().find((open) => open.url() === 'about:blank');
  const page = unused ?? (await context.newPage());
  await page.goto(`${address}/images/logo.svg`);
  await page.evaluate(
    (values) => Object.entries(values).forEach(([key, value]) => localStorage.setItem(key, value)),
    keys,
  );
  if (!unused) await page.close();
}
