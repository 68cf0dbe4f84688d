import { hasSomebodyElseSignedIn } from './owner.ts';
import {
  asBearer,
  claimsOf,
  forgetHostedSignIns,
  getStoredToken,
  mayHaveHostedSignIn,
  sessionKeys,
  storedClaims,
} from './session.ts';
import { watchForSignOut } from './sign-out.ts';
import { writeStored } from './stored.ts';

/** Renews the identity token. Everything on the page that needs a new one shares the same attempt. */

/** A page left open all day outlives its token many times; a token that is refused at once is not tried for again. */
const pauseBetweenRefreshes = 5 * 60_000;
/** A gap in the signal is no reason to refuse somebody's entries for minutes. */
const pauseAfterFailure = 5_000;

let running: Promise<string> | undefined;
let nextAttempt = 0;

/** The new bearer value, or empty text when there is none to be had. */
export function refreshToken(): Promise<string> {
  if (running) return running;
  if (!mayHaveHostedSignIn() || Date.now() < nextAttempt) return Promise.resolve('');
  running = askForToken().finally(() => (running = undefined));
  return running;
}

async function askForToken() {
  const hasSignedOut = watchForSignOut();
  try {
    const { freshIdToken } = await import('./hosted.ts');
    const token = await freshIdToken();
    if (hasSignedOut() || isSomebodyElses(token)) return '';
    if (token) writeStored(sessionKeys.token, token);
    nextAttempt = Date.now() + pauseBetweenRefreshes;
    return asBearer(token);
  } catch {
    nextAttempt = Date.now() + pauseAfterFailure;
    return '';
  } finally {
    if (hasSignedOut()) forgetHostedSignIns();
  }
}

/** While this page waited for the token, somebody may have signed in elsewhere, or be about to. */
function isSomebodyElses(token: string) {
  const { sub } = storedClaims();
  return hasSomebodyElseSignedIn() || (sub !== undefined && sub !== claimsOf(token).sub);
}

/** What to try after a refusal of the given bearer value: one that somebody has renewed meanwhile, or a new one. */
export async function tokenInPlaceOf(refused: string): Promise<string> {
  await running;
  const stored = getStoredToken();
  return stored && stored !== refused ? stored : refreshToken();
}

/** By the token's own word. One that cannot be read is left for the backend to judge. */
export const tokenRunsOutWithin = (ms: number) => (storedClaims().exp ?? Infinity) * 1000 < Date.now() + ms;

/** Whose session this is, known without a signal. Good for keeping people's things apart, not for granting anything. */
export const signedInUid = () => storedClaims().sub ?? '';
