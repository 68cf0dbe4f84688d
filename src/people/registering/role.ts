/*
 * Registers a person under the role in the form's `data-role`. The account comes first, because
 * its `uid` names the document written next.
 */
import { byId, typed } from '../../ui/by-id.ts';
import { tell } from '../../ui/dialogs.ts';
import { leaveFor } from '../../ui/leave.ts';
import { revealPasswords } from '../../ui/password-eye.ts';
import { createAccount } from '../hosted-account.ts';
import { wireRegistration, writeAuthUserDocument } from './self-registration.ts';

const role = byId('registerForm').dataset.role!;

revealPasswords();
wireRegistration(async (email, password) => {
  const { uid } = await createAccount(email, password);
  // For `operative` the spread of `false` adds nothing, so no `company_name` is written.
  await writeAuthUserDocument(uid, {
    email,
    role,
    ...(role !== 'operative' && { company_name: typed('companyName') }),
  });
  await tell('Registration successful! Redirecting to login...');
  await leaveFor('/login');
});
