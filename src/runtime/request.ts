import { backendBase, isCrossOrigin, joinUrl } from './base.ts';
import { asBearer, getStoredToken } from './session.ts';
import { tokenInPlaceOf } from './token.ts';
import { saysTokenIsInvalid } from './wrapper.ts';

/** Every request of the screens goes through `apiResponse`; the others decide what counts as success. */

export interface ApiOptions {
  method?: string;
  /** A record is sent as JSON; form data, files and text go as they are. */
  body?: unknown;
  headers?: Record<string, string>;
  /** The stored token unless another is given; `null` sends none. */
  token?: string | null;
  cache?: RequestCache;
  keepalive?: boolean;
  /** Milliseconds until an unanswered request counts as failed. */
  patience?: number;
}

export interface ApiReply<T = any> {
  ok: boolean;
  status: number;
  data: T;
}

/** A refusal by the backend. `message` is fit to be shown. */
export class ApiError extends Error {
  readonly status: number;
  readonly data: any;

  constructor(message: string, status: number, data: unknown) {
    super(message);
    this.name = 'ApiError';
    this.status = status;
    this.data = data;
  }
}

/** What to tell somebody about a failure. */
export const reasonOf = (error: unknown) => (error instanceof Error ? error.message : String(error));

const isReady = (body: unknown) =>
  typeof body === 'string' || body instanceof FormData || body instanceof Blob || body instanceof URLSearchParams;

/** The backend's answer as it came. An expired token is renewed and the request repeated once. */
export async function apiResponse(path: string, options: ApiOptions = {}): Promise<Response> {
  const bearer = options.token === undefined ? getStoredToken() : asBearer(options.token ?? '');
  const response = await sendOnce(path, options, bearer);
  if (response.status !== 401 || options.token !== undefined || (await saysTokenIsInvalid(response))) return response;
  const renewed = await tokenInPlaceOf(bearer);
  return renewed ? sendOnce(path, options, renewed) : response;
}

async function sendOnce(path: string, options: ApiOptions, bearer: string) {
  const { method = 'GET', body, patience = body instanceof FormData ? 300_000 : 45_000 } = options;
  const hasBody = body !== undefined && body !== null;
  return fetch(path, {
    method,
    headers: {
      ...(hasBody && !isReady(body) && { 'Content-Type': 'application/json' }),
      ...(bearer && { Authorization: bearer }),
      ...options.headers,
    },
    body: hasBody ? (isReady(body) ? (body as BodyInit) : JSON.stringify(body)) : undefined,
    cache: options.cache,
    credentials: isCrossOrigin(joinUrl(backendBase(), path)) ? 'omit' : 'include',
    keepalive: options.keepalive,
    signal: AbortSignal.timeout(patience),
  }).catch(tellPlainly);
}

/** The browser's own words, such as "Failed to fetch", say nothing to the person who reads them. */
function tellPlainly(failure: Error): never {
  const isLate = failure.name === 'TimeoutError';
  throw new Error(`${isLate ? 'No answer came in time.' : 'No connection.'} Check your signal and try again.`);
}

/** The parsed body, or `{ raw }` with the text of a reply that is not JSON. */
export async function readJsonSafe(response: Response): Promise<any> {
  const text = await response.text();
  try {
    return JSON.parse(text);
  } catch {
    return { raw: text };
  }
}

/** The answer as a record. Only a request that did not get through throws. */
export async function apiFetch<T = any>(path: string, options?: ApiOptions): Promise<ApiReply<T>> {
  const response = await apiResponse(path, options);
  const data = await readJsonSafe(response).catch(tellPlainly);
  return { ok: response.ok && !isMarkup(data?.raw), status: response.status, data };
}

/** The body of a successful answer; a refusal throws an `ApiError` with the text that the backend gave for it. */
export async function apiData<T = any>(
  path: string,
  options: ApiOptions & { errorFields?: readonly string[] } = {},
): Promise<T> {
  const { ok, status, data } = await apiFetch(path, options);
  if (!ok) throw new ApiError(refusalText(data, status, options.errorFields), status, data);
  return data;
}

/** All tabs share the session, so that nothing typed here is lost. */
const signedOut = 'You are signed out. Sign in again in another tab, then try again here.';

export function refusalText(data: any, status: number, fields: readonly string[] = ['error', 'message', 'detail']) {
  const given = fields.map((field) => data?.[field]).find((text) => typeof text === 'string' && text.trim());
  if (status === 401 && given?.toLowerCase() === 'unauthorized') return signedOut;
  if (given) return given;
  if (data?.raw?.trim() && !isMarkup(data.raw)) return data.raw;
  return status < 300 ? 'Something other than the backend answered. Check your connection.' : `HTTP ${status}`;
}

/**
 * The page of a proxy, or of a wireless network that wants a sign-in of its own. It may come with status 200:
 * nothing has been saved then, and it is no message for a person either.
 */
const isMarkup = (text: unknown) => typeof text === 'string' && text.trimStart().startsWith('<');

/**
 * Tells whether an answer is still wanted: call the result when a request starts,
 * and what that returns when its answer is there. An answer that a later request has overtaken is dropped.
 */
export function newestWins() {
  let newest = 0;
  return () => {
    const mine = ++newest;
    return () => mine === newest;
  };
}
