/*
 * Shares the steps of a self-registration between pages. `wireRegistration` compares the typed
 * pairs and leaves the account itself to its callback; `writeAuthUserDocument` stores the person's
 * record under the `uid` that such a callback obtains.
 */
import { reasonOf, tellPlainly } from '../../runtime/request.ts';
import { input, typed } from '../../ui/by-id.ts';
import { tell } from '../../ui/dialogs.ts';
import { faultAt, onSubmit } from '../forms.ts';
import { hosted, inWords } from '../hosted-account.ts';

/** Hands the e-mail and password of `registerForm` on once both were typed twice alike, and tells of any failure. */
export function wireRegistration(register: (email: string, password: string) => Promise<unknown>) {
  hosted().catch(() => {});
  onSubmit('registerForm', 'Creating account…', async () => {
    try {
      const password = input('password').value;
      // Throwing skips `register` and lands in the catch below, so a mismatch is told the same way
      // as a failed registration.
      if (typed('email') !== typed('confirmEmail')) throw faultAt('confirmEmail', 'Emails do not match!');
      if (password !== input('confirmPassword').value) throw faultAt('confirmPassword', 'Passwords do not match!');
      await register(typed('email'), password);
    } catch (error) {
      await tell(reasonOf(error) || 'Registration failed.');
    }
  });
}

interface AuthUserDocument {
  email: string;
  role: string;
  name?: string;
  company_id?: string;
  company_name?: string;
}

/**
 * A module that fails to load and a write that fails go through different handlers. `createdAt`
 * comes after the spread, so it is always the time of this call.
 */
export async function writeAuthUserDocument(uid: string, fields: AuthUserDocument) {
  const { writeUserDocument } = await import('../../runtime/user-document.ts').catch(tellPlainly);
  await writeUserDocument(uid, { ...fields, createdAt: new Date().toISOString() }).catch(inWords);
}
