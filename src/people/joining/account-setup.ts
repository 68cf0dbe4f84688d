import type { SignedIn } from '../../runtime/hosted.ts';
import { beginSession, hasSomebodyElseSignedIn, noteUser } from '../../runtime/owner.ts';
import { inAddress } from '../../runtime/page.ts';
import { mayHaveHostedSignIn } from '../../runtime/session.ts';
import { somebodyElse } from '../../runtime/somebody-else.ts';
import { byId, input, typed, write } from '../../ui/by-id.ts';
import { setPanelToast, showBadge } from '../../ui/message-line.ts';
import { revealPasswords } from '../../ui/password-eye.ts';
import { showTab, wireTabs } from '../../ui/tabs.ts';
import { pause } from '../../ui/timing.ts';
import { faultAt, onSubmit, reporting } from '../forms.ts';
import { createAccount, hosted, signIn } from '../hosted-account.ts';
import { redirectByRole } from './company-link.ts';
import { fetchOwnRecord, redeemInvite } from './requests.ts';

const invite = inAddress('token');
const tabs = byId('setup-tabs');

function credentials(panel: string) {
  const email = typed(`${panel}Email`);
  if (!email) throw faultAt(`${panel}Email`, 'Enter an email.');
  return [email, input(`${panel}Password`).value] as const;
}

function createAndJoin() {
  const [email, password] = credentials('create');
  if (password.length < 8) throw faultAt('createPassword', 'Password must be at least 8 characters.');
  return join('create', 'Creating…', () => createAccount(email, password));
}

function loginAndJoin() {
  const [email, password] = credentials('login');
  if (!password) throw faultAt('loginPassword', 'Enter your password.');
  return join('login', 'Signing in…', () => signIn(email, password));
}

async function join(panel: string, status: string, enter: () => Promise<SignedIn>) {
  if (!invite) throw new Error('Missing invite token.');
  showBadge('status', status, 'blue');
  const { token, email } = await enter();
  showBadge('status', 'Joining…', 'blue');
  // The device keeps drafts and unsent entries under this address, and no sign-in page follows that would store it.
  beginSession(email, token);
  await redeemInvite(invite, 'Redeem failed (HTTP {status})', token);
  const me = await fetchOwnRecord('Me failed (HTTP {status})', token);
  showBadge('status', 'Done', 'good');
  if (hasSomebodyElseSignedIn()) return `You have joined the company. ${somebodyElse}`;
  noteUser({ id: String(me.user?.id ?? ''), name: me.user?.contact_name ?? '' });
  setPanelToast(`${panel}Message`, 'Success. Redirecting…');
  return redirectByRole(me.user?.role);
}

/** Somebody who has begun to fill in the form is left in peace. */
async function noticeEarlierSignIn() {
  const { hostedAuth } = await hosted();
  if (!mayHaveHostedSignIn()) return;
  const auth = await hostedAuth();
  await Promise.all([auth.authStateReady(), pause(500)]);
  if (!auth.currentUser || input('createPassword').value || input('loginPassword').value) return;
  showTab(tabs, 'login');
  showBadge('status', 'Logged in', 'good');
  setPanelToast('loginMessage', 'You are already logged in. Click “Sign in & join company” to finish.');
}

wireTabs(tabs);
revealPasswords();
write('inviteToken', `Invite token: ${invite ? `${invite.slice(0, 8)}…` : '(missing)'}`);
for (const [panel, work] of Object.entries({ create: createAndJoin, login: loginAndJoin })) {
  input(`${panel}Email`).value ||= inAddress('email');
  if (!invite) setPanelToast(`${panel}Message`, 'This link is missing an invite token.', false);
  onSubmit(`${panel}Form`, 'Joining…', async () => {
    if (!(await reporting(`${panel}Message`, '—', work))) showBadge('status', 'Error', 'bad');
  });
}
if (invite) noticeEarlierSignIn().catch(() => {});
else showBadge('status', 'Missing token', 'bad');
