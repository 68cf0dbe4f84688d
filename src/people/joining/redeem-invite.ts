import { signInAddress } from '../../runtime/next.ts';
import { inAddress } from '../../runtime/page.ts';
import { byId, input, typed } from '../../ui/by-id.ts';
import { setPanelToast } from '../../ui/message-line.ts';
import { faultAt, onSubmit, reporting } from '../forms.ts';
import { checkSignedIn, redirectByRole } from './company-link.ts';
import { fetchOwnRecord, redeemInvite } from './requests.ts';

async function redeem() {
  checkSignedIn('Missing login token. Please login first.');
  if (!typed('token')) throw faultAt('token', 'Missing invite token.');
  await redeemInvite(typed('token'));
  const me = await fetchOwnRecord();
  setPanelToast('message', 'Redeemed. Redirecting…');
  return redirectByRole(me.user?.role);
}

input('token').value ||= inAddress('token');
byId<HTMLAnchorElement>('loginLink').href = signInAddress();
onSubmit('redeemForm', 'Redeeming…', () => reporting('message', 'Redeeming…', redeem, 'Redeem failed.'));
