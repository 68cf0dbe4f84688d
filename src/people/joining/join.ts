import { ApiError, reasonOf } from '../../runtime/request.ts';
import { signedOutEvent } from '../../runtime/wrapper.ts';
import { byId, input, write } from '../../ui/by-id.ts';
import { tell } from '../../ui/dialogs.ts';
import { revealPasswords } from '../../ui/password-eye.ts';
import { onSubmit } from '../forms.ts';
import { ensureSignedIn, hosted } from '../hosted-account.ts';
import { type CheckedInvitation, checkPasswordStrength, joinTokenOf } from './records.ts';
import { acceptInvitation, checkInvitation } from './requests.ts';

const token = joinTokenOf(location);
const [password, confirmation] = [input('password'), input('confirmPassword')];
let invited: CheckedInvitation | undefined;

function show(state: 'loading' | 'error' | 'invitation' | 'success') {
  for (const part of document.querySelectorAll<HTMLElement>('[data-state]')) part.hidden = part.dataset.state !== state;
}

function showError(text: string, mayTryAgain = false) {
  write('errorMessage', text);
  byId('tryAgain').hidden = !mayTryAgain;
  show('error');
}

async function loadInvitation() {
  if (!token) return showError('No invitation token provided');
  show('loading');
  try {
    invited = (await checkInvitation(token)).invitation;
  } catch (error) {
    if (error instanceof ApiError && error.status < 500 && !('raw' in error.data)) return showError(error.message);
  }
  if (!invited) return showError('Failed to load invitation. Please try again.', true);
  write('inviterName', invited.inviter_name);
  write('companyName', invited.company_name);
  write('operativeName', invited.operative_name);
  write('operativeEmail', invited.operative_email);
  input('username').value = invited.operative_email;
  show('invitation');
  hosted().catch(() => {});
}

function showStrength() {
  const { thirds, text, tone } = checkPasswordStrength(password.value);
  Object.assign(byId('strengthBar'), { value: thirds, className: `bv-progress ${tone}` });
  Object.assign(byId('strengthText'), { textContent: text, className: tone });
}

function showMatch() {
  const [text, tone] =
    confirmation.value === password.value ? ['✓ Passwords match', 'good'] : ['✗ Passwords do not match', 'bad'];
  Object.assign(byId('matchText'), { textContent: confirmation.value && text, className: tone });
}

async function join() {
  if (confirmation.value !== password.value) return tell('Passwords do not match');
  if (password.value.length < 8) return tell('Password must be at least 8 characters');
  try {
    const account = await ensureSignedIn(invited!.operative_email, password.value);
    const body = { token, password: password.value, firebase_uid: account.uid };
    const { company_name = invited!.company_name } = await acceptInvitation(body, account.token);
    write('joinedCompany', company_name);
    show('success');
    byId('successHeading').focus();
  } catch (error) {
    await tell(`Failed to create account: ${reasonOf(error)}`);
  }
}

// "Token invalid" is said of the invitation here, and is no reason to sign out whoever uses this browser.
addEventListener(signedOutEvent, (event) => event.preventDefault());
revealPasswords();
password.addEventListener('input', showStrength);
for (const field of [password, confirmation]) field.addEventListener('input', showMatch);
byId('tryAgain').addEventListener('click', loadInvitation);
onSubmit('joinForm', 'Creating account...', join);
void loadInvitation();
