import { beginSession, noteUser } from '../runtime/owner.ts';
import { apiFetch } from '../runtime/request.ts';
import { roleRoutes } from '../runtime/roles.ts';
import { byId } from '../ui/by-id.ts';
import { whileBusy } from '../ui/busy.ts';
import { revealPasswords } from '../ui/password-eye.ts';
import { whenSubmitted } from '../ui/submit.ts';
import { setCurrentUserBanner } from './current-user.ts';
import { alerts } from './director-account.ts';
import { leaveFor } from '../ui/leave.ts';
import { type SignInReply } from './records.ts';
import { signInRefusal } from '../runtime/sign-in-refusals.ts';

const showAlert = alerts(5000);

const notADirector =
  'Signed in, but this account is not authorized as a director. An administrator can give the account the director ' +
  "role claim in the hosted authentication service, or add the email to the backend's DIRECTOR_EMAILS list.";

setCurrentUserBanner();
revealPasswords();
whenSubmitted(byId<HTMLFormElement>('loginForm'), () => {
  const email = byId<HTMLInputElement>('email').value.trim().toLowerCase();
  const password = byId<HTMLInputElement>('password').value;
  if (!email || !password) return showAlert('Please enter both email and password');
  void whileBusy(byId<HTMLButtonElement>('loginBtn'), 'Signing in...', () => signIn(email, password));
});

async function signIn(email: string, password: string) {
  try {
    const hosted = await import('../runtime/hosted.ts');
    const { token } = await hosted.signIn(email, password, 'directors');
    beginSession(email, token);

    const { ok, status, data } = await apiFetch<SignInReply>('/api/director/me', { token });
    if (status === 403) return showAlert(notADirector);
    if (!ok) return showAlert(data?.message || data?.error || `Auth check failed (HTTP ${status})`);
    keepDirector(data?.user);
    showAlert('Welcome back! Redirecting…', 'good');
    await leaveFor(roleRoutes.director, 600);
  } catch (error) {
    showAlert(signInRefusal(error) || (error as Error).message || 'Login failed');
  }
}

function keepDirector(user?: { email?: string; contact_name?: string }) {
  const name = user?.contact_name?.trim();
  if (name) noteUser({ name });
  if (user?.email) beginSession(user.email.trim());
  setCurrentUserBanner();
}
