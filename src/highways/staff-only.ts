import { decidedEvent } from '../runtime/guard.ts';
import { getLastMe } from '../runtime/me.ts';
import { signInAddress } from '../runtime/next.ts';
import { normalizeRole } from '../runtime/roles.ts';
import { getStoredToken, sessionKeys } from '../runtime/session.ts';
import { signingOutEvent, watchForSignOut } from '../runtime/sign-out.ts';
import { readStored } from '../runtime/stored.ts';
import { byId } from '../ui/by-id.ts';

/**
 * No backend stands between these records and whoever holds the device, and the guard may wait long for its answer.
 * So the stored session decides whether they are drawn. Gives the function that draws when it allows that.
 */
export function forStaffOnly(draw: () => void) {
  const roles = document.querySelector<HTMLMetaElement>('meta[name="bv-guard"]')?.content.split(' ');
  if (!roles) return draw;
  const hasSignedOut = watchForSignOut();
  const { classList } = document.body;

  function isStaffHere() {
    // A session by cookie has no token.
    const hasSession = getStoredToken() || (getLastMe() && !hasSignedOut());
    return Boolean(hasSession) && roles!.includes(normalizeRole(readStored(sessionKeys.role)));
  }

  function open() {
    const isShut = !isStaffHere();
    classList.toggle('shut', isShut);
    classList.toggle('withoutRecords', isShut);
    if (!isShut) draw();
  }

  /** A page that is open when the session ends in another window keeps its forms, with what was typed. */
  function followSession() {
    if (!isStaffHere()) classList.add('withoutRecords');
    else if (classList.contains('withoutRecords')) open();
  }

  byId<HTMLAnchorElement>('signIn').href = signInAddress();
  for (const change of ['storage', decidedEvent]) addEventListener(change, followSession);
  // On a weak signal the page stays in sight long after Logout.
  addEventListener(signingOutEvent, () => queueMicrotask(open));
  return open;
}
