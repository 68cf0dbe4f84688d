import { apiData, type ApiOptions } from '../../runtime/request.ts';
import { asRecord, asText, safeArray } from '../../runtime/text.ts';
import { once } from '../../ui/unanswered.ts';
import type { DashboardSite, SafetyDashboard } from './records.ts';

async function ask<Reply>(path: string, options?: ApiOptions) {
  const reply = await apiData<Reply>(path, {
    ...options,
    headers: { Accept: 'application/json' },
    succeedsBy: 'no denial',
  });
  if ('raw' in asRecord(reply)) throw new Error('The answer could not be read.');
  return reply;
}

export const listSites = async () => safeArray<DashboardSite>(await ask('/api/sites'));

export async function fetchDashboard(site_id: string): Promise<SafetyDashboard> {
  const reply = await ask<Partial<SafetyDashboard>>('/api/safety/dashboard', { query: { site_id } });
  return {
    ...reply,
    alerts: safeArray(reply.alerts),
    documents: safeArray(reply.documents),
    feed: safeArray(reply.feed),
  };
}

/** Gives the backend's message. */
export const runJob = async (job: string, site_id: string) =>
  asText(
    asRecord(await ask(`/api/safety/${job}`, { method: 'POST', body: { site_id }, through: once({ key: site_id }) }))
      .message,
  );
