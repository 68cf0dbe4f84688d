import { backendBase, withoutTrailingSlashes } from './base.ts';
import { signInAddress } from './next.ts';
import { isLocalHost } from './page.ts';
import { clearStoredAuthTokens, getStoredToken } from './session.ts';

/** Puts the backend base in front of the page's backend requests. */

interface Wrapping {
  isBackendPath: (path: string) => boolean;
  hardCodedLocal: RegExp;
  /** Request objects carry full addresses; the older scripts leave them alone. */
  handlesRequestObjects: boolean;
  examine?: (response: Response, bearer: string) => void;
}

const runtimeWrapping: Wrapping = {
  isBackendPath: (path) => /^\/(api|auth|toolbox)/.test(path),
  hardCodedLocal: /^https?:\/\/(127\.0\.0\.1|localhost):5000(?=\/|$)/i,
  handlesRequestObjects: true,
  examine: (response, bearer) => void maybeHandleAuthFailureResponse(response, bearer),
};

const olderWrapping: Wrapping = {
  isBackendPath: (path) => /^\/(api|auth|toolbox)(\/|$)/.test(path),
  hardCodedLocal: /^https?:\/\/(127\.0\.0\.1|localhost):5000(?=\/)/i,
  handlesRequestObjects: false,
};

type MarkedFetch = typeof fetch & { __brontavel_fetch_wrapped__?: boolean };

declare global {
  interface Window {
    __BV_FETCH_WRAPPED__?: boolean;
  }
}

export function wrapRequests() {
  const current = window.fetch as MarkedFetch | undefined;
  if (!current || current.__brontavel_fetch_wrapped__) return;
  window.fetch = wrapped(current, runtimeWrapping);
  (window.fetch as MarkedFetch).__brontavel_fetch_wrapped__ = true;
}

export function wrapOlderRequests() {
  if (window.__BV_FETCH_WRAPPED__ || !window.fetch || !backendBase()) return;
  const marked = (window.fetch as MarkedFetch).__brontavel_fetch_wrapped__;
  window.fetch = wrapped(window.fetch, olderWrapping);
  // The runtime's own wrapper is still inside: a second one around this one would examine every reply twice.
  if (marked) (window.fetch as MarkedFetch).__brontavel_fetch_wrapped__ = true;
  window.__BV_FETCH_WRAPPED__ = true;
}

function wrapped(original: typeof fetch, wrapping: Wrapping): typeof fetch {
  const send = original.bind(window);
  return async (input, init) => {
    const response = await send(...(await readdressed(input, init, wrapping)));
    wrapping.examine?.(response, bearerOf(input, init));
    return response;
  };
}

function bearerOf(input: RequestInfo | URL, init?: RequestInit) {
  const headers = init?.headers ?? (input instanceof Request ? input.headers : undefined);
  return new Headers(headers).get('Authorization') ?? '';
}

/** Only the address is worked out under guard: a request that failed on the network must not be sent again. */
async function readdressed(
  input: RequestInfo | URL,
  init: RequestInit | undefined,
  wrapping: Wrapping,
): Promise<Parameters<typeof fetch>> {
  try {
    const base = backendBase();
    if (typeof input === 'string') {
      const address = rewriteHardcodedLocal(input, base, wrapping);
      return [base && wrapping.isBackendPath(address) ? base + address : address, init];
    }
    if (input instanceof Request && wrapping.handlesRequestObjects) {
      const address = rewriteHardcodedLocal(input.url, base, wrapping);
      if (address !== input.url) return [await movedTo(address, input), init];
    }
  } catch {
    // The request goes out as its sender wrote it.
  }
  return [input, init];
}

/** The body is read first: browsers send a body that is still a stream over the newest connections only. */
async function movedTo(address: string, request: Request) {
  const {
    method,
    headers,
    mode,
    credentials,
    cache,
    redirect,
    referrer,
    referrerPolicy,
    integrity,
    keepalive,
    signal,
  } = request;
  const body = ['GET', 'HEAD'].includes(method) ? undefined : await request.clone().arrayBuffer();
  const settings = { mode, credentials, cache, redirect, referrer, referrerPolicy, integrity, keepalive, signal };
  return new Request(address, { ...settings, method, headers, body });
}

function rewriteHardcodedLocal(address: string, base: string, wrapping: Wrapping) {
  if (!base || isLocalHost(location.hostname) || !wrapping.hardCodedLocal.test(address)) return address;
  return withoutTrailingSlashes(base) + address.replace(wrapping.hardCodedLocal, '');
}

/** Says that the token can never work again, unlike one that has merely expired. */
export function isTokenInvalidPayload(reply: unknown): boolean {
  if (typeof reply !== 'object' || reply === null) return false;
  const fields = reply as Record<string, unknown>;
  const first = (...names: string[]) => String(names.map((name) => fields[name]).find(Boolean) ?? '').toLowerCase();
  const detail = first('detail', 'details');
  return (
    first('error', 'err', 'message').includes('token invalid') ||
    detail.includes('token invalid') ||
    (detail.includes('not found') && (detail.includes('certificate for key id') || detail.includes('kid')))
  );
}

/** The caller can still read the response. */
export const saysTokenIsInvalid = async (response: Response) =>
  isTokenInvalidPayload(
    await response
      .clone()
      .json()
      .catch(() => ({})),
  );

const quietTimeAfterRedirect = 2500;
let lastRedirect = 0;

/** A page that holds what somebody has not sent yet cancels this event, and stays. */
export const signedOutEvent = 'brontavel:signed-out';

/** Brings somebody whose token can never work again back to the sign-in page, once. */
export async function maybeHandleAuthFailureResponse(response: Response, bearer = '') {
  // A late refusal of another token says nothing about whoever has signed in since.
  if (response.status !== 401 || (bearer && bearer !== getStoredToken())) return;
  if (location.pathname.endsWith('/login')) {
    clearStoredAuthTokens();
    return;
  }
  if (!(await saysTokenIsInvalid(response))) return;
  if (!window.dispatchEvent(new Event(signedOutEvent, { cancelable: true }))) return;
  clearStoredAuthTokens();
  if (Date.now() - lastRedirect < quietTimeAfterRedirect) return;
  lastRedirect = Date.now();
  location.assign(signInAddress());
}
