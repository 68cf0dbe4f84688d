import { decidedEvent } from '../../runtime/guard.ts';
import { getLastMe } from '../../runtime/me.ts';
import { apiFetch } from '../../runtime/request.ts';
import { getStoredToken } from '../../runtime/session.ts';
import { endSession } from '../../runtime/sign-out.ts';
import { firstText } from '../../runtime/text.ts';
import { write } from '../../ui/by-id.ts';

/** Says in the portal's header for which company, in which role and as whom the user works here. */

/** Every field may be missing. */
export interface HeaderMeRecord {
  ok?: boolean;
  email?: string;
  role?: string;
  roles?: unknown;
  company_id?: string;
  company_key?: string;
  user?: {
    email?: string;
    display_name?: string;
    role?: string;
    roles?: unknown;
    company_id?: string;
    company_key?: string;
  };
  company?: { company_id?: string; company_key?: string; name?: string };
}

export function headerLabels(me: HeaderMeRecord) {
  const { user, company } = me;
  const roles = [me.roles, user?.roles].find(Array.isArray) ?? [];
  const role = firstText(roles[0], me.role, user?.role).toLowerCase();
  return {
    company: firstText(
      me.company_id,
      me.company_key,
      user?.company_id,
      user?.company_key,
      company?.company_id,
      company?.company_key,
      company?.name,
    ),
    role: role === 'subcontractor' ? 'management' : role,
    user: firstText(me.email, user?.email, user?.display_name),
  };
}

export async function fillHeader() {
  if (!getStoredToken() && !getLastMe()) {
    // A cookie or the hosted service may still know the user: the guard is finding out. A public page has none.
    await new Promise((resolve) => addEventListener(decidedEvent, resolve, { once: true }));
  }
  const me = await loadRecord();
  if (!me) return;
  const { company, role, user } = headerLabels(me);
  if (company) write('bvHeaderCompany', `Company: ${company}`);
  if (role) write('bvHeaderRole', `Role: ${role}`);
  if (user) document.getElementById('bvHeaderUser')?.replaceChildren(...breakingBeforeAt(user));
}

const breakingBeforeAt = (address: string) =>
  address.split(/(?=@)/).flatMap((piece) => [piece, document.createElement('wbr')]);

/** The header is no place for error messages: without an answer it keeps its dashes. */
async function loadRecord(): Promise<HeaderMeRecord | undefined> {
  try {
    const { ok, data } = await apiFetch<HeaderMeRecord>('/api/me', { cache: 'no-store' });
    return ok && data?.ok !== false ? data : undefined;
  } catch {
    return undefined;
  }
}

export function wireLogout() {
  document.querySelector('#bvLogoutBtn')?.addEventListener('click', () => endSession('/login'));
}
