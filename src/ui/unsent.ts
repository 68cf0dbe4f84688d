import { readStored, writeStored } from '../runtime/stored.ts';
import { signedOutEvent } from '../runtime/wrapper.ts';
import { askYesNo } from './dialogs.ts';
import { openInNewTab } from './new-tab.ts';

/** While a page holds the only copy of something, the browser asks before leaving, and a lapsed sign-in does not leave. */
export function holdPageWhile(hasUnsent: () => boolean) {
  addEventListener('beforeunload', (event) => hasUnsent() && event.preventDefault());
  addEventListener(signedOutEvent, (event) => {
    if (!hasUnsent()) return;
    event.preventDefault();
    void offerSignIn();
  });
}

/**
 * Texts of which a page has made something are no entries any more, and nobody is asked about them. The tab remembers
 * them, for after "Back" they stand in the fields again.
 */
export const noteUsed = (form: string, texts: string) =>
  writeStored(`bv_used_texts:${form}`, texts.trim(), 'sessionStorage');
export const isUsed = (form: string, texts: string) =>
  ['', readStored(`bv_used_texts:${form}`, 'sessionStorage')].includes(texts.trim());

let isOffering = false;

/** All tabs share the session. */
export async function offerSignIn() {
  if (isOffering) return;
  isOffering = true;
  const agrees = await askYesNo(
    'Your entries are still here. Sign in again in another tab, then come back and try again.',
    {
      about: 'You are signed out',
      verb: 'Sign in',
    },
  );
  isOffering = false;
  if (agrees) openInNewTab('/login');
}
