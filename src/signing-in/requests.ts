import { noteCompany, noteUser } from '../runtime/owner.ts';
import { apiData } from '../runtime/request.ts';
import { asRecord } from '../runtime/text.ts';

/** What the backend says of somebody who has just given a password. */
export interface LoginCheck {
  user_id?: string | number;
  role?: string;
  contact_name?: string;
  needs_onboarding?: boolean;
  requires_2fa?: boolean;
  company_id?: string;
  companyId?: string;
}

export async function checkLogin(email: string, uid: string, token: string): Promise<LoginCheck & { role: string }> {
  const body = { email, firebase_uid: uid };
  const check = await apiData<LoginCheck>('/api/auth/login-check', { method: 'POST', token, body });
  if ('raw' in asRecord(check) || Array.isArray(check)) throw new Error('The login check could not be read.');
  const role = check.role || 'operative';
  noteUser({
    id: String(check.user_id ?? ''),
    role,
    name: check.contact_name?.trim() ?? '',
    needsOnboarding: check.needs_onboarding ? '1' : '0',
  });
  const company = check.company_id || check.companyId;
  if (company) noteCompany(company);
  return { ...check, role };
}

export const secondStepAddress = (next: string) => `/2fa-verify${next && `?next=${encodeURIComponent(next)}`}`;
