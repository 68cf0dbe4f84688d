import { clearStoredAuthTokens, forgetHostedSignIns, removeStored, sessionKeys } from './session.ts';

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
