import { type FirebaseApp, getApps, initializeApp } from 'firebase/app';
import {
  type Auth,
  browserLocalPersistence,
  connectAuthEmulator,
  initializeAuth,
  onAuthStateChanged,
  signOut,
  type User,
} from 'firebase/auth';
import { backendBase } from './base.ts';
import { isLocalDevelopment, isLocalHost } from './page.ts';
import { type HostedAuthConfig, settings } from './settings.ts';

/**
 * The hosted sign-in service. Its library weighs as much as everything else on a page together:
 * import this module only when it is needed, with `import()`.
 */

export type Audience = 'users' | 'directors';

export interface HostedSignIn {
  app: FirebaseApp;
  auth: Auth;
  config: HostedAuthConfig;
}

const patienceForConfiguration = 4000;
const patienceForFirstReport = 1500;

const instances = new Map<Audience, Promise<HostedSignIn>>();

/** The page's one instance for an audience; each keeps a sign-in of its own, also after the browser was closed. */
export function hostedSignIn(audience: Audience = 'users'): Promise<HostedSignIn> {
  let instance = instances.get(audience);
  if (!instance) {
    instance = start(audience);
    instances.set(audience, instance);
    instance.catch(() => instances.delete(audience));
  }
  return instance;
}

async function start(audience: Audience): Promise<HostedSignIn> {
  const config = (await fetchConfiguration(audience)) ?? settings.hostedSignIn[audience];
  const app = getApps().find(({ name }) => name === audience) ?? initializeApp(config, audience);
  const auth = initializeAuth(app, { persistence: browserLocalPersistence });
  if (isLocalHost(config.authDomain) && isLocalDevelopment()) {
    connectAuthEmulator(auth, backendBase() || location.origin, { disableWarnings: true });
  }
  return { app, auth, config };
}

/** A backend that hangs must not keep anybody from signing in or out. */
async function fetchConfiguration(audience: Audience): Promise<HostedAuthConfig | undefined> {
  try {
    const response = await fetch(`/api/public/firebase-config?audience=${audience}`, {
      cache: 'no-store',
      signal: AbortSignal.timeout(patienceForConfiguration),
    });
    return response.ok ? ((await response.json()).config ?? undefined) : undefined;
  } catch {
    return undefined;
  }
}

/** A new identity token for whoever is still signed in with the service, or empty text. */
export async function freshIdToken(): Promise<string> {
  const { auth } = await hostedSignIn();
  const user = await firstReportedUser(auth);
  return user ? user.getIdToken(true) : '';
}

function firstReportedUser(auth: Auth): Promise<User | null> {
  return new Promise((resolve) => {
    const giveUp = setTimeout(() => resolve(auth.currentUser), patienceForFirstReport);
    const stop = onAuthStateChanged(auth, (user) => {
      clearTimeout(giveUp);
      queueMicrotask(() => stop());
      resolve(user);
    });
  });
}

export async function endHostedSignIn(audience: Audience = 'users') {
  const { auth } = await hostedSignIn(audience);
  await signOut(auth);
}
