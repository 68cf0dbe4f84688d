import { clearStoredAuthTokens, forgetHostedSignIns, sessionKeys } from './session.ts';
import { removeStored } from './stored.ts';

/**
 * Signs the user out of this browser, then opens a page. Nothing here waits for the network:
 * on a shared tablet nobody may stay signed in because the signal is weak.
 */
export function endSession(then: string, clearKeys = clearStoredAuthTokens) {
  clearKeys();
  forgetHostedSignIns();
  location.assign(then);
}

export const logout = () =>
  endSession('/', () => {
    clearStoredAuthTokens();
    removeStored(sessionKeys.name);
  });
