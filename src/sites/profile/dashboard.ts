import { apiFetch, site } from './services.ts';

export async function loadDashboardPayload() {
  await apiFetch(`/api/sites/${site.sitePk}/dashboard`);
}

/** After a change that the counters count. A failure leaves them as they are and stops nothing. */
export const refreshDashboard = () => loadDashboardPayload().catch(() => {});
