import { signInAddress } from '../../runtime/next.ts';
import { apiFetch, type ApiOptions } from '../../runtime/request.ts';
import { asRecord } from '../../runtime/text.ts';
import { showAccessDenied, showErrorBanner } from '../../ui/dashboard-notices.ts';

/** The console's request: what went wrong also shows in the page's own places for it before the caller learns of it. */
export async function api<T>(path: string, options?: ApiOptions): Promise<T> {
  const { ok, status, data } = await apiFetch<T>(path, options).catch((error: Error) => {
    showErrorBanner(error.message);
    throw error;
  });
  if (ok) return data;
  const reason = refusal(status, data);
  if (status === 401) location.assign(signInAddress());
  if (status === 403) showAccessDenied();
  else showErrorBanner(reason);
  throw new Error(reason);
}

export function refusal(status: number, reply: unknown): string {
  const data = asRecord(reply);
  if (status === 401) return 'Authentication required';
  if (status === 403) return 'Access denied';
  const message = data.message || data.error;
  const detail = data.detail === message ? undefined : data.detail;
  return [`HTTP ${status}`, message, detail].filter(Boolean).join(': ');
}
