import { apiFetch } from '../runtime/request.ts';
import { byId } from '../ui/by-id.ts';
import { whileBusy } from '../ui/busy.ts';
import { messageBoxes } from '../ui/message-boxes.ts';
import { whenSubmitted } from '../ui/submit.ts';
import { type SignInReply } from './records.ts';
import { codeOf } from '../runtime/sign-in-refusals.ts';

const parameters = new URLSearchParams(location.search);
const audience = parameters.get('audience')?.trim().toLowerCase() === 'directors' ? 'directors' : 'users';

const field = byId<HTMLInputElement>('email');
const boxes = messageBoxes({
  error: byId('errorMessage'),
  success: byId('successMessage'),
  info: byId('infoMessage'),
});
let hint: ReturnType<typeof setTimeout> | undefined;

const hosted = () => import('../runtime/hosted.ts');
hosted().catch(() => {});

if (parameters.get('email')) field.value = parameters.get('email')!;
whenSubmitted(byId<HTMLFormElement>('resetForm'), () => {
  void whileBusy(byId<HTMLButtonElement>('submitBtn'), 'Sending...', askForReset);
});

async function askForReset() {
  // A hint about the message before must not cover what becomes of this one.
  clearTimeout(hint);
  const email = field.value.trim();
  if (!email) return boxes.show('error', 'Please enter your email address');
  try {
    await sendResetEmail(email);
  } catch (error) {
    const text = (error as Error).message || 'Failed to send reset email. Please try again.';
    return boxes.show('error', text);
  }
  boxes.show('success', "If an account exists for that email, you'll receive reset instructions shortly.");
  byId('stepsInfo').hidden = false;
  hint = setTimeout(() => {
    boxes.show('info', "Didn't receive the email? Check your spam folder or try again in a few minutes.");
  }, 3000);
}

/** The hosted service sends the e-mail, else the backend. Nobody learns whether the account exists. */
async function sendResetEmail(email: string) {
  try {
    await (await hosted()).sendResetEmail(email, audience);
    return;
  } catch (error) {
    if (codeOf(error) === 'auth/user-not-found') return;
  }
  const { ok, data } = await apiFetch<SignInReply>('/api/auth/reset-password', {
    method: 'POST',
    token: null,
    credentials: 'omit',
    body: { email },
  });
  if (!ok) throw new Error(data?.message || 'Failed to send reset email');
}
