import { apiFetch, type ApiOptions } from '../../runtime/request.ts';
import { asRecord } from '../../runtime/text.ts';
import type { SignatureTrackerRow } from '../risk/attendees.ts';

/** What the forms ask beside saving. These replies tell of success and refusal in their own fields, whatever their status. */

export interface SiteOperative {
  operative_id: string | number;
  name: string;
  company?: string;
}

async function replyTo<Fields>(path: string, options?: ApiOptions) {
  const reply = asRecord((await apiFetch(path, options)).data);
  if (reply.raw !== undefined) throw new Error('The reply is not readable');
  return reply as Partial<Fields & { success: boolean; message: string }>;
}

export const summariseDefects = (body: object) =>
  replyTo<{ summary: string }>('/api/ai/defect-summary', { method: 'POST', body });

export const operativesOfSite = (site: string) =>
  replyTo<{ operatives: SiteOperative[] }>('/api/site-operatives', { query: { site } });

export const requestSignatures = (body: object, through: ApiOptions['through']) =>
  replyTo<{ created: number }>('/api/request-signatures', { method: 'POST', body, through });

export const trackSignatures = (query: URLSearchParams) =>
  replyTo<{ requests: SignatureTrackerRow[] }>(`/api/signature-tracker?${query}`);
