import type { MeRecord } from '../../runtime/me.ts';
import { asText } from '../../runtime/text.ts';
import type { SiteRecord } from '../records.ts';

/** The site that the profile shows, and how requests name it. */

export interface OpenSite {
  /** The number that names the site in addresses. */
  sitePk: string;
  me: MeRecord | null;
  companyId: string;
  /** The site as the backend has it: what was loaded, and then what was saved. */
  record: Partial<SiteRecord>;
  /** Until it is false no tab loads anything and nothing is saved. */
  isStarting: boolean;
}

/** The one site that this page shows. Start-up fills it. */
export const site: OpenSite = { sitePk: '', me: null, companyId: '', record: {}, isStarting: true };

/** The text of an input of the profile form; the form belongs to the page's frame and is always there. */
export const inputText = (id: string) => asText((document.getElementById(id) as HTMLInputElement | null)?.value);

/** The text id and name under which the registers file the site's records. */
export const getSiteBasics = () => ({
  siteId: asText(site.record.site_id) || asText(site.record.job_no) || inputText('p_site_id'),
  siteName: asText(site.record.site_name) || inputText('p_site_name'),
});

/** What a register's requests name; without all three of them a request would reach the wrong records. */
export function siteContext() {
  const { siteId, siteName } = getSiteBasics();
  if (!site.companyId || !siteId || !siteName) throw new Error('Missing site context');
  return { company_id: site.companyId, site_id: siteId, site_name: siteName };
}
