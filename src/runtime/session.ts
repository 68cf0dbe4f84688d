import { keysBeginningWith, readKey, removeKey, writeKey } from './storage.ts';
import { asRecord, asText, parseJson } from './text.ts';

/** What the browser keeps about the signed-in user, and how it ends. */

export const sessionKeys = {
  token: 'firebaseIdToken',
  email: 'userEmail',
  id: 'userId',
  role: 'userRole',
  name: 'displayName',
  needsOnboarding: 'needsOnboarding',
} as const;

const otherTokenKey = 'bv_bearerToken';
/** Read by a few screens only, and written by none. */
export const furtherTokenKey = 'FIREBASE_ID_TOKEN';

export const asBearer = (token: string) => (!token || /^bearer /i.test(token) ? token : `Bearer ${token}`);

/** The stored bearer value, or empty text when nobody is signed in. */
export function getStoredToken(): string {
  const token =
    readKey(sessionKeys.token) ||
    readKey(sessionKeys.token, 'sessionStorage') ||
    readKey(otherTokenKey) ||
    readKey(otherTokenKey, 'sessionStorage');
  return asBearer(token);
}

export const storedClaims = () => claimsOf(getStoredToken());

export function claimsOf(token: string): { exp?: number; sub?: string; email?: string } {
  try {
    const [, claims = ''] = token.split('.');
    return JSON.parse(atob(claims.replaceAll('-', '+').replaceAll('_', '/'))) ?? {};
  } catch {
    return {};
  }
}

/** Takes the sign-in off this browser. The display name stays for the next greeting on the sign-in page. */
export function clearStoredAuthTokens() {
  for (const key of [sessionKeys.token, otherTokenKey, furtherTokenKey]) {
    removeKey(key);
    removeKey(key, 'sessionStorage');
  }
  removeKey(sessionKeys.role);
  removeKey(sessionKeys.email);
}

/** The hosted sign-in service's library keeps its users under this name, each with the audience at the end. */
const hostedUserPrefix = 'firebase:authUser:';

export const hostedUserKeys = () => keysBeginningWith(hostedUserPrefix);
export const uidIn = (hostedUser: string) => asText(asRecord(parseJson(hostedUser)).uid);

const renewingUserKey = () => hostedUserKeys().find((key) => key.endsWith(':users'));
const renewingUser = () => asRecord(parseJson(readKey(renewingUserKey() ?? '')));
const renewingUid = () => asText(renewingUser().uid);

/** Whoever has signed in meanwhile, in this window or another, stays. */
export function forgetHostedSignIns() {
  const { sub } = storedClaims();
  for (const key of hostedUserKeys()) if (!sub || uidIn(readKey(key)) !== sub) removeKey(key);
}

/**
 * The library, in any window, stores its user again when a request that was under way ends. So whoever has logged out
 * is noted, and is not renewed until they have given their password again.
 */
const loggedOutUidKey = 'bv_loggedOutUid';

export function endHostedSignIns() {
  const uid = renewingUid();
  forgetHostedSignIns();
  if (uid) writeKey(loggedOutUidKey, uid);
}

export function noteHostedSignIn(uid: string) {
  if (readKey(loggedOutUidKey) === uid) removeKey(loggedOutUidKey);
}

/** Tells without loading the service's library whether it could still know the user. */
export function mayHaveHostedSignIn() {
  const loggedOut = readKey(loggedOutUidKey);
  if (loggedOut && loggedOut === renewingUid()) removeKey(renewingUserKey()!);
  return renewingUserKey() !== undefined;
}

/** In whose name a request would go out. Not every way in stores the address: a token can also come by renewal. */
export const signedInEmail = () =>
  asText(
    readKey(sessionKeys.email) || storedClaims().email || (mayHaveHostedSignIn() ? renewingUser().email : ''),
  ).toLowerCase();

/** Asked before signing in: without storage the next page would only ask for the password again. */
export function canKeepSession(): boolean {
  const probe = 'bv_probe';
  const fits = writeKey(probe, 'x'.repeat(4000));
  removeKey(probe);
  return fits;
}
