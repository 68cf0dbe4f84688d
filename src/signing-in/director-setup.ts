import { reasonOf } from '../runtime/request.ts';
import { byId } from '../ui/by-id.ts';
import { whileBusy } from '../ui/busy.ts';
import { revealPasswords } from '../ui/password-eye.ts';
import { qrCode } from '../ui/qr-code.ts';
import { whenSubmitted } from '../ui/submit.ts';
import { alerts, askDirectorAccounts, linkToken, shortestDirectorPassword } from './director-account.ts';

const showAlert = alerts(5000);
const textOf = (id: string) => byId<HTMLInputElement>(id).value;

let email = '';

if (!linkToken) showAlert('Invalid setup link. Please contact your administrator.');
revealPasswords();
whenSubmitted(byId<HTMLFormElement>('credentialsForm'), () => {
  void whileBusy(byId<HTMLButtonElement>('continueBtn'), 'Creating account...', completeStep1);
});
whenSubmitted(byId<HTMLFormElement>('codeForm'), () => {
  void whileBusy(byId<HTMLButtonElement>('verifyBtn'), 'Verifying...', completeStep2);
});
// Authenticator apps show "123 456", which the field's length would cut.
byId<HTMLInputElement>('verifyCode').addEventListener('paste', (event) => {
  const field = event.currentTarget as HTMLInputElement;
  const pasted = event.clipboardData?.getData('text') ?? '';
  event.preventDefault();
  field.value = pasted.replace(/\s/g, '').slice(0, field.maxLength);
});

function switchStep(step: number) {
  for (const number of [1, 2, 3]) {
    byId(`step${number}`).hidden = number !== step;
    const marker = byId(`stepIndicator${number}`);
    marker.classList.toggle('complete', number < step);
    marker.ariaCurrent = number === step ? 'step' : null;
  }
  byId(`step${step}`).querySelector('h2')?.focus();
}

async function completeStep1() {
  email = textOf('email').trim().toLowerCase();
  const password = textOf('password');
  const again = textOf('confirmPassword');
  if (!email || !password || !again) return showAlert('Please fill in all fields');
  if (password !== again) return showAlert('Passwords do not match');
  if (password.length < shortestDirectorPassword) return showAlert('Password must be at least 12 characters');
  try {
    const reply = await askDirectorAccounts('setup-account', { setup_token: linkToken, email, password });
    if (!reply.success) return showAlert(reply.error || 'Setup failed');
    byId('secretKeyDisplay').textContent = reply.totp_secret ?? '';
    switchStep(2);
    showAlert('Account created! Now setup 2FA.', 'good');
    await drawCode(reply.qr_uri ?? '');
  } catch (error) {
    showAlert(`Setup failed: ${reasonOf(error)}`);
  }
}

/** The key below the picture does the same, should the picture not come. */
async function drawCode(address: string) {
  try {
    byId('qrCodeDisplay').replaceChildren(await qrCode(address, 'QR code for your authenticator app'));
  } catch {
    byId('qrCodeDisplay').textContent = 'The QR code could not be drawn. Please use the key below.';
  }
}

async function completeStep2() {
  const field = byId<HTMLInputElement>('verifyCode');
  if (field.value.length !== 6) return showAlert('Please enter the 6-digit code');
  try {
    const reply = await askDirectorAccounts('verify-2fa-setup', { email, totp_code: field.value });
    if (reply.success) {
      switchStep(3);
      return showAlert('2FA verified successfully!', 'good');
    }
    showAlert(reply.error || 'Invalid code. Please try again.');
    field.value = '';
  } catch (error) {
    showAlert(`Verification failed: ${reasonOf(error)}`);
  }
}
