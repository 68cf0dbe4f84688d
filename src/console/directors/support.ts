/*
 * Handles the console's changes to accounts: inviting a user, ensuring claims for a login, and
 * purging an email address so it can be registered again. Each action checks its fields, keeps its
 * button busy while it posts, and writes the outcome beside the form and in a toast. Inviting and
 * ensuring claims share report and one result line. A purge asks for confirmation first and, when
 * it succeeds, has the company list reloaded.
 */
import { reasonOf } from '../../runtime/request.ts';
import { whileBusy } from '../../ui/busy.ts';
import { byId, input, typed, write } from '../../ui/by-id.ts';
import { askYesNo } from '../../ui/dialogs.ts';
import { markInvalid } from '../../ui/field-error.ts';
import { whenSubmitted } from '../../ui/submit.ts';
import { api, sayToast } from './request.ts';

/** The few things that the console changes: internal logins, and freeing an address for a new registration. */

const post = <Reply>(path: string, body: object) => api<Reply>(`/api/director/${path}`, { method: 'POST', body });

export function wireSupport(reloadCompanies: () => Promise<void>) {
  whenSubmitted(byId('inviteCard'), inviteUser);
  byId('ensureClaimsBtn').addEventListener('click', ensureClaims);
  whenSubmitted(byId('purgeForm'), async () => {
    // Reloads after a completed purge alone; a refusal, a cancelled question and a failure all
    // give a falsy result. A failed reload does not undo the purge, so its rejection is dropped.
    if (await purgeEmail()) await reloadCompanies().catch(() => {});
  });
}

/**
 * Returns nothing, which purgeEmail passes on as 'not purged'.
 */
function refuseField(id: string, text: string) {
  markInvalid(input(id));
  sayToast(text);
}

/** `work` gives the result line. */
function report(button: string, done: string, failed: string, work: () => Promise<string>) {
  return whileBusy(byId(button), 'Working…', async () => {
    // Clears the line that both actions write to, so an earlier outcome is not taken for this one.
    write('inviteResult', '');
    try {
      write('inviteResult', await work());
      sayToast(done);
    } catch (error) {
      write('inviteResult', reasonOf(error));
      // The general text steps in when the error carries no reason of its own.
      sayToast(reasonOf(error) || failed);
    }
  });
}

function inviteUser() {
  // A blank role counts as 'director'.
  const [email, role] = [typed('inviteEmail'), typed('inviteRole') || 'director'];
  if (!email) return refuseField('inviteEmail', 'Email required');
  void report('inviteBtn', 'Invite complete', 'Invite failed', async () => {
    // Name and password are optional; left blank, they become undefined instead of being sent as
    // empty text.
    const invite = {
      email,
      role,
      display_name: typed('inviteName') || undefined,
      password: typed('invitePassword') || undefined,
    };
    // The reply's temporary password is left unread: the new user chooses one through the password reset.
    const { user } = await post<{ user?: { email?: string; role?: string } }>('invite-user', invite);
    // Emptied after a success only, so that a failed invite can be tried again without typing the
    // password twice.
    input('invitePassword').value = '';
    // The server's own address and role come first, because they may differ from what was typed.
    return `Created/updated ${user?.email || email} (${user?.role || role}).`;
  });
}

const ensureClaims = () =>
  report('ensureClaimsBtn', 'Claims ensured', 'Ensure claims failed', async () => {
    const { uid } = await post<{ uid?: string }>('ensure-claims', {});
    return `Claims ensured for ${uid || 'current user'}.`;
  });

interface Purged {
  ok?: boolean;
  error?: string;
  users_found?: number;
  portal_access_found?: number;
  subcontractors_found?: number;
}

async function purgeEmail() {
  // Lower case is used for the question and the request alike, so the operator confirms exactly
  // the address that is sent.
  const email = typed('purgeEmail').toLowerCase();
  if (!email.includes('@')) return refuseField('purgeEmail', 'Enter a valid email');
  const question = `Purge ${email}?\n\nThis will deactivate/rename any matching SQL user record and delete portal access rows so the email can be re-registered.`;
  // Asked before the button turns busy, so a cancelled question sends nothing and leaves the page
  // as it was.
  if (!(await askYesNo(question, { verb: 'Purge', isDestructive: true }))) return false;

  return whileBusy(byId('purgeBtn'), 'Purge email', async () => {
    write('purgeResult', 'Working…');
    try {
      const purged = await post<Purged>('support/purge-subcontractor-email', { email });
      // The server can answer normally and still report that the purge failed. Throwing sends that
      // case down the same path as a failed request; without an error text, 'Purge failed' is
      // shown.
      if (purged.ok !== true) throw new Error(purged.error);
      const result = `Done. users=${purged.users_found} portal_access=${purged.portal_access_found} subcontractors=${purged.subcontractors_found}`;
      write('purgeResult', result);
      sayToast(result);
      return true;
    } catch (error) {
      write('purgeResult', '');
      sayToast(reasonOf(error) || 'Purge failed');
      return false;
    }
  });
}
