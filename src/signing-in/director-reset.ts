import { byId } from '../ui/by-id.ts';
import { whileBusy } from '../ui/busy.ts';
import { revealPasswords } from '../ui/password-eye.ts';
import { whenSubmitted } from '../ui/submit.ts';
import { alerts, askDirectorAccounts, linkToken, shortestDirectorPassword } from './director-account.ts';
import { leaveFor } from '../ui/leave.ts';

const showAlert = alerts(8000);
const tellInvalidLink = () => showAlert('Invalid reset link. Please request a new reset SMS/email.');

if (!linkToken) tellInvalidLink();
revealPasswords();
whenSubmitted(byId<HTMLFormElement>('resetForm'), () => {
  if (!linkToken) return tellInvalidLink();
  const password = byId<HTMLInputElement>('password').value;
  const again = byId<HTMLInputElement>('confirmPassword').value;
  if (!password || !again) return showAlert('Please fill in both password fields.');
  if (password.length < shortestDirectorPassword) return showAlert('Password must be at least 12 characters.');
  if (password !== again) return showAlert('Passwords do not match.');
  void whileBusy(byId<HTMLButtonElement>('resetBtn'), 'Updating...', () => updatePassword(password));
});

async function updatePassword(password: string) {
  try {
    const reply = await askDirectorAccounts('reset-password', { reset_token: linkToken, password });
    if (!reply.success) return showAlert(reply.error || 'Reset failed. Please request a new reset link.');
    showAlert('Password updated. You can now log in.', 'good');
    await leaveFor('/login', 1200);
  } catch {
    showAlert('Network error. Please try again.');
  }
}
