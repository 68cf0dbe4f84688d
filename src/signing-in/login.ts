import { normalizeSafeNextPath, parseNextFromQuery } from '../runtime/next.ts';
import { beginSession, hasSomebodyElseSignedIn, noteUser } from '../runtime/owner.ts';
import { ApiError, apiFetch } from '../runtime/request.ts';
import { roleRoutes } from '../runtime/roles.ts';
import { canKeepSession, sessionKeys } from '../runtime/session.ts';
import { removeStored } from '../runtime/stored.ts';
import { byId } from '../ui/by-id.ts';
import { whileBusy } from '../ui/busy.ts';
import { messageBoxes } from '../ui/message-boxes.ts';
import { revealPasswords } from '../ui/password-eye.ts';
import { whenSubmitted } from '../ui/submit.ts';
import { setCurrentUserBanner } from './current-user.ts';
import { afterPassword, isAllowedDirector, isDirectorsPath } from './destination.ts';
import { leaveFor } from '../ui/leave.ts';
import { checkLogin, secondStepAddress } from './requests.ts';
import { type SignInReply } from './records.ts';
import { signInRefusal } from '../runtime/sign-in-refusals.ts';

const boxes = messageBoxes({ error: byId('errorMessage'), success: byId('successMessage') });
const showError = (text: string) => boxes.show('error', text, 5000);

/** Without its library the service cannot be reached, and the person is told so. */
const hosted = () =>
  import('../runtime/hosted.ts').catch(() => Promise.reject({ code: 'auth/network-request-failed' }));

// It loads while the person types.
hosted().catch(() => {});

setCurrentUserBanner();
revealPasswords();
whenSubmitted(byId<HTMLFormElement>('loginForm'), () => {
  void whileBusy(byId<HTMLButtonElement>('loginBtn'), 'Signing in...', signIn);
});

async function signIn() {
  boxes.hide();
  if (!canKeepSession()) {
    return showError('This browser cannot keep you signed in: its storage is full or switched off for this site.');
  }
  const email = byId<HTMLInputElement>('loginEmail').value.trim();
  const password = byId<HTMLInputElement>('loginPassword').value;
  try {
    const { uid, token } = await (await hosted()).signIn(email, password);
    beginSession(email, token);

    const next = normalizeSafeNextPath(parseNextFromQuery());
    const console = isAllowedDirector(email) && (await tryDirectorRedirect(token, next));
    if (console) return await leaveFor(console);

    const check = await checkLogin(email, uid, token);
    setCurrentUserBanner();
    if (check.requires_2fa) return await leaveFor(secondStepAddress(next));

    const companyId = check.company_id || check.companyId;
    const destination = afterPassword({
      email,
      role: check.role,
      companyId,
      needsOnboarding: !!check.needs_onboarding,
      next,
    });
    if (!destination) return await refuseDirector();
    boxes.show('success', '✓ Login successful! Redirecting...');
    await leaveFor(destination, 1000);
  } catch (error) {
    // The password was right: it is the company that keeps the person out.
    if (error instanceof ApiError && error.status === 403) return showError(error.message);
    showError(signInRefusal(error) ?? 'Login failed. Please check your credentials.');
  }
}

/** The console's address when the backend knows the user as a director; any failure leaves it to the login check. */
async function tryDirectorRedirect(token: string, next: string): Promise<string | undefined> {
  const { ok, data } = await apiFetch<SignInReply>('/api/director/me', { token, cache: 'no-store' }).catch(() => ({
    ok: false,
    data: undefined,
  }));
  if (!ok || hasSomebodyElseSignedIn()) return undefined;
  const { email, contact_name } = data?.user ?? {};
  if (email) beginSession(String(email).trim());
  noteUser({ role: 'director', ...(contact_name && { name: String(contact_name).trim() }) });
  setCurrentUserBanner();
  return next && isDirectorsPath(next) ? next : roleRoutes.director;
}

async function refuseDirector() {
  removeStored(sessionKeys.token);
  await (await hosted()).endHostedSignIn();
  showError('This email is not authorized for the directors portal.');
}
