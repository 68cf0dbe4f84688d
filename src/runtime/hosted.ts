import { getApps, initializeApp } from 'firebase/app';
import {
  type Auth,
  browserLocalPersistence,
  connectAuthEmulator,
  createUserWithEmailAndPassword,
  initializeAuth,
  onAuthStateChanged,
  sendPasswordResetEmail,
  signInWithEmailAndPassword,
  signOut,
  type User,
} from 'firebase/auth';
import { backendBase, joinUrl, resolveBase } from './base.ts';
import { isLocalDevelopment, isLocalHost } from './page.ts';
import { hostedUserKeys, noteHostedSignIn, storedClaims, uidIn } from './session.ts';
import { type HostedAuthConfig, settings } from './settings.ts';
import { signingOutEvent } from './sign-out.ts';
import { readKey, writeKey } from './storage.ts';

/**
 * The hosted sign-in service. Its library weighs more than everything else on a page together:
 * import this module only when it is needed, with `import()`.
 */

export type Audience = 'users' | 'directors';

export interface SignedIn {
  uid: string;
  email: string;
  /** A fresh identity token, without "Bearer". */
  token: string;
}

const patienceForConfiguration = 4000;
const patienceForToken = 20_000;

const instances = new Map<Audience, Promise<Auth>>();

/** The page's one instance for an audience; each keeps a sign-in of its own, also after the browser was closed. */
export function hostedAuth(audience: Audience = 'users'): Promise<Auth> {
  let instance = instances.get(audience);
  if (!instance) {
    instance = start(audience);
    instances.set(audience, instance);
    instance.catch(() => instances.delete(audience));
  }
  return instance;
}

async function start(audience: Audience): Promise<Auth> {
  const config = (await fetchConfiguration(audience)) ?? settings.hostedSignIn[audience];
  const app = getApps().find(({ name }) => name === audience) ?? initializeApp(config, audience);
  const auth = initializeAuth(app, { persistence: browserLocalPersistence });
  if (isLocalHost(config.authDomain) && isLocalDevelopment() && !auth.emulatorConfig) {
    connectAuthEmulator(auth, backendBase() || location.origin, { disableWarnings: true });
  }
  // Else the library would go on renewing for somebody who has left.
  globalThis.addEventListener?.(signingOutEvent, () => void signOut(auth).catch(() => {}));
  return auth;
}

/** A backend that hangs must not keep anybody from signing in. */
async function fetchConfiguration(audience: Audience): Promise<HostedAuthConfig | undefined> {
  try {
    const base = backendBase() || resolveBase();
    const response = await fetch(joinUrl(base, `/api/public/firebase-config?audience=${audience}`), {
      cache: 'no-store',
      signal: AbortSignal.timeout(patienceForConfiguration),
    });
    return response.ok ? ((await response.json()).config ?? undefined) : undefined;
  } catch {
    return undefined;
  }
}

/** Refusals carry a `code` such as "auth/invalid-credential". */
export async function signIn(email: string, password: string, audience?: Audience): Promise<SignedIn> {
  const { user } = await signInWithEmailAndPassword(await hostedAuth(audience), email, password);
  return signedIn(user, audience);
}

export async function createAccount(email: string, password: string): Promise<SignedIn> {
  const { user } = await createUserWithEmailAndPassword(await hostedAuth(), email, password);
  return signedIn(user);
}

/** A renewed token also carries a role that was given a moment ago; the one at hand does when the signal is weak. */
export async function signedIn(user: User, audience: Audience = 'users'): Promise<SignedIn> {
  if (audience === 'users') noteHostedSignIn(user.uid);
  const token = await user.getIdToken(true).catch(() => user.getIdToken());
  return { uid: user.uid, email: user.email ?? '', token };
}

export const sendResetEmail = async (email: string, audience?: Audience) =>
  sendPasswordResetEmail(await hostedAuth(audience), email);

export async function endHostedSignIn(audience?: Audience) {
  await signOut(await hostedAuth(audience));
}

/** A new identity token for whoever is still signed in with the service, else empty text. Fails without an answer. */
export async function freshIdToken(): Promise<string> {
  const keepNewcomer = watchForNewcomer();
  const renewed = hostedAuth()
    .then(firstReportedUser)
    .then((user) => user?.getIdToken(true) ?? '')
    .finally(keepNewcomer);
  const gaveUp = new Promise<never>((_, reject) => setTimeout(reject, patienceForToken));
  return Promise.race([renewed, gaveUp]);
}

/**
 * When a renewal ends, the library stores its user again, also over somebody who has signed in meanwhile: they would be
 * asked for their password within the hour. The function that this gives puts them back.
 */
function watchForNewcomer() {
  const users = hostedUserKeys().map((key) => [key, readKey(key)] as const);
  const renewing = users.map(([, user]) => uidIn(user));
  const note = ({ key, newValue }: StorageEvent) => void (key && newValue && users.push([key, newValue]));
  globalThis.addEventListener?.('storage', note);
  return () => {
    globalThis.removeEventListener?.('storage', note);
    const { sub = '' } = storedClaims();
    if (renewing.includes(sub)) return;
    const overwritten = hostedUserKeys().filter((key) => renewing.includes(uidIn(readKey(key))));
    const newcomer = users.findLast(([key, user]) => overwritten.includes(key) && uidIn(user) === sub);
    if (newcomer) writeKey(...newcomer);
  };
}

/** Whoever the service still knows. It asks its server first, which takes a while on a weak signal. */
function firstReportedUser(auth: Auth): Promise<User | null> {
  return new Promise((resolve) => {
    const stop = onAuthStateChanged(auth, (user) => {
      queueMicrotask(() => stop());
      resolve(user);
    });
  });
}
