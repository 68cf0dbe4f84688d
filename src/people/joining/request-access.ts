import { inAddress } from '../../runtime/page.ts';
import { ApiError, reasonOf } from '../../runtime/request.ts';
import { getStoredToken, sessionKeys } from '../../runtime/session.ts';
import { readStored } from '../../runtime/stored.ts';
import { byId, input, typed, write } from '../../ui/by-id.ts';
import { setPanelToast } from '../../ui/message-line.ts';
import { revealPasswords } from '../../ui/password-eye.ts';
import { onSubmit, reporting } from '../forms.ts';
import { signIn } from '../hosted-account.ts';
import { askToJoin, fetchInvitingCompany } from './requests.ts';

/** What a company's QR code opens. It signs in by itself: somebody whom their last company disabled can ask too. */

const invite = inAddress('token');
const credentials = byId<HTMLFieldSetElement>('credentials');

function askForCredentials(isAsked: boolean) {
  credentials.hidden = credentials.disabled = !isAsked;
  byId('signedIn').hidden = isAsked;
}

async function loadCompany() {
  // Without a link the page asks for the join code.
  if (!invite) return;
  try {
    write('companyName', (await fetchInvitingCompany(invite)).company_name ?? '');
  } catch (error) {
    setPanelToast('message', reasonOf(error), false);
    // A refused code may have been mistyped.
    const isRefused = error instanceof ApiError;
    byId('requestForm').hidden = isRefused;
    byId('codeForm').hidden = !isRefused;
  }
}

async function requestAccess() {
  const account = credentials.disabled ? undefined : await signIn(typed('email'), input('password').value);
  const { status } = await askToJoin(invite, account?.token).catch((error) => {
    if (error instanceof ApiError && error.status === 401) askForCredentials(true);
    throw error;
  });
  byId('requestForm').hidden = true;
  return status === 'approved'
    ? 'You belong to this company already.'
    : 'Your request was sent. You will get an email when it is approved.';
}

revealPasswords();
write('ownEmail', readStored(sessionKeys.email));
askForCredentials(!getStoredToken() || !readStored(sessionKeys.email));
byId('notMe').addEventListener('click', () => askForCredentials(true));
onSubmit('requestForm', 'Sending…', () => reporting('message', '', requestAccess));
void loadCompany();
