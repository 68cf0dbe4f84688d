import { signInAddress } from '../../runtime/next.ts';
import { ApiError } from '../../runtime/request.ts';
import { furtherTokenKey, getStoredToken, sessionKeys } from '../../runtime/session.ts';
import { refuseUnderAnotherName } from '../../runtime/somebody-else.ts';
import { readStored, writeStored } from '../../runtime/stored.ts';
import { refreshToken } from '../../runtime/token.ts';
import { signedOutEvent } from '../../runtime/wrapper.ts';

declare global {
  interface Window {
    __BRONTAVEL_ENSURE_FIREBASE_ID_TOKEN__?: () => Promise<string>;
  }
}

/**
 * The owner's identity token: a stored one, else one from the hosted sign-in. Without either, sign-in opens,
 * unless entries would be lost. The token then lies where the request function finds it, which also renews it when it runs out during the set-up.
 */
export async function ensureFirebaseIdTokenInteractive() {
  const further = readStored(furtherTokenKey) || readStored(furtherTokenKey, 'sessionStorage');
  if (further && !getStoredToken()) writeStored(sessionKeys.token, further);
  const token = getStoredToken() || (await refreshToken());
  if (token) {
    refuseUnderAnotherName();
    return token.replace(/^bearer /i, '');
  }
  if (dispatchEvent(new Event(signedOutEvent, { cancelable: true }))) location.assign(signInAddress());
  throw new ApiError('authentication required', 401, {});
}
