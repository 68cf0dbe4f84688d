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

type Store = 'localStorage' | 'sessionStorage';

/** Storage can be full, switched off or forbidden; a screen works on without it. */
export function readStored(key: string, store: Store = 'localStorage'): string {
  try {
    return window[store].getItem(key)?.trim() ?? '';
  } catch {
    return '';
  }
}

/** False when the browser did not take the value. */
export function writeStored(key: string, value: string): boolean {
  try {
    window.localStorage.setItem(key, value);
    return true;
  } catch {
    return false;
  }
}

export function removeStored(key: string, store: Store = 'localStorage') {
  try {
    window[store].removeItem(key);
  } catch {
    // Nothing was readable there, so nothing is left behind.
  }
}

export const asBearer = (token: string) => (!token || /^bearer /i.test(token) ? token : `Bearer ${token}`);

/** The stored bearer value, or empty text when nobody is signed in. */
export function getStoredToken(): string {
  const token =
    readStored(sessionKeys.token) ||
    readStored(sessionKeys.token, 'sessionStorage') ||
    readStored(otherTokenKey) ||
    readStored(otherTokenKey, 'sessionStorage');
  return asBearer(token);
}

/** Takes the sign-in off this browser. The display name stays for the next greeting on the sign-in page. */
export function clearStoredAuthTokens() {
  for (const key of [sessionKeys.token, otherTokenKey]) {
    removeStored(key);
    removeStored(key, 'sessionStorage');
  }
  removeStored(sessionKeys.role);
  removeStored(sessionKeys.email);
}
