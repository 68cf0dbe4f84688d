import { withoutTrailingSlashes } from '../../runtime/base.ts';
import { isLocalHost } from '../../runtime/page.ts';
import { hosts } from '../../runtime/settings.ts';
import { asRecord, parseJson } from '../../runtime/text.ts';

/** Empty text means the page's own origin. */
export const apiBase = () =>
  withoutTrailingSlashes(window.BRONTAVEL_API) || (isLocalHost(location.hostname) ? hosts.localBackend : '');

interface KitRequest {
  method?: string;
  body?: unknown;
  /** The caller signs the request itself; the kit adds no token. */
  headers?: Record<string, string>;
}

/** The parsed reply, or `null` where there is none. A refusal rejects with a text fit to be shown. */
export async function kitFetch(path: string, { method = 'GET', body, headers }: KitRequest = {}): Promise<unknown> {
  const response = await fetch(path.startsWith('http') ? path : apiBase() + path, {
    method,
    headers: { Accept: 'application/json', ...(body ? { 'Content-Type': 'application/json' } : {}), ...headers },
    body: !body ? undefined : typeof body === 'string' ? body : JSON.stringify(body),
  });
  const text = await response.text();
  const reply = parseJson(text) ?? null;
  if (response.ok) return reply;
  const { error, message } = asRecord(reply);
  throw new Error(String(error || message || text || `HTTP ${response.status}`));
}
