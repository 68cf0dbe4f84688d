/** The browser's storage as it is. It can be full, switched off or forbidden; a screen works on without it. */

export type Store = 'localStorage' | 'sessionStorage';

export function readKey(key: string, store: Store = 'localStorage'): string {
  try {
    return window[store].getItem(key)?.trim() ?? '';
  } catch {
    return '';
  }
}

/** False when the browser did not take the value. */
export function writeKey(key: string, value: string, store: Store = 'localStorage'): boolean {
  try {
    window[store].setItem(key, value);
    return true;
  } catch {
    return false;
  }
}

export function removeKey(key: string, store: Store = 'localStorage') {
  try {
    window[store].removeItem(key);
  } catch {
    // Nothing was readable there, so nothing is left behind.
  }
}

export function keysBeginningWith(prefix: string) {
  try {
    return Object.keys(window.localStorage).filter((key) => key.startsWith(prefix));
  } catch {
    return [];
  }
}

/** Writes all or nothing; empty text removes its key. Room is made first, so that a move needs none of its own. */
export function writeTogether(entries: readonly (readonly [key: string, value: string])[]) {
  const before = entries.map(([key]) => [key, readKey(key)] as const);
  const replaceBy = (wanted: typeof entries) => {
    for (const [key] of wanted) removeKey(key);
    return wanted.every(([key, value]) => !value || writeKey(key, value));
  };
  if (!replaceBy(entries)) replaceBy(before);
}
