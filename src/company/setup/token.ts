import { signInAddress } from '../../runtime/next.ts';
import { furtherTokenKey, getStoredToken, sessionKeys } from '../../runtime/session.ts';
import { readStored, writeStored } from '../../runtime/stored.ts';
import { refreshToken } from '../../runtime/token.ts';

declare global {
  interface Window {
    __BRONTAVEL_ENSURE_FIREBASE_ID_TOKEN__?: () => Promise<string>;
  }
}

/**
 * The owner's identity token: a stored one, else one from the hosted sign-in. Without either, sign-in opens.
 * Afterwards it lies where the request function finds it, which also renews it when it runs out during the set-up.
 */
export async function ensureFirebaseIdTokenInteractive() {
  const further = readStored(furtherTokenKey) || readStored(furtherTokenKey, 'sessionStorage');
  if (further && !getStoredToken()) writeStored(sessionKeys.token, further);
  const token = getStoredToken() || (await refreshToken());
  if (token) return token.replace(/^bearer /i, '');
  location.assign(signInAddress());
  throw new Error('authentication required');
}
