import { signInAddress } from '../runtime/next.ts';
import { type ApiOptions, apiResponse } from '../runtime/request.ts';
import { asRecord, parseJson, safeArray, safeNumber, withoutNulls } from '../runtime/text.ts';
import { signedOutEvent } from '../runtime/wrapper.ts';
import { hideErrorBanner, showAccessDenied, showErrorBanner } from './dashboard-notices.ts';

/**
 * How screens made of several independent reads fill themselves: every read ends in a value,
 * and what went wrong shows in the page's own places for it (`components/DashboardNotices.astro`).
 * It is for those home screens alone: a 403 hides the whole page, a reply that is no JSON passes for the default,
 * and each call takes the last one's banner away. Everything else asks with `apiData`.
 */

interface LoaderOptions<T> {
  /** What the caller gets when there is no data. */
  defaultValue?: T;
  /** Statuses that mean "nothing there yet". */
  suppressStatuses?: readonly number[];
  /** No banner for a refusal. A connection that fails shows all the same. */
  quiet?: boolean | string;
  /** For a request that nobody pressed for: a 401 shows in the banner, and what is being typed stays. */
  staysOnPage?: boolean;
}

/** Never rejects. */
export async function fetchJson<T = unknown>(
  address: string,
  options: ApiOptions = {},
  loader: LoaderOptions<T> = {},
): Promise<T> {
  const { suppressStatuses = [], quiet } = loader;
  const defaultValue = ('defaultValue' in loader ? loader.defaultValue : null) as T;
  hideErrorBanner();
  try {
    // An expired token, which the page's guard may be renewing just now, is no reason to ask for the password.
    const response = await apiResponse(address, options);
    const { status } = response;
    if (status === 401 && !loader.staysOnPage) {
      if (dispatchEvent(new Event(signedOutEvent, { cancelable: true }))) location.assign(signInAddress());
      return defaultValue;
    }
    const text = (await response.text()).trim();
    const json = withoutNulls(parseJson(text));
    if (response.ok) return (json as T | undefined) ?? defaultValue;

    const isQuiet = String(quiet).toLowerCase() === 'true';
    if (status === 403) showAccessDenied();
    else if (!suppressStatuses.includes(status) && !isQuiet) {
      showErrorBanner(`Data load failed (HTTP ${status}). ${reasonOf(json, text, status)}`);
    }
  } catch (error) {
    showErrorBanner(`Data load failed. ${(error instanceof Error && error.message) || 'Network error'}`);
  }
  return defaultValue;
}

function reasonOf(json: unknown, text: string, status: number): string {
  const said = asRecord(json);
  const detail = typeof json === 'string' ? json : said.detail || said.message || said.error || said.errors;
  if (detail) return typeof detail === 'string' ? detail : JSON.stringify(detail);
  // A proxy's error page is no message for a person.
  const isReadable = json === undefined && text !== '' && !text.startsWith('<');
  return isReadable ? text : `Request failed (HTTP ${status})`;
}

const BVDashboard = {
  fetchJson,
  showErrorBanner,
  hideErrorBanner,
  showAccessDenied,
  safeNumber,
  safeArray,
};

declare global {
  interface Window {
    BVDashboard?: typeof BVDashboard;
  }
}

export const publishDashboard = () => void (window.BVDashboard = BVDashboard);
