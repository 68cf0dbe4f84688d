/*
 * Fetches the company's profile, writes a short hint from it and leaves the profile on window,
 * where bvGetCompanyKey looks first. That function falls back on the signed-in user's record, so
 * it does not depend on the hint having been loaded.
 */
import { type MeRecord, signedInUser } from '../../runtime/me.ts';
import { getStoredToken } from '../../runtime/session.ts';
import { firstText, safeArray, safeNumber } from '../../runtime/text.ts';
import { fetchJson } from '../../ui/dashboard.ts';

/** The line that names the company and its team under the screen's title. */

export interface CompanyProfile {
  company_info?: {
    companyName?: string;
    company_id?: string;
    companyId?: string;
    company_key?: string;
    companyKey?: string;
  };
  team_count?: number;
  team_members?: unknown[];
}

declare global {
  interface Window {
    __BV_COMPANY_PROFILE__?: CompanyProfile;
  }
}

function companyHint({ company_info, team_count, team_members }: CompanyProfile) {
  const name = company_info?.companyName ?? '';
  // A team_count of 0 is kept; the members are counted only when it is null or missing.
  const team = safeNumber(team_count ?? safeArray(team_members).length);
  // An empty name or a team of 0 drops out together with its separator: a team of 3 without a name
  // gives 'Team: 3'. With neither, the result is '' and the line stays hidden.
  return [name && `Company: ${name}`, team && `Team: ${team}`].filter(Boolean).join(' | ');
}

export async function loadCompanyProfileHint() {
  const line = document.getElementById('companyProfileHint');
  // Without the line or a token there is no request, and so no profile on window either.
  if (!line || !getStoredToken()) return;
  const profile = await fetchJson<CompanyProfile | null>('/api/company/profile', { cache: 'no-store' });
  if (!profile) return;
  window.__BV_COMPANY_PROFILE__ = profile;
  line.textContent = companyHint(profile);
  line.hidden = !line.textContent;
}

/** The company's key as its profile knows it, else as the user's record does. */
export async function bvGetCompanyKey(): Promise<string> {
  const info = window.__BV_COMPANY_PROFILE__?.company_info;
  const fromProfile = firstText(info?.company_id, info?.companyId, info?.company_key, info?.companyKey);
  return fromProfile || companyKeyOfUser(await signedInUser());
}

/**
 * A null record becomes an empty object, so both parts are undefined. The company's own fields are
 * tried before the user's.
 */
function companyKeyOfUser(me: MeRecord | null) {
  const { company, user } = me ?? {};
  return firstText(
    company?.company_id,
    company?.companyId,
    company?.company_key,
    company?.companyKey,
    user?.company_key,
    user?.company_id,
    user?.companyId,
  );
}
