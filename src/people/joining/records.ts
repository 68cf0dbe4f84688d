import { homeScreenOf, normalizeRole, roleRoutes } from '../../runtime/roles.ts';

export interface TeamInvitation {
  id: number;
  operative_name?: string;
  operative_email?: string;
  operative_phone?: string;
  operative_role?: string;
  sent_at?: string;
  status?: string;
}

/** What the holder of a link is shown of the invitation. */
export interface CheckedInvitation {
  inviter_name: string;
  company_name: string;
  operative_name: string;
  operative_email: string;
}

export interface JoinRequest {
  id: number;
  email?: string;
  role?: string;
  created_at?: string;
}

export interface CompanyJoinInvite {
  invite_url?: string;
  token?: string;
  expires_at?: string;
}

/** A backend may answer with roles of its own, such as "subcontractor_admin": the words in them decide. */
export function homeAfterJoining(given: unknown) {
  const role = normalizeRole(given);
  if (role.includes('director')) return roleRoutes.director;
  if (role === 'admin') return '/admin';
  if (role.includes('subcontractor')) return roleRoutes.subcontractor;
  if (role.includes('contractor')) return roleRoutes.contractor;
  return Object.hasOwn(roleRoutes, role) ? homeScreenOf(role) : roleRoutes.operative;
}

/** From `?token=`, else from "/join/{token}". */
export function joinTokenOf({ pathname, search }: Pick<URL, 'pathname' | 'search'>) {
  const segment = /^\/join\/(?!index$)([^/]+)$/.exec(pathname)?.[1] ?? '';
  // Read like a query, which takes any text. In a path "+" and "&" stand for themselves.
  const query = `token=${segment.replaceAll('+', '%2B').replaceAll('&', '%26')}`;
  return (new URLSearchParams(search).get('token') || new URLSearchParams(query).get('token')!).trim();
}

export function checkPasswordStrength(password: string) {
  const hasBothCases = /[a-z]/.test(password) && /[A-Z]/.test(password);
  const merits = [password.length >= 8, hasBothCases, /\d/.test(password), /[^A-Za-z0-9]/.test(password)];
  const score = merits.filter(Boolean).length;
  if (score === 4) return { thirds: 3, text: 'Strong password', tone: 'good' };
  if (score >= 2) return { thirds: 2, text: 'Medium strength', tone: 'warn' };
  return { thirds: 1, text: 'Weak password', tone: 'bad' };
}
