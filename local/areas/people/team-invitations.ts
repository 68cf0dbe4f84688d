/*
 * Invites people into a company by e-mail and text message, and takes their acceptance on the join
 * page. The staff's routes check who may give the role, deliver a new token and keep its secret
 * part on the invitation. The invited person's routes find the invitation by the token's
 * fingerprint, in whichever company it is. The stored status is pending, accepted or cancelled,
 * while expired is worked out from the end date whenever the status is read. Code that asks
 * whether an invitation is open must therefore go through statusOf, not the stored field.
 */
import { asText } from '../../../src/runtime/text.ts';
import { area, type Asked, type AskedByUser, type Demo, forAnyone, forStaff, found, refuse } from '../../area.ts';
import { users } from '../../people.ts';
import type { Saved } from '../../store.ts';
import { byEmail, bySms, isMobile } from './delivery.ts';
import { forAccounts, joinCompany } from './membership.ts';
import { checkIsNobodyElses } from './inviting.ts';
import {
  checkedEmail,
  companyNameOf,
  day,
  fingerprintOf,
  hasRunOut,
  newSecret,
  personWithEmail,
  settingsOf,
  type TeamInvitation,
  teamInvitations,
} from './records.ts';
import { checkMayGive, companyRole, isAdministrator } from './roles.ts';

/** Invitations by text and e-mail that are accepted on the join page. */

const statusOf = (invitation: TeamInvitation) =>
  invitation.status === 'pending' && hasRunOut(invitation) ? 'expired' : invitation.status;

/** The sender is told that both are on their way, so both must be. The text goes last: a bounce would leave its link dead. */
function deliver(asked: AskedByUser, { operative_email, operative_phone }: Partial<TeamInvitation>) {
  // Each delivery gets a new token. On a resend the returned secret replaces the stored
  // fingerprint, so the link sent earlier stops working.
  const [token, secret] = newSecret(settingsOf(asked).invite_expiry_days * day);
  const text = `${asked.user.contact_name} invites you to join ${companyNameOf(asked)} on Brontavel: ${asked.origin}`;
  // This is checked before the e-mail goes, so an unusable number stops the delivery with nothing
  // sent.
  if (!isMobile(operative_phone)) throw refuse(400, 'No usable mobile number');
  const email = byEmail(asked, operative_email!, `${text}/join?token=${token}`);
  if (!email.ok) throw refuse(400, email.error!);
  bySms(asked, operative_phone, `${text}/join/${token}`);
  // Nothing is saved here. The caller has to store these fields, or the token just sent will match
  // no invitation.
  return { ...secret, sent_at: new Date().toISOString() };
}

function send(asked: AskedByUser) {
  const { body, user, company } = asked;
  const invited = {
    operative_name: asText(body.name),
    operative_email: checkedEmail(body.email),
    operative_phone: asText(body.phone),
    operative_role: asText(body.role) || 'operative',
  };
  const { operative_email } = invited;
  if (!invited.operative_name) throw refuse(400, 'A name is needed');
  // This also refuses a role name that companyRole does not know, so a stored invitation carries a
  // name that can be turned into a role on acceptance.
  checkMayGive(user, invited.operative_role);
  checkIsNobodyElses(asked, operative_email, invited.operative_name);
  const known = personWithEmail(asked, operative_email)?.user;
  // Someone active in the company needs no invitation. A disabled person may be invited again, but
  // by an administrator only, since accepting would undo the administrator's decision.
  if (known && !known.disabled) throw refuse(409, `${operative_email} is in your company already`);
  if (known && !isAdministrator(user)) throw refuse(403, 'Only an administrator can bring back a disabled person');
  // The status is worked out for each earlier invitation, so an expired one does not stand in the
  // way of a new one, and neither does a cancelled or accepted one.
  if (teamInvitations(asked).all({ operative_email }).map(statusOf).includes('pending')) {
    throw refuse(409, `${operative_email} has an invitation already. Resend it from the list.`);
  }
  // Delivery comes before the record is added, so a failed delivery leaves no pending invitation
  // that would block the next try.
  const sent = deliver(asked, invited);
  teamInvitations(asked).add({
    ...invited,
    ...sent,
    company_id: company,
    inviter_name: user.contact_name,
    status: 'pending',
  });
  return { success: true };
}

function pendingAsked(asked: AskedByUser) {
  const invitation = found(teamInvitations(asked).get(asked.params.id!), 'Invitation');
  // The right to give the role is checked again for resending and cancelling. An invitation as a
  // supervisor, for example, is out of reach for staff who are not administrators.
  checkMayGive(asked.user, invitation.operative_role);
  // This reads the stored status on purpose: an expired invitation is still stored as pending, so
  // it can be resent or cancelled.
  if (invitation.status !== 'pending') throw refuse(409, `This invitation is ${invitation.status}`);
  return invitation;
}

function invitationOf({ store }: Asked, token: unknown) {
  const invitation = teamInvitations.everywhere(store).first({ fingerprint: fingerprintOf(token) });
  if (!invitation) throw refuse(404, 'Invalid or expired invitation');
  return { invitation, company_name: companyNameOf({ store, company: invitation.company_id }) };
}

function checkOpen(invitation: Saved<TeamInvitation>) {
  const status = statusOf(invitation);
  if (status === 'accepted') throw refuse(410, 'This invitation has been accepted already. Please sign in.');
  // The verb follows the status: "has expired", but "was cancelled".
  if (status !== 'pending') throw refuse(410, `This invitation ${status === 'expired' ? 'has' : 'was'} ${status}.`);
}

const accept = forAccounts((asked, account) => {
  const { store, body } = asked;
  const { invitation, company_name } = invitationOf(asked, body.token);
  const { company_id, operative_role } = invitation;
  // Only the account's side is put in small letters, so the address on the invitation has to be
  // stored in small letters to match.
  if (invitation.operative_email !== account.email.toLowerCase()) {
    throw refuse(403, 'This invitation is for another email address.');
  }
  // The first answer may have been lost on the way.
  const isIn = invitation.status === 'accepted' && users(store, company_id).first({ uid: account.uid });
  // Both conditions count. Somebody who accepted but no longer has a user record in the company
  // falls through to checkOpen and is told that the invitation was used.
  if (isIn) return { success: true, company_name };

  checkOpen(invitation);
  // The invitation keeps the role's name as the sender typed it, and companyRole turns it into a
  // platform role here. Name and mobile come from the invitation too, not from the request.
  joinCompany(store, account, {
    company_id,
    role: companyRole(operative_role),
    contact_name: invitation.operative_name,
    mobile: invitation.operative_phone,
    invited_at: invitation.sent_at,
    source: 'team invitation',
  });
  // The status changes after joining, so if joinCompany refuses, the invitation stays open.
  teamInvitations.everywhere(store).change(invitation.id, { status: 'accepted' });
  return { success: true, company_name };
});

export default area({
  routes: {
    'POST /api/invitations/send': forStaff(send),
    'GET /api/invitations/list': forStaff((asked) => ({
      success: true,
      invitations: teamInvitations(asked)
        .all()
        .reverse()
        .map((invitation) => ({ ...invitation, fingerprint: undefined, status: statusOf(invitation) })),
    })),
    'POST /api/invitations/:id/resend': forStaff((asked) => {
      const invitation = pendingAsked(asked);
      // The delivery's new fingerprint, end and sending time overwrite the old ones, which also
      // brings an expired invitation back to pending.
      teamInvitations(asked).change(invitation.id, deliver(asked, invitation));
      return { success: true };
    }),
    'DELETE /api/invitations/:id': forStaff((asked) => {
      // The record stays in the list as cancelled, and its token then fails in checkOpen.
      teamInvitations(asked).change(pendingAsked(asked).id, { status: 'cancelled' });
      return { success: true };
    }),
    'GET /api/invitations/check/:token': forAnyone((asked) => {
      const { invitation, company_name } = invitationOf(asked, asked.params.token);
      checkOpen(invitation);
      // No sign-in is needed here, so the reply picks out only what the join page shows and leaves
      // out the phone number, the role and the fingerprint.
      const { inviter_name, operative_name, operative_email } = invitation;
      return { success: true, invitation: { inviter_name, company_name, operative_name, operative_email } };
    }),
    'POST /api/invitations/accept': accept,
  },
  seed,
});

function seed(demo: Demo) {
  const sent = [
    ['Owen Vaughan', 'plumber', 12, 'pending'],
    ['Grace Obi', 'operative', 9, 'accepted'],
    ['Marta Silva', 'electrician', 1, 'pending'],
  ] as const;
  // Each invitation ends 7 days after it was sent. The one sent 12 days ago ended 5 days ago and
  // so shows as expired, the one sent yesterday has 6 days left, and the accepted one stays
  // accepted although its time is over.
  for (const [operative_name, operative_role, daysAgo, status] of sent) {
    teamInvitations(demo).add({
      ...newSecret((7 - daysAgo) * day)[1],
      company_id: demo.company,
      operative_name,
      operative_email: `${operative_name.toLowerCase().replace(' ', '.')}@demo.example`,
      operative_phone: `+447700900${300 + daysAgo}`,
      operative_role,
      inviter_name: demo.person('site_manager').contact_name,
      sent_at: demo.inDays(-daysAgo),
      status,
    });
  }
}
