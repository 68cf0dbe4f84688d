import { createHash, randomInt } from 'node:crypto';
import type {
  CompanyOperative,
  PortalInviteSettings,
  PortalUser,
  PortalUserStatus,
} from '../../../src/people/records.ts';
import { asText } from '../../../src/runtime/text.ts';
import { type AskedByUser, refuse } from '../../area.ts';
import { companies, defaultPermissions, type SavedUser, users, usersOnRecord } from '../../people.ts';
import { randomHex } from '../../random.ts';
import { kind, platformKind, type Reach, type Saved, type Store } from '../../store.ts';
import { currentSites } from '../sites/records.ts';
import { members } from '../sites/visits.ts';
import { roleNamed } from './roles.ts';

/** A link's secret. Only its fingerprint is kept: whoever reads the store cannot use it. */
export interface Secret {
  fingerprint: string;
  expires_at: string;
}

export const fingerprintOf = (token: unknown) => createHash('sha256').update(asText(token)).digest('hex');
export const hasRunOut = ({ expires_at }: { expires_at: string }) => Date.parse(expires_at) <= Date.now();
export const inSeconds = (seconds: number) => new Date(Date.now() + seconds * 1000).toISOString();
export const day = 86_400;

/** Without the letters and digits that are taken for each other. */
export const readableCode = (length: number) =>
  Array.from({ length }, () => 'ABCDEFGHJKMNPQRSTUVWXYZ23456789'[randomInt(31)]).join('');

export function newSecret(seconds: number, token = randomHex(24)): [token: string, kept: Secret] {
  return [token, { fingerprint: fingerprintOf(token), expires_at: inSeconds(seconds) }];
}

/** Somebody whom a company has written down or invited. On accepting, the record gives way to a user. */
export interface Invitee extends Partial<Secret> {
  company_id: string;
  name: string;
  email: string;
  mobile: string;
  role: string;
  status: Exclude<PortalUserStatus, 'active'>;
  /** Those of the role, unless they were changed. */
  permissions?: string[];
  invite_sent_at?: string;
  reminder_count?: number;
  delivery_error?: string | null;
}

export interface TeamInvitation extends Secret {
  company_id: string;
  operative_name: string;
  operative_email: string;
  operative_phone: string;
  operative_role: string;
  inviter_name: string;
  sent_at: string;
  status: 'pending' | 'accepted' | 'cancelled';
}

/** A secret that is shown to the one who made it, who could keep a copy. */
interface ShownSecret extends Secret {
  company_id: string;
  /** The user's number. */
  made_by: number;
}

/** It ends with its maker's access, or a dismissed manager could come back in by it, or go on reading by it. */
export const hasEnded = (store: Store, secret: ShownSecret) =>
  hasRunOut(secret) || !users(store, secret.company_id).get(secret.made_by);

export interface SiteInvite extends ShownSecret {
  site_id: number;
  type: 'visitor' | 'new_starter';
  max_uses: number;
  /** The accounts that came in by it. */
  used_by: string[];
}

/** Hangs on a wall, and only lets people ask: its token is no secret. */
export interface CompanyJoinInvite {
  company_id: string;
  token: string;
  expires_at: string;
}

export interface JoinRequest {
  company_id: string;
  uid: string;
  email: string;
  role: string;
  created_at: string;
  status: 'pending' | 'approved' | 'rejected' | 'suspended';
}

export const invitees = kind<Invitee>('invitees');
export const inviteSettings = kind<PortalInviteSettings>('invite-settings');
export const teamInvitations = kind<TeamInvitation>('team-invitations');
export const siteInvites = kind<SiteInvite>('site-invites');
export const companyJoinInvites = kind<CompanyJoinInvite>('company-join-invites');
export const shareCodes = kind<ShownSecret & { operative_id: number }>('share-codes');
export const redeemedInvites = platformKind<{ fingerprint: string; uid: string }>('redeemed-invites');
export const joinRequests = kind<JoinRequest>('join-requests');

export const settingsOf = (reach: Reach): PortalInviteSettings =>
  inviteSettings(reach).all()[0] ?? { invite_expiry_days: 7, reminders_enabled: true, default_role: 'operative' };

export const companyNameOf = ({ store, company }: Reach) =>
  companies(store).first({ company_id: company })?.company_name ?? company;

/** A visitor knows only the sites to which they were invited. */
export function sitesKnownTo(asked: AskedByUser) {
  const { visitor, email } = asked.user;
  return currentSites(asked).filter(({ id }) => !visitor || members(asked).first({ site_pk: id, user_email: email }));
}

export const isEmail = (text: string) => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text);

export function checkedEmail(email: unknown) {
  const address = asText(email).toLowerCase();
  if (!isEmail(address)) throw refuse(400, 'Enter a valid email address');
  return address;
}

/** A line of the directory, and the record that it was made from. */
export type Person = { listed: PortalUser & { id: number; email: string; role: string; permissions: string[] } } & (
  { user: SavedUser; invitee?: undefined } | { user?: undefined; invitee: Saved<Invitee> }
);

/** Users and invitees share one list, and the paths that name a line of it. */
const firstInviteeId = 1_000_000;

function roleShown({ role, role_name, visitor }: SavedUser) {
  if (visitor) return 'Visitor';
  return role_name && roleNamed(role_name) === role ? role_name : role;
}

export const personOfUser = (user: SavedUser): Person => ({
  user,
  listed: {
    id: user.id,
    name: user.contact_name,
    email: user.email,
    mobile: user.mobile ?? '',
    role: roleShown(user),
    status: user.disabled ? 'disabled' : 'active',
    invite_sent_at: user.invited_at ?? null,
    accepted_at: user.joined_at ?? null,
    permissions: user.permissions ?? [],
    source: user.source ?? 'account',
  },
});

export const personOfInvitee = (invitee: Saved<Invitee>): Person => ({
  invitee,
  listed: {
    id: firstInviteeId + invitee.id,
    name: invitee.name,
    email: invitee.email,
    mobile: invitee.mobile,
    role: invitee.role,
    status: invitee.status,
    invite_sent_at: invitee.invite_sent_at ?? null,
    accepted_at: null,
    reminder_count: invitee.reminder_count ?? 0,
    delivery_status: invitee.invite_sent_at ? (invitee.delivery_error ? 'failed' : 'delivered') : null,
    delivery_error: invitee.delivery_error ?? null,
    permissions: invitee.permissions ?? defaultPermissions(roleNamed(invitee.role) ?? ''),
    source: 'directory',
  },
});

/** One line for each address: somebody who left and is invited again shows as invited. */
export function peopleOf(reach: Reach): Person[] {
  const joined = usersOnRecord(reach.store, reach.company).all().map(personOfUser);
  const lines = [
    ...joined.filter(({ user }) => user?.disabled),
    ...invitees(reach).all().map(personOfInvitee),
    ...joined.filter(({ user }) => !user?.disabled),
  ];
  return [...new Map(lines.map((person) => [person.listed.email.toLowerCase(), person])).values()];
}

export const personWithId = (reach: Reach, id: unknown) =>
  peopleOf(reach).find(({ listed }) => listed.id === Number(id));

export const personWithEmail = (reach: Reach, email: unknown) =>
  peopleOf(reach).find(({ listed }) => listed.email.toLowerCase() === asText(email).toLowerCase());

/** The older screens know a permission by a flag. */
const flagKeys: Record<string, string> = {
  blank_forms: 'forms.view',
  rams: 'rams.view',
  folders: 'kestrelbox.view',
  training_matrix: 'training_matrix.view',
};

function flagsOf(permissions: readonly string[]) {
  const features = permissions.filter((key) => key.startsWith('feature.'));
  return Object.fromEntries([
    ...Object.entries(flagKeys).map(([flag, key]) => [flag, permissions.includes(key)]),
    ...features.map((key) => [key.slice('feature.'.length), true]),
  ]);
}

export function withFlags(permissions: readonly string[], flags: unknown) {
  if (typeof flags !== 'object' || flags === null || Array.isArray(flags)) {
    throw refuse(400, 'Permissions are an object of flags');
  }
  const kept = permissions.filter((key) => !key.startsWith('feature.') && !Object.values(flagKeys).includes(key));
  const raised = Object.entries(flags).filter(([, isOn]) => isOn === true);
  return [...kept, ...raised.map(([flag]) => (Object.hasOwn(flagKeys, flag) ? flagKeys[flag]! : `feature.${flag}`))];
}

const siteRoles = ['operative', 'supervisor', 'site_supervisor', 'site_manager', 'company_admin'];

/** The people who work on sites, in the older screens' words. Those who were removed have no account here any more. */
export const companyOperatives = (reach: Reach): CompanyOperative[] =>
  peopleOf(reach).flatMap(({ listed, user, invitee }) => {
    const { id, name, email, status } = listed;
    const role = user ? user.role : (roleNamed(invitee.role) ?? '');
    const isListed = user ? user.uid !== '' && !user.visitor : status !== 'draft';
    if (!isListed || !siteRoles.includes(role)) return [];
    return {
      id,
      name,
      email,
      user_email: email,
      role: role === 'company_admin' ? 'admin' : role,
      permissions: flagsOf(listed.permissions),
      status: status === 'disabled' ? 'suspended' : status,
    };
  });
