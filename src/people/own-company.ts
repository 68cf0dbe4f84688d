import { companyIdOf, signedInUser } from '../runtime/me.ts';
import { getStoredToken } from '../runtime/session.ts';

/** The signed-in user's company id. Throws what keeps it from being known. */
export async function ownCompany() {
  const me = await signedInUser();
  if (!me) throw new Error(getStoredToken() ? 'Your account could not be loaded.' : 'Please sign in first.');
  if (!companyIdOf(me)) throw new Error('Your account is not linked to a company.');
  return companyIdOf(me);
}
