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

/** The records of a stored list. Any of their fields may be missing; a list that cannot be read has none. */
export function readStoredRecords<T extends object>(key: string): Partial<T>[] {
  try {
    const records: unknown = JSON.parse(readStored(key));
    return Array.isArray(records) ? records.filter((record) => typeof record === 'object' && record !== null) : [];
  } catch {
    return [];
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

/** The hosted sign-in service's library keeps its users under this name, each with the audience at the end. */
const hostedUserPrefix = 'firebase:authUser:';

const hostedUserKeys = () => {
  try {
    return Object.keys(window.localStorage).filter((key) => key.startsWith(hostedUserPrefix));
  } catch {
    return [];
  }
};

/** Tells without loading the service's library whether it could still know the user. */
export const mayHaveHostedSignIn = () => hostedUserKeys().some((key) => key.endsWith(':users'));

export const forgetHostedSignIns = () => hostedUserKeys().forEach((key) => removeStored(key));

/** Asked before signing in: without storage the next page would only ask for the password again. */
export function canKeepSession(): boolean {
  const probe = 'bv_probe';
  const fits = writeStored(probe, 'x'.repeat(4000));
  removeStored(probe);
  return fits;
}
