import { isDelivered, type PortalInviteResult, ROLE_IDS, type TeamMember } from '../../../src/people/records.ts';
import { roleRoutes, type UserRole } from '../../../src/runtime/roles.ts';
import { asText, safeArray } from '../../../src/runtime/text.ts';
import { area, type AskedByUser, type Demo, forCompanyAdmins, found, Refusal, refuse } from '../../area.ts';
import { defaultPermissions, users } from '../../people.ts';
import { byEmail, bySms } from './delivery.ts';
import { invitePerson, keepDraft, sendInvite } from './inviting.ts';
import { changePerson, disablePerson, forAccounts, joinCompany } from './membership.ts';
import {
  companyNameOf,
  fingerprintOf,
  hasRunOut,
  invitees,
  inviteSettings,
  peopleOf,
  personOfInvitee,
  personWithEmail,
  personWithId,
  redeemedInvites,
  settingsOf,
} from './records.ts';
import { companyRole } from './roles.ts';

/** The directory in which administrators keep their company's people, and the invitations that go out from it. */

const forAdministrators = (answer: (asked: AskedByUser) => object | void) =>
  forCompanyAdmins((asked) => ({ success: true, ...answer(asked) }));

const personAsked = (asked: AskedByUser) => found(personWithId(asked, asked.params.id), 'User');

function list(asked: AskedByUser, withDisabled: boolean) {
  const all = peopleOf(asked).map(({ listed }) => listed);
  return { company: companyNameOf(asked), users: all.filter(({ status }) => withDisabled || status !== 'disabled') };
}

/** One who cannot be invited does not keep the others from it. */
function inviteTeam(asked: AskedByUser) {
  const results = safeArray<TeamMember>(asked.body.team_members).map((member): PortalInviteResult => {
    try {
      const reply = invitePerson(asked, member);
      const { user, email, sms } = reply;
      return { email: member.email, user, delivered: isDelivered(reply), email_delivery: email, sms };
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
      return { email: member.email, delivered: false, error: error.message };
    }
  });
  return { results, invitations_sent: results.filter(({ delivered }) => delivered).length };
}

function update(asked: AskedByUser) {
  const { email, name, mobile, role, permissions } = asked.body;
  const given = (text: unknown) => (text === undefined ? undefined : asText(text));
  changePerson(asked, found(personWithEmail(asked, email), 'User'), {
    name: given(name),
    mobile: given(mobile),
    role: given(role),
    permissions: Array.isArray(permissions) ? permissions.map(asText) : undefined,
  });
}

function saveSettings(asked: AskedByUser) {
  const { invite_expiry_days, reminders_enabled, default_role } = asked.body.settings ?? {};
  if (!Number.isInteger(invite_expiry_days) || invite_expiry_days < 1 || invite_expiry_days > 365) {
    throw refuse(400, 'An invite can last from 1 to 365 days');
  }
  if (!ROLE_IDS.includes(default_role)) throw refuse(400, 'This role cannot be the default');
  for (const { id } of inviteSettings(asked).all()) inviteSettings(asked).remove(id);
  inviteSettings(asked).add({ invite_expiry_days, reminders_enabled: Boolean(reminders_enabled), default_role });
}

/** Reaches the company's own people only. Without a channel named, e-mail is what a company prefers. */
function notify(asked: AskedByUser) {
  const { emails, subject, message, link, channels } = asked.body;
  if (!asText(message)) throw refuse(400, 'A message is needed');
  const text = [subject, message, link].map(asText).filter(Boolean).join('\n');
  const wanted = new Set(safeArray(emails).map((email) => asText(email).toLowerCase()));
  const reached = peopleOf(asked)
    .filter(({ listed }) => wanted.has(listed.email.toLowerCase()))
    .map(({ listed }) => ({
      email: (channels?.email || !channels?.sms) && byEmail(asked, listed.email, text).ok,
      sms: channels?.sms && bySms(asked, listed.mobile, text).ok,
    }));
  return {
    counts: {
      delivered_total: reached.filter(({ email, sms }) => email || sms).length,
      email_delivered: reached.filter(({ email }) => email).length,
      sms_delivered: reached.filter(({ sms }) => sms).length,
    },
  };
}

const redeemInvite = forAccounts(({ store, body }, account) => {
  const redemption = { fingerprint: fingerprintOf(body.token), uid: account.uid };
  // The first answer may have been lost on the way. Nothing is given a second time.
  if (redeemedInvites(store).first(redemption) && users(store).first({ uid: account.uid })) return;
  const invitee = invitees.everywhere(store).first({ fingerprint: redemption.fingerprint });
  if (!invitee) throw refuse(404, 'This invitation has been used or is not valid. Ask for a new one.');
  if (hasRunOut({ expires_at: invitee.expires_at! }))
    throw refuse(410, 'This invitation has expired. Ask for a new one.');
  if (invitee.email !== account.email.toLowerCase()) throw refuse(403, 'This invitation is for another email address.');
  joinCompany(store, account, {
    company_id: invitee.company_id,
    role: companyRole(invitee.role),
    role_name: invitee.role,
    contact_name: invitee.name,
    mobile: invitee.mobile,
    permissions: invitee.permissions,
    invited_at: invitee.invite_sent_at,
    source: 'invitation',
  });
  redeemedInvites(store).add(redemption);
});

export default area({
  routes: {
    'GET /api/portal/users': forAdministrators((asked) => list(asked, asked.query.get('include_disabled') === '1')),
    'GET /api/portal/users/list': forAdministrators((asked) => list(asked, true)),
    'GET /api/portal/users/get': forAdministrators((asked) => ({
      company: companyNameOf(asked),
      user: found(personWithEmail(asked, asked.query.get('email')), 'User').listed,
    })),
    'POST /api/portal/users/draft': forAdministrators((asked) => ({
      user: personOfInvitee(keepDraft(asked, asked.body)).listed,
    })),
    'POST /api/portal/users/invite': forAdministrators((asked) =>
      asked.body.team_members ? inviteTeam(asked) : invitePerson(asked, asked.body),
    ),
    'POST /api/portal/users/save-and-invite': forAdministrators(inviteTeam),
    'POST /api/portal/users/:id/resend-invite': forAdministrators((asked) => {
      const { invitee } = personAsked(asked);
      if (invitee?.status !== 'invited' && invitee?.status !== 'failed') throw refuse(409, 'No invitation is out');
      return sendInvite(asked, invitee);
    }),
    'POST /api/portal/users/:id/disable': forAdministrators((asked) => disablePerson(asked, personAsked(asked))),
    'DELETE /api/portal/users/:id': forAdministrators((asked) => {
      const { invitee } = personAsked(asked);
      if (invitee?.status !== 'draft') throw refuse(409, 'Only a draft can be deleted');
      invitees(asked).remove(invitee.id);
    }),
    'POST /api/portal/users/update': forAdministrators(update),
    'GET /api/portal/users/settings': forAdministrators((asked) => ({ settings: settingsOf(asked) })),
    'POST /api/portal/users/settings': forAdministrators(saveSettings),
    'POST /api/portal/notifications/send': forAdministrators(notify),
    'POST /api/users/redeem-invite': redeemInvite,
    'GET /api/rbac/roles': forAdministrators(() => ({
      roles: (Object.keys(roleRoutes) as UserRole[]).map((role) => ({ role, permissions: defaultPermissions(role) })),
    })),
  },
  seed,
});

function seed(demo: Demo) {
  const add = (name: string, email: string, role: string, more: object) =>
    invitees(demo).add({ company_id: demo.company, name, email, mobile: '', role, status: 'draft', ...more });
  add('Aled Pryce', 'aled.pryce@demo.example', 'Engineer', { mobile: '07700 900211' });
  add('Bronwen Tate', 'bronwen.tate@demo.example', 'Site Manager', {
    mobile: '07700 900212',
    status: 'invited',
    invite_sent_at: demo.inDays(-2),
  });
  add('Callum Frost', 'callum.frost@demo.invalid', 'Site Operative', {
    status: 'failed',
    invite_sent_at: demo.inDays(-1),
    delivery_error: 'No mailbox was found for callum.frost@demo.invalid',
  });
}
