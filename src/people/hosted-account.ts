import type { SignedIn } from '../runtime/hosted.ts';
import { takeOverPage } from '../runtime/owner.ts';
import { reasonOf } from '../runtime/request.ts';
import { clearStoredAuthTokens, sessionKeys } from '../runtime/session.ts';
import { codeOf, signInRefusal } from '../runtime/sign-in-refusals.ts';
import { readStored, removeStored } from '../runtime/stored.ts';

/** Making an account is one request and joining a company another: when the second fails, nobody may be locked out. */

const alreadyInUse = 'auth/email-already-in-use';

/** Call it early, so that the library loads while the person types. */
export const hosted = () =>
  import('../runtime/hosted.ts').catch(() => {
    throw new Error('No connection. Check your signal and try again.');
  });

/** The service's refusal, with a sentence before its code where the code alone would say nothing. */
export function inWords(error: unknown): never {
  const sentence = signInRefusal(error);
  throw new Error(sentence ? `${sentence} (${codeOf(error)})` : reasonOf(error), { cause: error });
}

export function forgetEarlierUser() {
  clearStoredAuthTokens();
  for (const key of [sessionKeys.id, sessionKeys.name, sessionKeys.needsOnboarding]) removeStored(key);
}

/**
 * The service keeps one account in a browser, and tokens are renewed from it. Whoever was signed in here before would
 * turn into the newcomer within the hour, and the newcomer would be shown what this device keeps for them.
 */
function takeOverBrowser(account: SignedIn) {
  if (readStored(sessionKeys.email).toLowerCase() !== account.email.toLowerCase()) forgetEarlierUser();
  takeOverPage();
  return account;
}

export const signIn = async (email: string, password: string) =>
  (await hosted()).signIn(email, password).then(takeOverBrowser, inWords);

/** Makes the account, or signs in to it where the address has one. */
export async function ensureSignedIn(email: string, password: string): Promise<SignedIn> {
  const service = await hosted();
  try {
    return takeOverBrowser(await service.createAccount(email, password));
  } catch (error) {
    if (codeOf(error) !== alreadyInUse) inWords(error);
    return service.signIn(email, password).then(takeOverBrowser, (refusal) => {
      if (codeOf(refusal) !== 'auth/invalid-credential') inWords(refusal);
      throw new Error(`This email has an account already, with another password. (${codeOf(refusal)})`);
    });
  }
}

const begun = new Set<string>();

/** Refuses an address that has an account, unless an earlier press on this page may have made it. */
export async function createAccount(email: string, password: string): Promise<SignedIn> {
  if (begun.has(email)) return ensureSignedIn(email, password);
  const service = await hosted();
  begun.add(email);
  return service.createAccount(email, password).then(takeOverBrowser, (error) => {
    if (codeOf(error) === alreadyInUse) begun.delete(email);
    return inWords(error);
  });
}
