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
