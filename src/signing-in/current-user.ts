import { sessionKeys } from '../runtime/session.ts';
import { readStored } from '../runtime/stored.ts';
import { byId } from '../ui/by-id.ts';

/** Tells whose session this browser had last. */
export function setCurrentUserBanner() {
  const name = readStored(sessionKeys.name) || readStored(sessionKeys.email);
  const banner = byId('currentUserBanner');
  banner.textContent = name && `User: ${name}`;
  banner.hidden = !name;
}
