import { clearStoredAuthTokens, removeStored, sessionKeys } from './session.ts';

const patience = 4000;

/**
 * Signs the user out of this browser, then opens a page. The stored keys go first: on a shared tablet
 * nobody may stay signed in because the network is slow.
 */
export async function endSession(then: string, clearKeys = clearStoredAuthTokens) {
  clearKeys();
  const ended = import('./hosted.ts').then(({ endHostedSignIn }) => endHostedSignIn());
  await Promise.race([ended, new Promise((resolve) => setTimeout(resolve, patience))]).catch(() => {});
  forgetHostedSignIn();
  location.assign(then);
}

/** The hosted service's library may not have arrived; what it keeps in this browser must go all the same. */
function forgetHostedSignIn() {
  try {
    Object.keys(localStorage)
      .filter((key) => key.startsWith('firebase:authUser:'))
      .forEach((key) => removeStored(key));
  } catch {
    // A storage that cannot be read keeps nobody signed in.
  }
}

export const logout = () =>
  endSession('/', () => {
    clearStoredAuthTokens();
    removeStored(sessionKeys.name);
  });
