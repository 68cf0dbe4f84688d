import { clearStoredAuthTokens, endHostedSignIns, forgetHostedSignIns, sessionKeys } from './session.ts';
import { readStored, removeStored, writeStored } from './stored.ts';

/** A page with an edit that it cannot send cancels this event and asks. The event's `detail` signs out after all. */
export const aboutToSignOutEvent = 'brontavel:about-to-sign-out';

/** The last moment with a token: whoever holds an edit sends it now. */
export const signingOutEvent = 'brontavel:signing-out';

const lastSignOutKey = 'bv_signedOutAt';
let signOutsHere = 0;

/** The older signature pages leave a name and a drawn signature here, which the next user must not find. */
const signatureKeys = ['lastRAMSSignature', 'lastSignature'];

/** The function that it gives tells whether somebody has signed out since, in this window or another. */
export function watchForSignOut() {
  const mark = () => `${signOutsHere} ${readStored(lastSignOutKey)}`;
  const before = mark();
  return () => mark() !== before;
}

/** Nothing here waits for the network: on a shared tablet nobody may stay signed in because the signal is weak. */
export function signOut(clearKeys = clearStoredAuthTokens) {
  dispatchEvent(new Event(signingOutEvent));
  clearKeys();
  for (const key of signatureKeys) removeStored(key);
  endHostedSignIns();
  signOutsHere++;
  writeStored(lastSignOutKey, String(Date.now()));
  // The hosted service's library stores its user again when a request that was under way ends.
  addEventListener('pagehide', forgetHostedSignIns, { once: true });
}

export function endSession(then: string, clearKeys?: () => void) {
  const goOn = () => {
    signOut(clearKeys);
    location.assign(then);
  };
  if (dispatchEvent(new CustomEvent(aboutToSignOutEvent, { cancelable: true, detail: goOn }))) goOn();
}

export const logout = () =>
  endSession('/', () => {
    clearStoredAuthTokens();
    removeStored(sessionKeys.name);
  });
