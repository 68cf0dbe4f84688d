import { beginSession } from '../../runtime/owner.ts';
import { apiFetch } from '../../runtime/request.ts';
import { forgetHostedSignIns } from '../../runtime/session.ts';
import { writeStored } from '../../runtime/stored.ts';
import { asRecord } from '../../runtime/text.ts';
import { input, typed } from '../../ui/by-id.ts';
import { tell } from '../../ui/dialogs.ts';
import { leaveFor } from '../../ui/leave.ts';
import { revealPasswords } from '../../ui/password-eye.ts';
import { forgetEarlierUser, hosted, signIn } from '../hosted-account.ts';

/** What both forms of a company's registration do. */

/** The flags decide, whatever the status. */
export interface RegistrationReply {
  success?: boolean;
  user?: object;
  can_login?: boolean;
  login_url?: string;
  can_reactivate?: boolean;
  user_id?: string | number;
  message?: string;
  error?: string;
}

declare global {
  interface Window {
    brontavelFirebaseSignIn?: typeof brontavelFirebaseSignIn;
  }
}

export const welcomeText = '✅ Registration Successful! Welcome to Brontavel!';

export function prepareForm() {
  revealPasswords();
  hosted().catch(() => {});
  window.brontavelFirebaseSignIn = brontavelFirebaseSignIn;
}

export const passwordsDiffer = () => input('password').value !== input('confirmPassword').value;

async function send(path: string, body: object): Promise<RegistrationReply> {
  const reply = asRecord((await apiFetch(path, { method: 'POST', body, token: null })).data);
  if ('raw' in reply) throw new Error('The reply could not be read.');
  return reply;
}

export const register = (form: HTMLFormElement) =>
  send('/auth/register-subcontractor', Object.fromEntries(new FormData(form)));

export const reactivate = ({ user_id }: RegistrationReply) =>
  send('/auth/reactivate-account', {
    user_id,
    companyName: input('companyName').value,
    password: input('password').value,
  });

/** Without it the wizard leads through the sign-in page. */
async function brontavelFirebaseSignIn(email: string, password: string) {
  try {
    const { token } = await signIn(email, password);
    beginSession(email, token);
    return token;
  } catch (error) {
    console.warn('Signing in after the registration failed:', error);
    return null;
  }
}

export async function enterWizard({ user }: RegistrationReply, greeting: string) {
  // Whoever used this browser before must not have the new company's set-up saved over theirs.
  forgetEarlierUser();
  forgetHostedSignIns();
  // The address tells whose name it is: the record stays in the browser when somebody else signs in.
  if (user) writeStored('user', JSON.stringify({ email: typed('companyEmail'), ...user }));
  await brontavelFirebaseSignIn(typed('companyEmail'), input('password').value);
  await tell(greeting);
  await leaveFor('/subcontractor/onboarding-wizard');
}
