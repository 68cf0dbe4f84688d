/*
 * Runs the company registration form: a submit posts it, then either goes on to the set-up wizard
 * or fills one error box from the flags in the reply. The passwords are compared before anything
 * is sent, and each attempt first hides the box that the last one left.
 */
import { sameSitePath } from '../../runtime/next.ts';
import { byId, input, write } from '../../ui/by-id.ts';
import { markInvalid } from '../../ui/field-error.ts';
import { onSubmit } from '../forms.ts';
import {
  enterWizard,
  passwordsDiffer,
  prepareForm,
  register,
  type RegistrationReply,
  welcomeText,
} from './company-account.ts';

function showIssue(title: string, message: string, loginAddress?: string) {
  write('errorTitle', title);
  write('errorMessage', message);
  // The link is there only for an account that can log in; other issues leave the actions hidden.
  byId('errorActions').hidden = !loginAddress;
  if (loginAddress) byId<HTMLAnchorElement>('loginLink').href = loginAddress;
  byId('errorBox').hidden = false;
  byId('errorBox').scrollIntoView({ block: 'nearest' });
}

async function handleSubmit(form: HTMLFormElement) {
  byId('errorBox').hidden = true;
  if (passwordsDiffer()) {
    markInvalid(input('confirmPassword'));
    return showIssue('Passwords do not match', 'Please make sure both passwords match and try again.');
  }
  // A request that throws becomes an empty reply, so no flag matches and the last line shows
  // `Please try again.`
  const reply = await register(form).catch((): RegistrationReply => ({}));
  if (reply.success) return enterWizard(reply, welcomeText);
  if (reply.can_login) {
    const message = 'Account already exists. Please sign in or reset password.';
    return showIssue('Account already exists', message, sameSitePath(reply.login_url) || '/login');
  }
  if (reply.can_reactivate) {
    return showIssue('Account deactivated', reply.message || 'This account exists but is deactivated.');
  }
  showIssue('Registration failed', reply.error || 'Please try again.');
}

prepareForm();
onSubmit('registrationForm', 'Registering…', handleSubmit);
