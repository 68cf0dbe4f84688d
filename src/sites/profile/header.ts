import { asText } from '../../runtime/text.ts';
import { write } from '../../ui/by-id.ts';
import { type SiteMeta, siteReferenceOf, type SiteRecord, siteStatus, statusTones } from '../records.ts';
import { field } from './form.ts';
import { site } from './open-site.ts';

/** The page's header: what the site is called, how it stands, and who answers for it. */

export interface Overview {
  site_name?: string;
  site_id?: string;
  status?: string;
  client_name?: string;
  contract_manager?: string;
  start_date?: string;
  end_date?: string;
  contract_no?: string;
  principal_contractor?: string;
  site_manager?: { name?: string; phone?: string; email?: string };
  project_value?: string;
}

let shown: Overview = {};

const tones: Record<string, string> = { ...statusTones, closed: 'bad' };

/** The site's record stands in for what the overview leaves out. */
export function updateHeaderFromOverview(overview: Overview) {
  shown = overview;
  const record = site.record as SiteRecord;
  write('hdrSiteName', asText(overview.site_name) || asText(record.site_name) || 'Site');
  const facts = {
    hdrSiteId: asText(overview.site_id) || siteReferenceOf(record) || field('site_id').value,
    hdrClient: overview.client_name,
    hdrPrincipal: overview.principal_contractor,
    hdrSiteManager: overview.site_manager?.name,
    hdrContractManager: overview.contract_manager,
    hdrStart: overview.start_date,
    hdrEnd: overview.end_date,
  };
  for (const [id, value] of Object.entries(facts)) write(id, asText(value) || '—');
  const status = siteStatus({ status: asText(overview.status) || field('status').value });
  write('hdrStatus', status.toUpperCase());
  document.getElementById('hdrStatus')!.className = `bv-badge ${tones[status] ?? ''}`;
  write('subTitle', [asText(record.site_name) || 'Site', asText(record.job_no) || asText(record.site_id)].join(' · '));
}

/** What was just saved or read is newer than the overview. */
export const headerShows = (newer: Partial<SiteMeta & SiteRecord>) =>
  updateHeaderFromOverview({
    ...shown,
    site_name: newer.site_name ?? shown.site_name,
    status: newer.status ?? shown.status,
    principal_contractor: newer.principal_contractor ?? shown.principal_contractor,
    site_manager: { ...shown.site_manager, name: newer.site_manager_name ?? shown.site_manager?.name },
  });
