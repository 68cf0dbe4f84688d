import { sessionKeys } from '../../runtime/session.ts';
import { endSession } from '../../runtime/sign-out.ts';
import { readStored, removeStored } from '../../runtime/stored.ts';
import { write } from '../../ui/by-id.ts';

/** The header of the directors' console: who is signed in, and the way out. Name and e-mail address stay stored. */
export function startEnterpriseShell() {
  document.body.classList.add('bv-enterprise');
  write('bvUserLabel', readStored(sessionKeys.name) || readStored(sessionKeys.email) || 'Signed out');
  document.getElementById('bvLogoutBtn')?.addEventListener('click', () => {
    endSession('/login', () => [sessionKeys.token, sessionKeys.role].forEach((key) => removeStored(key)));
  });
}
