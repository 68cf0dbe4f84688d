/*
 * Makes invites to one site and lets an account use them to join the company and that site. An
 * invite is stored with limits on its time and its uses, and is found again by the fingerprint of
 * its token. Accepting it joins the company first, then the site, and records the account's uid on
 * the invite last. The length of that list of uids is the count of uses, both for the limit and in
 * the staff's list.
 */
import { PORTAL_STAFF_ROLES } from '../../../src/runtime/roles.ts';
import { area, type AskedByUser, forRoles, forStaff, found, refuse } from '../../area.ts';
import { usersOnRecord } from '../../people.ts';
import { askNewcomer } from '../registers/records.ts';
import { sitesOf } from '../sites/records.ts';
import { members } from '../sites/visits.ts';
import { forAccounts, joinCompany } from './membership.ts';
import { day, fingerprintOf, hasEnded, newSecret, readableCode, siteInvites } from './records.ts';

/** A link or QR code that lets whoever holds it onto one site, as a visitor or a new starter. */

function create(asked: AskedByUser) {
  const { site_id, type, expires_in = 7 * day, max_uses = 1 } = asked.body;
  const site = found(sitesOf(asked).get(site_id), 'Site');
  if (type !== 'visitor' && type !== 'new_starter') throw refuse(400, 'An invite is for a visitor or a new starter');
  // Like the check on share codes, this is a negated range, so a value that is not a number is
  // refused too. Exactly 30 days is allowed.
  if (!(expires_in > 0 && expires_in <= 30 * day)) throw refuse(400, 'An invite lasts 30 days at most');
  if (!Number.isInteger(max_uses) || max_uses < 1) throw refuse(400, 'An invite is used at least once');

  const [join_code, secret] = newSecret(expires_in, readableCode(12));
  const fields = { site_id: site.id, type, max_uses };
  const { id, expires_at } = siteInvites(asked).add({
    ...fields,
    ...secret,
    company_id: asked.company,
    made_by: asked.user.id,
    used_by: [],
  });
  // The join code is not among the stored fields spelled out above, and the list of invites leaves
  // it out, so this reply is where staff get it.
  return { ok: true, invite: { ...fields, id, expires_at, join_code, join_path: `/accept-invite?token=${join_code}` } };
}

const accept = forAccounts((asked, account) => {
  const { store, body } = asked;
  // The search covers all companies, because the account may not belong to the inviting one yet.
  const invite = siteInvites.everywhere(store).first({ fingerprint: fingerprintOf(body.token) });
  if (!invite) throw refuse(404, 'This invite is not valid. Ask for a new one.');
  const { company_id, site_id, used_by } = invite;
  // A person whom the company disabled cannot come back through an invite. This stands before the
  // check for a repeated answer, so somebody disabled after using the invite is refused as well.
  if (usersOnRecord(store, company_id).first({ email: account.email.toLowerCase() })?.disabled) {
    throw refuse(403, 'Your access to this company was withdrawn. Ask its administrator.');
  }
  // The first answer may have been lost on the way.
  if (used_by.includes(account.uid)) return { ok: true, company_id };
  // The limit and the end are checked after the repeat. With max_uses 1, a second account gets a
  // 410, while the first one can ask again and still hear that it is in. The early return also
  // keeps a uid from being counted twice.
  if (used_by.length >= invite.max_uses) throw refuse(410, 'This invite has been used. Ask for a new one.');
  if (hasEnded(store, invite)) throw refuse(410, 'This invite has expired. Ask for a new one.');

  const person = joinCompany(store, account, {
    company_id,
    role: 'operative',
    needs_onboarding: true,
    visitor: invite.type === 'visitor',
    permissions: invite.type === 'visitor' ? [] : undefined,
    source: 'site invite',
  });
  const reach = { store, company: company_id };
  const member = { site_pk: site_id, user_email: person.email };
  // Somebody who is already on this site through another invite keeps the one membership instead
  // of getting a second.
  if (!members(reach).first(member)) {
    members(reach).add({ ...member, role: 'operative', added_at: new Date().toISOString() });
  }
  // The invite's site_id is the site's record id, while askNewcomer takes the site's own site_id
  // field, hence the lookup. The spread of reach puts the inviting company in place of whatever
  // the request carried.
  if (!person.visitor) askNewcomer({ ...asked, ...reach }, sitesOf(reach).get(site_id)!.site_id, person);
  siteInvites.everywhere(store).change(invite.id, { used_by: [...used_by, account.uid] });
  return { ok: true, company_id };
});

export default area({
  routes: {
    'GET /api/invites': forRoles([...PORTAL_STAFF_ROLES, 'contractor', 'director'], (asked) => ({
      ok: true,
      invites: siteInvites(asked)
        .all()
        .map(({ id, site_id, type, max_uses, used_by, expires_at }) => ({
          id,
          site_id,
          type,
          max_uses,
          uses: used_by.length,
          expires_at,
        })),
    })),
    'POST /api/invites': forStaff(create),
    'POST /api/invites/accept': accept,
  },
});
