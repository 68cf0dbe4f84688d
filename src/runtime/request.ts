import { backendBase, isCrossOrigin, joinUrl } from './base.ts';
import { asBearer, getStoredToken } from './session.ts';
import { refuseUnderAnotherName } from './somebody-else.ts';
import { asRecord, withoutNulls } from './text.ts';
import { tokenInPlaceOf } from './token.ts';
import { saysTokenIsInvalid } from './wrapper.ts';

/** Every request of the screens goes through `apiResponse`; the others decide what counts as success. */

export type Query = Record<string, string | number | boolean | null | undefined>;

export interface ApiOptions {
  method?: string;
  query?: Query;
  /** A record is sent as JSON; form data, files and text go as they are. */
  body?: unknown;
  headers?: Record<string, string>;
  /** Unless another is given, the stored token goes to the page's and the backend's origin. `null` sends none. */
  token?: string | null;
  /** Unless told otherwise, cookies go to the page's own origin only. */
  credentials?: RequestCredentials;
  cache?: RequestCache;
  keepalive?: boolean;
  signal?: AbortSignal;
  /** Milliseconds until an unanswered request counts as failed. */
  patience?: number;
  /** Sends in place of `fetch`: see `withProgress`. */
  via?: (address: string, init: RequestInit) => Promise<Response>;
  /** Stands around the whole exchange, a renewal of the token included: see `once`. */
  through?: (path: string, send: () => Promise<Response>, body: unknown) => Promise<Response>;
  /** A POST that changes a record, such as an approval, and does no harm when it comes twice. PUT, PATCH and DELETE do so too. */
  isDecision?: boolean;
}

/** What a reply must say, beside a good status, to count as success. The backend's services differ in this. */
const verdicts = {
  status: () => true,
  ok: (reply) => Boolean(reply.ok),
  success: (reply) => Boolean(reply.success),
  'no denial': (reply) => reply.ok !== false && reply.success !== false,
} satisfies Record<string, (reply: Record<string, unknown>) => boolean>;

export interface JudgedOptions extends ApiOptions {
  succeedsBy?: keyof typeof verdicts;
}

export interface RefusalWords {
  /** The reply's fields that may hold the reason, in order. */
  errorFields?: readonly string[];
  /** Told when the backend gives no reason, in place of the status. */
  otherwise?: string;
}

export interface ApiReply<T = unknown> {
  ok: boolean;
  status: number;
  data: T;
}

/** A refusal by the backend. `message` is fit to be shown. */
export class ApiError extends Error {
  readonly status: number;
  readonly data: Record<string, unknown>;

  constructor(message: string, status: number, data: unknown) {
    super(message);
    this.name = 'ApiError';
    this.status = status;
    this.data = asRecord(data);
  }
}

/** A request that ended without an answer. One that was made without a network cannot have left the device. */
export class NoAnswer extends Error {
  readonly wasOnline: boolean;

  constructor(message: string, wasOnline: boolean) {
    super(message);
    this.wasOnline = wasOnline;
  }
}

/** What to tell somebody about a failure. */
export const reasonOf = (error: unknown) => (error instanceof Error ? error.message : String(error));

/** Values that are absent stay away; empty text is sent. */
export function withQuery(path: string, query: Query = {}) {
  const given = Object.entries(query).filter(([, value]) => value !== undefined && value !== null);
  const search = String(new URLSearchParams(given.map(([name, value]) => [name, String(value)])));
  return search ? `${path}${path.includes('?') ? '&' : '?'}${search}` : path;
}

const isReady = (body: unknown) =>
  typeof body === 'string' || body instanceof FormData || body instanceof Blob || body instanceof URLSearchParams;

/** The backend's answer as it came. An expired token is renewed and the request repeated once. */
export async function apiResponse(path: string, options: ApiOptions = {}): Promise<Response> {
  const exchange = () => sendAsUser(path, options);
  try {
    const response = await (options.through ? options.through(path, exchange, options.body) : exchange());
    noteOutcome(response.status, options);
    return response;
  } catch (failure) {
    return tellDoubt(failure, options);
  }
}

/** What the page lists may be out of date: a change went out without an answer, or a colleague was quicker. */
export const outOfDateEvent = 'brontavel:out-of-date';

function noteOutcome(status: number, { method = 'GET' }: ApiOptions) {
  const isOutOfDate = [404, 409, 410].includes(status) || isGateways(status);
  if (isOutOfDate && !['GET', 'HEAD'].includes(method)) dispatchEvent(new Event(outOfDateEvent));
}

/** A gateway's error says as little about the backend's work as a lost connection does. */
const isGateways = (status: number) => status >= 502;

export const mayHaveArrived = (error: unknown) =>
  error instanceof ApiError ? isGateways(error.status) : error instanceof NoAnswer && error.wasOnline;

export const inDoubt = (reason: string) => `${reason.replace(/\.?$/, '.')} It may have arrived all the same.`;
export const lostAnswer = () => new NoAnswer(inDoubt('No answer came'), true);

const isDecision = (options: ApiOptions) =>
  options.isDecision || ['PUT', 'PATCH', 'DELETE'].includes(options.method ?? '');

/** A change that was made must not be told as one that failed. */
function tellDoubt(failure: unknown, options: ApiOptions): never {
  const isLost = failure instanceof NoAnswer && failure.wasOnline;
  if (isLost || failure instanceof ApiError) noteOutcome(isLost ? 504 : (failure as ApiError).status, options);
  throw isLost && isDecision(options) ? lostAnswer() : failure;
}

async function sendAsUser(path: string, options: ApiOptions) {
  if (options.token !== undefined || !isOurs(path)) return send(path, options, asBearer(options.token ?? ''));
  const bearer = getStoredToken();
  const response = await send(path, options, bearer);
  if (response.status !== 401 || (await saysTokenIsInvalid(response))) return response;
  const renewed = await tokenInPlaceOf(bearer);
  return renewed ? send(path, options, renewed) : response;
}

/** Addresses also come from replies and records, and whoever gets the token can act as the user. */
function isOurs(address: string) {
  const originOf = (text: string) => new URL(text, location.href).origin;
  return [location.origin, originOf(backendBase())].includes(originOf(address));
}

async function send(path: string, options: ApiOptions, bearer: string) {
  // Without a token, a cookie may still say who is signed in.
  if (options.token === undefined ? isOurs(path) : bearer && bearer === getStoredToken()) refuseUnderAnotherName();
  const wasOnline = navigator.onLine;
  const { method = 'GET', body, signal, via = fetch } = options;
  const { patience = body instanceof FormData || body instanceof Blob ? 300_000 : 45_000 } = options;
  const hasBody = body !== undefined && body !== null;
  return via(withQuery(path, options.query), {
    method,
    headers: {
      ...(hasBody && !isReady(body) && { 'Content-Type': 'application/json' }),
      ...(bearer && { Authorization: bearer }),
      ...options.headers,
    },
    body: hasBody ? (isReady(body) ? (body as BodyInit) : JSON.stringify(body)) : undefined,
    // On a shared device, the browser's own copy may be an answer to somebody else.
    cache: options.cache ?? 'no-cache',
    credentials: options.credentials ?? (isCrossOrigin(joinUrl(backendBase(), path)) ? 'omit' : 'include'),
    keepalive: options.keepalive,
    signal: signal ? firstOf(signal, AbortSignal.timeout(patience)) : AbortSignal.timeout(patience),
  }).catch((failure) => tellPlainly(failure, wasOnline));
}

function firstOf(...signals: AbortSignal[]) {
  const first = new AbortController();
  for (const signal of signals) {
    if (signal.aborted) first.abort(signal.reason);
    else signal.addEventListener('abort', () => first.abort(signal.reason), { signal: first.signal });
  }
  return first.signal;
}

/** The browser's own words, such as "Failed to fetch", say nothing to the person who reads them. */
export function tellPlainly(failure: Error, wasOnline = true): never {
  if (failure.name === 'AbortError') throw failure;
  const isLate = failure.name === 'TimeoutError';
  const what = isLate ? 'No answer came in time.' : 'No connection.';
  throw new NoAnswer(`${what} Check your signal and try again.`, wasOnline);
}

/** The parsed body, or `{ raw }` with the text of a reply that is not JSON. */
export async function readJsonSafe(response: Response): Promise<unknown> {
  const text = await response.text();
  try {
    return withoutNulls(JSON.parse(text));
  } catch {
    return { raw: text };
  }
}

/** The answer as a record. Only a request that did not get through throws. */
export async function apiFetch<T = unknown>(path: string, options: JudgedOptions = {}): Promise<ApiReply<T>> {
  // While a reading hangs, a browser holds back a save to the same address for 20 s, unless its store is left out.
  const response = await apiResponse(path, { cache: 'no-store', ...options });
  const data = await readJsonSafe(response)
    .catch(tellPlainly)
    .catch((failure) => tellDoubt(failure, options));
  const fields = asRecord(data);
  const ok = response.ok && !isMarkup(fields.raw) && verdicts[options.succeedsBy ?? 'status'](fields);
  return { ok, status: response.status, data: data as T };
}

/** The body of a successful answer; a refusal throws an `ApiError` with the text that the backend gave for it. */
export async function apiData<T = unknown>(path: string, options: JudgedOptions & RefusalWords = {}): Promise<T> {
  const { ok, status, data } = await apiFetch<T>(path, options);
  if (ok) return data;
  const reason = refusalText(data, status, options);
  throw new ApiError(isGateways(status) && isDecision(options) ? inDoubt(reason) : reason, status, data);
}

/** All tabs share the session, so that nothing typed here is lost. */
const signedOut = 'You are signed out. Sign in again in another tab, then try again here.';

export function refusalText(data: unknown, status: number, words: RefusalWords = {}): string {
  const { errorFields = ['error', 'message', 'detail'], otherwise } = words;
  const fields = asRecord(data);
  const textIn = (field: string) => (typeof fields[field] === 'string' && fields[field].trim() ? fields[field] : '');
  const given = errorFields.map(textIn).find(Boolean);
  if (status === 401 && given?.toLowerCase() === 'unauthorized') return signedOut;
  if (given) return given;
  if (status < 300 && isMarkup(fields.raw)) return 'Something other than the backend answered. Check your connection.';
  if (otherwise) return otherwise;
  if (textIn('raw') && !isMarkup(fields.raw)) return textIn('raw');
  return status < 300 ? 'The backend did not confirm it.' : `HTTP ${status}`;
}

/**
 * The page of a proxy, or of a wireless network that wants a sign-in of its own. It may come with status 200:
 * nothing has been saved then, and it is no message for a person either.
 */
export const isMarkup = (text: unknown) => typeof text === 'string' && text.trimStart().startsWith('<');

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

/** A body with files in it. A list is sent part by part under one name; what is absent is left out. */
export function formWith(parts: Record<string, Blob | string | readonly Blob[] | null | undefined>) {
  const form = new FormData();
  for (const [name, given] of Object.entries(parts)) {
    for (const value of [given ?? []].flat()) form.append(name, value);
  }
  return form;
}
