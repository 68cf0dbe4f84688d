import { inAddress } from '../../runtime/page.ts';
import { withQuery } from '../../runtime/request.ts';
import { input, typed } from '../../ui/by-id.ts';
import { leaveFor } from '../../ui/leave.ts';
import { setPanelToast } from '../../ui/message-line.ts';
import { revealPasswords } from '../../ui/password-eye.ts';
import { onSubmit, reporting } from '../forms.ts';
import { ensureSignedIn, hosted } from '../hosted-account.ts';
import { acceptSiteInvite } from './requests.ts';

const invite = inAddress('token');

async function acceptInvite() {
  if (!invite) throw new Error('Missing invite token');
  // The password as typed: the sign-in page takes it so.
  const { token } = await ensureSignedIn(typed('email').toLowerCase(), input('password').value);
  const { company_id, user } = await acceptSiteInvite(invite, token);
  setPanelToast('message', 'Invite accepted. Redirecting…');
  return leaveFor(withQuery('/login', { companyId: company_id || user?.company_id || undefined }), 800);
}

if (invite) hosted().catch(() => {});
else
  setPanelToast('message', 'This invite link is missing its token. Please ask your admin to resend the invite.', false);
revealPasswords();
onSubmit('acceptForm', 'Accepting…', () => reporting('message', 'Accepting invite…', acceptInvite, 'Failed'));
