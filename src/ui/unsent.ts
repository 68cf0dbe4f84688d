import { signedOutEvent } from '../runtime/wrapper.ts';

/** While a page holds the only copy of something, the browser asks before leaving, and a lapsed sign-in does not leave. */
export function holdPageWhile(hasUnsent: () => boolean) {
  for (const leaving of ['beforeunload', signedOutEvent]) {
    addEventListener(leaving, (event) => hasUnsent() && event.preventDefault());
  }
}
