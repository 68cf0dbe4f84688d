import { companyIdOf, type MeRecord } from '../runtime/me.ts';
import { isLocalDevelopment } from '../runtime/page.ts';
import { apiData, apiResponse } from '../runtime/request.ts';
import { getStoredToken } from '../runtime/session.ts';
import { settings } from '../runtime/settings.ts';
import { readStored } from '../runtime/stored.ts';

/** On a developer's machine the site pages can be opened without signing in, if its settings say so. */

const isAllowed = () => settings.developmentLogin && isLocalDevelopment() && !getStoredToken();

export async function ensureLocalSession() {
  if (!isAllowed()) return;
  const body = { email: settings.developmentEmail, role: 'admin' };
  await apiResponse('/api/auth/session-login', { method: 'POST', token: null, cache: 'no-store', body }).catch(
    () => {},
  );
}

/** An account without a company gets one to work in. */
export async function withLocalCompany(me: MeRecord): Promise<MeRecord> {
  if (!isAllowed() || companyIdOf(me)) return me;
  const body = { company_id: readStored('bvDevCompanyId') || 'local-dev', company_name: 'Local Dev' };
  try {
    await apiData('/api/users/set-company', { method: 'POST', body });
    return await apiData<MeRecord>('/api/users/me');
  } catch {
    return me;
  }
}
