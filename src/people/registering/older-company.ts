/*
 * Runs the older registration form, which tells its outcomes in dialogs. A submit compares the
 * passwords, registers, and then follows the first flag that is set: into the wizard, to the login
 * page, or to an offer to reactivate. A reactivation that succeeds enters the wizard the same way
 * as a new registration.
 */
import { sameSitePath } from '../../runtime/next.ts';
import { input } from '../../ui/by-id.ts';
import { askYesNo, tell } from '../../ui/dialogs.ts';
import { onSubmit } from '../forms.ts';
import {
  enterWizard,
  passwordsDiffer,
  prepareForm,
  reactivate,
  register,
  type RegistrationReply,
  welcomeText,
} from './company-account.ts';

/** The form that stays at the older address when the browser does not follow it to the new one. */

async function handleSubmit(form: HTMLFormElement) {
  if (passwordsDiffer()) return tell('Passwords do not match!');
  // `undefined` stands for a request that threw, which keeps it apart from a reply that carries a
  // refusal.
  const reply = await register(form).catch(() => undefined);
  if (!reply) return tell('❌ Registration failed. Please try again.');
  if (reply.success)
    return enterWizard(reply, `${welcomeText}\n\nLet's complete your company profile in 5 easy steps.`);
  if (reply.can_login) return offerLogin(reply);
  if (reply.can_reactivate) return offerReactivation(reply);
  return tell(`❌ Registration failed: ${reply.error || 'Please try again'}`);
}

async function offerLogin({ error = '', message = '', login_url }: RegistrationReply) {
  const question = `⚠️ ${error}\n\n${message}\n\nWould you like to go to the login page?`;
  if (await askYesNo(question, { verb: 'Go to login' })) location.assign(sameSitePath(login_url) || '/login');
}

async function offerReactivation(refusal: RegistrationReply) {
  const company = input('companyName').value;
  const question = `🔄 ${refusal.message ?? ''}\n\nWould you like to reactivate your account for ${company}?`;
  if (!(await askYesNo(question, { verb: 'Reactivate' }))) return;
  // The refusal of the registration supplies the `user_id`; company name and password are read
  // from the form again, so the form must still be filled in.
  const reply = await reactivate(refusal).catch(() => undefined);
  if (!reply) return tell('❌ Reactivation failed. Please try again.');
  if (reply.success) return enterWizard(reply, `✅ ${reply.message ?? ''}`);
  return tell(`❌ Reactivation failed: ${reply.error || 'Please try again'}`);
}

prepareForm();
onSubmit('registrationForm', 'Registering…', handleSubmit);
