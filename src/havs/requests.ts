import { backendBase, withoutTrailingSlashes } from '../runtime/base.ts';
import { isLocalDevelopment, isLocalHost } from '../runtime/page.ts';
import { apiData, type ApiOptions, apiResponse, type JudgedOptions, type Query } from '../runtime/request.ts';
import { asBearer, getStoredToken } from '../runtime/session.ts';
import { settings } from '../runtime/settings.ts';
import { readStored } from '../runtime/stored.ts';
import { asRecord, firstText, safeArray } from '../runtime/text.ts';
import type { DailyFigure, ToolAssignment, ToolSuggestion } from './records.ts';

/** The requests of the vibration screens. Beside the user's token they carry the ingest key of a shared phone. */

export const ingestKeyStore = 'bv_ingestKey';

/** What a screen lets its user put in place of the usual backend and credentials. */
export interface Access {
  base?: string;
  token?: string;
  keyHeaders?: Record<string, string>;
}

export interface SessionReply {
  session?: { id?: number };
  tool_suggestions?: ToolSuggestion[];
  derived_exposure?: { daily?: DailyFigure };
}

/** Anybody can be talked into typing an address, and whoever gets the token can act as the user. */
function isTrusted(base: string) {
  try {
    const { origin, hostname } = new URL(base, location.href);
    const known = [location.origin, new URL(backendBase(), location.href).origin, ...settings.trustedBackends];
    return known.includes(origin) || (isLocalDevelopment() && isLocalHost(hostname));
  } catch {
    return false;
  }
}

function storedKeyHeaders(): Record<string, string> {
  const key = readStored(ingestKeyStore);
  return key ? { 'X-Ingest-Key': key } : {};
}

function credentialsFor({ base = '', token, keyHeaders = storedKeyHeaders() }: Access): ApiOptions {
  if (!isTrusted(base)) return { token: null, credentials: 'omit' };
  // Left to the runtime, the stored token is renewed when it runs out; but the runtime gives it to no other backend.
  const isUsual = !base || [location.origin, backendBase()].includes(withoutTrailingSlashes(base));
  const bearer = asBearer(token ?? '') || (isUsual ? undefined : getStoredToken());
  return { token: bearer, headers: keyHeaders, credentials: 'include' };
}

const addressOf = (path: string, { base }: Access) => withoutTrailingSlashes(base) + path;

export const havsResponse = (path: string, options: ApiOptions, access: Access = {}) =>
  apiResponse(addressOf(path, access), { ...credentialsFor(access), ...options });

export const havsData = <T>(path: string, options: JudgedOptions = {}, access: Access = {}) =>
  apiData<T>(addressOf(path, access), { ...credentialsFor(access), errorFields: ['message', 'error'], ...options });

export async function havsItems<T>(path: string, query: Query) {
  return safeArray<T>(asRecord(await havsData(path, { query })).items);
}

export interface Caller {
  email: string;
  company: string;
}

/** Who the backend takes the caller for. Either may be empty: a shared phone has a company and no e-mail. */
export async function askWhoIsCalling(access?: Access): Promise<Caller> {
  const reply = asRecord(await havsData('/api/auth/me', {}, access));
  const user = asRecord(reply.user ?? reply);
  return {
    email: firstText(user.email, user.operative_email),
    company: firstText(user.company_id, user.companyId, user.company, user.company_key, user.companyKey),
  };
}

export const assignTool = (session: number, body: ToolAssignment, access: Access, options?: JudgedOptions) =>
  havsData<SessionReply>(
    `/api/wearables/sessions/${Number(session)}/assign-tool`,
    { method: 'POST', body, ...options },
    access,
  );
