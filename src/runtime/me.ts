import { hasSomebodyElseSignedIn, noteCompany } from './owner.ts';
import { normalizePermissions } from './permissions.ts';
import { apiResponse } from './request.ts';
import { clearStoredAuthTokens, getStoredToken, signedInEmail } from './session.ts';
import { settings } from './settings.ts';
import { asText, firstText, withoutNulls } from './text.ts';
import { refreshToken, tokenInPlaceOf } from './token.ts';
import { saysTokenIsInvalid } from './wrapper.ts';

/** The signed-in user's record. Other systems write some of its fields under other names; readers accept each. */
export interface MeRecord {
  ok?: boolean;
  user?: MeUser;
  company?: MeCompany;
  permissions?: unknown;
  company_id?: string;
  companyId?: string;
  company_key?: string;
  companyKey?: string;
  sites?: MeSite[];
  active_site_id?: number | string;
  active_site_pk?: number | string;
  activeSiteId?: number | string;
}

export interface MeUser {
  uid?: string;
  id?: number | string;
  operative_id?: number | string;
  email?: string;
  name?: string;
  contact_name?: string;
  role?: string;
  company_id?: string;
  companyId?: string;
  company_key?: string;
  permissions?: unknown;
  permissions_json?: unknown;
}

export interface MeCompany {
  company_id?: string;
  companyId?: string;
  company_key?: string;
  companyKey?: string;
  company_name?: string;
}

export interface MeSite {
  id?: number | string;
  site_pk?: number | string;
  sitePk?: number | string;
  site_id?: string;
  site_name?: string;
  siteName?: string;
}

const patienceForUser = 20_000;

let lastMe: MeRecord | null = null;
let permissions: string[] = [];
let running: Promise<MeRecord | null> | undefined;
let isUnanswered = false;

/** The last request for the record was not refused: it never got through, or the backend is out of order. */
export const wasUnanswered = () => isUnanswered;
export const getLastMe = () => lastMe;
export const getPermissions = () => permissions;

/** Guards and screens that ask at the same time get the same answer from one request. */
export function loadMe(): Promise<MeRecord | null> {
  running ??= loadUser().finally(() => (running = undefined));
  return running;
}

/** For a screen's start: what its guard has just been told is not asked for again. */
export const signedInUser = async () => lastMe ?? loadMe();

/**
 * For a page without a guard, before it keeps or sends what belongs to a company. Also where one is known already:
 * the user may have changed to another one since.
 */
export async function learnCompany() {
  if (signedInEmail()) await signedInUser();
}

async function loadUser() {
  if (hasSomebodyElseSignedIn()) return lastMe;
  const stored = getStoredToken();
  let me = await fetchMe(stored || (await refreshToken()));
  if (!me && stored) {
    // Another request of the page may have been refused sooner, and have had the token renewed.
    const renewed = await tokenInPlaceOf(stored);
    if (renewed) me = await fetchMe(renewed);
  }
  if (me?.user) noteCompany(companyIdOf(me));
  lastMe = me;
  permissions = extractPermissions(me);
  return me;
}

export async function fetchMe(bearer = ''): Promise<MeRecord | null> {
  try {
    const request = { token: bearer, cache: 'no-store', patience: patienceForUser } as const;
    isUnanswered = true;
    const response = await apiResponse('/api/users/me', request);
    isUnanswered = response.status >= 500;
    const isRefused = response.status === 401 && (await saysTokenIsInvalid(response));
    if (isRefused && bearer === getStoredToken()) clearStoredAuthTokens();
    return response.ok ? (withoutNulls(await response.json()) as MeRecord | null) : null;
  } catch {
    return null;
  }
}

export const extractPermissions = (me: MeRecord | null) =>
  normalizePermissions(me?.permissions ?? me?.user?.permissions ?? me?.user?.permissions_json);

export const companyIdOf = (me: MeRecord | null) => {
  const { company, user } = me ?? {};
  return firstText(
    company?.company_id,
    company?.companyId,
    company?.company_key,
    company?.companyKey,
    user?.company_id,
    user?.companyId,
    user?.company_key,
    me?.company_id,
    me?.companyId,
    me?.company_key,
    me?.companyKey,
  );
};

/** Everybody of the tenant uses the company portal, whatever role they were given. */
export function isDervoUser(email: unknown, companyId: unknown): boolean {
  const { emailDomain, companyIds } = settings.tenant;
  const address = asText(email).toLowerCase();
  const company = asText(companyId).toLowerCase();
  return (
    (emailDomain !== '' && address.endsWith(`@${emailDomain}`)) || (company !== '' && companyIds.includes(company))
  );
}
