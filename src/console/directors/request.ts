/*
 * Gives the console's tabs their shared way to call the server and to load once. A request goes
 * through apiFetch; a refusal is turned into one readable reason, shown on the page, and then
 * thrown, so callers handle failure in a single catch. loadedOnce wraps a tab's loader and hands
 * it a check for whether its run is still the newest.
 */
import { signInAddress } from '../../runtime/next.ts';
import { apiFetch, type ApiOptions, newestWins } from '../../runtime/request.ts';
import { sessionKeys } from '../../runtime/session.ts';
import { readStored } from '../../runtime/stored.ts';
import { asRecord, firstText } from '../../runtime/text.ts';
import { showAccessDenied, showErrorBanner } from '../../ui/dashboard-notices.ts';
import { toast } from '../../ui/toast.ts';

export interface DirectorMe {
  user?: { email?: string; contact_name?: string };
  email?: string;
  contact_name?: string;
}

export const emailOf = ({ user, email }: DirectorMe) => firstText(user?.email, email);
export const isPrivacyMode = () => new URLSearchParams(location.search).get('privacy') === '1';
export const sayToast = (title: string) => toast({ title, ms: 2800 });

/** A tab's load: once for each visit unless it is forced, and never without a token. */
export function loadedOnce(load: (isNewest: () => boolean) => Promise<void>) {
  // One counter and one flag belong to each wrapped loader, so tabs do not hold each other back.
  const start = newestWins();
  let hasRun = false;
  return async (force = false) => {
    if ((hasRun && !force) || !readStored(sessionKeys.token)) return;
    // Set before the wait, so a second click during the first load is skipped. start is called
    // after the guard, so a skipped call does not outdate the run in progress.
    hasRun = true;
    await load(start());
  };
}

/** The console's request: what went wrong also shows in the page's own places for it before the caller learns of it. */
export async function api<T>(path: string, options?: ApiOptions): Promise<T> {
  // This branch is for requests that end without a usable answer; answers with an error status
  // come back with ok false and are handled below.
  const { ok, status, data } = await apiFetch<T>(path, options).catch((error: Error) => {
    showErrorBanner(error.message);
    throw error;
  });
  if (ok) return data;
  const reason = refusal(status, data);
  if (status === 401) location.assign(signInAddress());
  if (status === 403) showAccessDenied();
  else showErrorBanner(reason);
  // Thrown even when the page is about to leave for sign-in, so no caller goes on with data it
  // never got.
  throw new Error(reason);
}

export function refusal(status: number, reply: unknown): string {
  const data = asRecord(reply);
  if (status === 401) return 'Authentication required';
  if (status === 403) return 'Access denied';
  const message = data.message || data.error;
  // A detail that equals the message is dropped: status 500 with error and detail both 'Busy'
  // gives 'HTTP 500: Busy'.
  const detail = data.detail === message ? undefined : data.detail;
  return [`HTTP ${status}`, message, detail].filter(Boolean).join(': ');
}
