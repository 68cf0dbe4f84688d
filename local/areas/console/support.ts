/*
 * Gives directors the tools to hand out internal logins, free an email address and read set-up
 * records, plus a health answer for anyone. Inviting touches the login and the user's record, and
 * purging also reaches invitations and company registrations, so each runs inside
 * `store.together`. Purging checks everybody with the address before it changes anything.
 */
import { randomBytes } from 'node:crypto';
import { asText } from '../../../src/runtime/text.ts';
import { platformRoles } from '../../access.ts';
import { area, type AskedByUser, forAnyone, found, refuse } from '../../area.ts';
import {
  accountByEmail,
  accounts,
  addAccount,
  companies,
  defaultPermissions,
  sealPassword,
  users,
  usersOnRecord,
} from '../../people.ts';
import { setupRecords } from '../company/records.ts';
import { releasePerson } from '../people/membership.ts';
import { checkedEmail, invitees, personOfUser } from '../people/records.ts';
import { forDirectors } from './directors.ts';

/** The operators' tools: the backend's pulse, the companies' set-up records, internal logins, and freeing an address. */

function inviteUser({ store, user: inviter, body }: AskedByUser) {
  const email = checkedEmail(body.email);
  const role = platformRoles.find((known) => known === body.role);
  const password = asText(body.password);
  if (!role) throw refuse(400, 'This is not an internal role');
  if (password && password.length < 8) throw refuse(400, 'Password must be at least 8 characters.');

  const known = accountByEmail(store, email);
  // Only a new login without a given password gets a temporary one: 12 random bytes, which are 16
  // characters in base64url. Otherwise the JSON reply has no such field.
  const temp_password = known || password ? undefined : randomBytes(12).toString('base64url');
  const { uid } = known ?? addAccount(store, email, temp_password ?? password);
  // An invitation without a password leaves that of an existing login as it was.
  if (known && password) accounts(store).change(known.id, { password: sealPassword(password) });

  // Looking among everybody on record finds a disabled person too, where `users` would not and a
  // second record would be added.
  const user = usersOnRecord(store).first({ uid });
  const standing = {
    role,
    permissions: defaultPermissions(role),
    contact_name: asText(body.display_name) || user?.contact_name || email,
  };
  // An existing user keeps their company; a new one joins that of the inviter.
  if (user) users(store).change(user.id, standing);
  else users(store).add({ ...standing, uid, email, company_id: inviter.company_id });
  return { ok: true, user: { email, role }, temp_password };
}

/** The user's record stays under another address, because their signatures and claims name it. */
function purge(asked: AskedByUser) {
  const { store, body } = asked;
  const email = checkedEmail(body.email);
  const isNamed = (record?: { email: string }) => record?.email.toLowerCase() === email;
  const people = usersOnRecord(store).all(isNamed);
  // One person with an internal role stops the whole purge, before anybody has been released.
  if (people.some(({ role }) => platformRoles.some((internal) => internal === role))) {
    throw refuse(409, 'This is the login of somebody who runs the platform');
  }
  // Releasing comes first, while the user still has the address. The new one contains the id, so
  // two purged users do not collide.
  for (const user of people) {
    releasePerson({ ...asked, company: user.company_id }, personOfUser(user));
    users(store).change(user.id, { email: `purged-${user.id}@purged.invalid` });
  }
  // Logins are searched by address and not through the users found, so one without a user goes as
  // well.
  const logins = accounts(store).all(isNamed);
  for (const { id } of logins) accounts(store).remove(id);
  const invited = invitees.everywhere(store).all(isNamed);
  for (const { id } of invited) invitees.everywhere(store).remove(id);
  // The company stays; just the address in its registration is emptied.
  const registered = companies(store).all(({ registration }) => isNamed(registration));
  for (const { id, registration } of registered)
    companies(store).change(id, { registration: { ...registration!, email: '' } });
  return {
    ok: true,
    users_found: people.length,
    portal_access_found: logins.length + invited.length,
    subcontractors_found: registered.length,
  };
}

export default area({
  routes: {
    'GET /api/health': forAnyone(({ store }) => ({ ok: !store.isEmpty(), git_sha: 'local' })),
    'GET /api/director/onboarding-files': forDirectors(({ store }) => ({
      files: setupRecords
        .everywhere(store)
        .all()
        .map(({ filename }) => ({ filename })),
    })),
    'GET /api/director/onboarding-data/:filename': forDirectors(({ store, params }) =>
      found(setupRecords.everywhere(store).first({ filename: params.filename }), 'Setup record'),
    ),
    'POST /api/director/invite-user': forDirectors((asked) => asked.store.together(() => inviteUser(asked))),
    // The role stands in the user's record here, and every request reads it there: no claim can be missing.
    'POST /api/director/ensure-claims': forDirectors(({ user }) => ({ ok: true, uid: user.uid })),
    'POST /api/director/support/purge-subcontractor-email': forDirectors((asked) =>
      asked.store.together(() => purge(asked)),
    ),
  },
});
