import { ApiError, apiFetch, type JudgedOptions, refusalText } from '../runtime/request.ts';
import { asRecord, safeArray } from '../runtime/text.ts';
import { once } from '../ui/unanswered.ts';
import type {
  CompanyOperative,
  PortalBulkInviteReply,
  PortalInviteReply,
  PortalInviteSettings,
  PortalNotification,
  PortalUser,
  PortalUserReply,
  TeamMember,
} from './records.ts';

/** A company's people. Every function throws an `ApiError` with a text fit to be shown, and the reply in `data`. */

const PORTAL_USERS_API = '/api/portal/users';
const PORTAL_NOTIF_API = '/api/portal/notifications';

/**
 * Where `succeedsBy` names what decides, nothing else does: a success may come without a body, or with an `error` about
 * a text message that did not arrive. Else `success: false` and an `error` each mean a refusal, and so does a reply that
 * is no JSON, unless none is expected.
 * `otherwise` is told when the backend gives no reason; "{status}" in it becomes the status.
 */
export async function ask<T>(path: string, otherwise: string, options: JudgedOptions = {}): Promise<T> {
  // A cookie alone may say who is signed in, also where the backend has an origin of its own.
  const credentials = path.startsWith('/api/portal/') ? 'include' : undefined;
  const { ok, status, data } = await apiFetch<T>(path, { succeedsBy: 'no denial', credentials, ...options });
  if (ok && options.succeedsBy) return data;
  const { error, raw } = asRecord(data);
  const isUnreadable = raw !== undefined && !(raw === '' && (options.method === 'DELETE' || status === 204));
  if (ok && !error && !isUnreadable) return data;
  const words = { otherwise: ok && isUnreadable ? 'Non-JSON response' : otherwise.replace('{status}', String(status)) };
  throw new ApiError(refusalText(data, status, words), status, data);
}

export const post = <T>(path: string, otherwise: string, body?: object, options?: JudgedOptions) =>
  ask<T>(path, otherwise, { method: 'POST', body, ...options });

const userAt = (id: string | number) => `${PORTAL_USERS_API}/${encodeURIComponent(id)}`;

export const fetchDirectory = () =>
  ask<{ users?: PortalUser[]; company?: string }>(PORTAL_USERS_API, 'Failed to load users', {
    query: { include_disabled: 1 },
  });

export const fetchUserList = async () =>
  safeArray<PortalUser>((await ask<{ users?: unknown }>(`${PORTAL_USERS_API}/list`, 'Failed to load users')).users);

export const fetchUser = (email: string) =>
  ask<{ user?: PortalUser; company?: string }>(`${PORTAL_USERS_API}/get`, 'Failed to load user', { query: { email } });

export const saveDraft = (member: TeamMember, otherwise = 'Draft save failed') =>
  post<PortalUserReply>(`${PORTAL_USERS_API}/draft`, otherwise, member);

/** Ask `isDelivered` of the reply before saying that it was. */
export const inviteUser = (member: TeamMember, otherwise = 'Invite failed', options?: JudgedOptions) =>
  post<PortalInviteReply>(
    `${PORTAL_USERS_API}/invite`,
    otherwise,
    { ...member, send_invitations: true },
    { through: once({ about: member.email, key: member.email }), ...options },
  );

/** Backends whose `invite` takes one person only take a team at `save-and-invite`. */
export const inviteTeam = (team_members: readonly TeamMember[], at: 'invite' | 'save-and-invite' = 'invite') =>
  post<PortalBulkInviteReply>(`${PORTAL_USERS_API}/${at}`, 'Unexpected response (HTTP {status})', {
    team_members,
    send_invitations: true,
  });

export const resendInvite = (id: string | number) =>
  post<PortalInviteReply>(`${userAt(id)}/resend-invite`, 'Resend failed', {}, { through: once() });

export const disableUser = (id: string | number) =>
  post(`${userAt(id)}/disable`, 'Disable failed', { reason: 'Offboarded from directory' }, { isDecision: true });

export const deleteDraft = (id: string | number) =>
  ask(userAt(id), 'Delete failed (HTTP {status})', { method: 'DELETE' });

export const updateUser = (changes: Partial<TeamMember> & { permissions?: string[] }, otherwise = 'Update failed') =>
  post(`${PORTAL_USERS_API}/update`, otherwise, changes, { isDecision: true });

export const fetchInviteSettings = () =>
  ask<{ settings?: Partial<PortalInviteSettings> }>(`${PORTAL_USERS_API}/settings`, 'Failed to load settings');

export const saveInviteSettings = (settings: PortalInviteSettings) =>
  post(`${PORTAL_USERS_API}/settings`, 'Save settings failed', { settings }, { isDecision: true });

export const sendNotification = (notification: PortalNotification) =>
  post<{ counts?: { delivered_total?: number; email_delivered?: number; sms_delivered?: number } }>(
    `${PORTAL_NOTIF_API}/send`,
    'Reminder failed',
    notification,
    { through: once() },
  );

/** Of a change to an operative only the status counts. */
async function change(path: string, method: string, otherwise: string, body?: OperativeChanges) {
  const through = method === 'POST' ? once({ about: body?.user_email, key: body?.user_email }) : undefined;
  const { ok, status, data } = await apiFetch(path, { method, body, through });
  if (!ok) throw new ApiError(refusalText(data, status, { otherwise }), status, data);
}

const operativesAt = (company: string | number) => `/api/subcontractor/${encodeURIComponent(company)}/operatives`;
const operativeAt = (id: string | number) => `/api/operative/${encodeURIComponent(id)}`;

export type OperativeChanges = Pick<CompanyOperative, 'user_email' | 'role' | 'status'> & { permissions?: unknown };

export const fetchOperatives = async (company: string | number) =>
  safeArray<CompanyOperative>(await ask(operativesAt(company), 'Failed to load operatives'));

export const addOperative = (company: string | number, operative: OperativeChanges) =>
  change(operativesAt(company), 'POST', 'Failed to add operative', operative);

export const changeOperative = (
  id: string | number,
  changes: OperativeChanges,
  otherwise = 'Failed to update operative',
) => change(operativeAt(id), 'PATCH', otherwise, changes);

export const removeOperative = (id: string | number) => change(operativeAt(id), 'DELETE', 'Failed to remove');
