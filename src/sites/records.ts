import { asText, firstText } from '../runtime/text.ts';

/** A site as the backend keeps it, and how every screen reads it. */

export interface SiteRecord {
  /** The `site_pk` of links and paths. Some replies carry it as text. */
  id: number | string;
  /** The job code has two names; a record may carry either or both. */
  site_id?: string;
  job_no?: string;
  job_number?: string;
  company_id?: string;
  site_name?: string;
  status?: string;
  /** Set on a mobile works site: the main site that it belongs to. */
  parent_id?: number | string | null;
  contract_no?: string;
  address?: string;
  postcode?: string;
  address_line1?: string;
  address_line2?: string;
  address_line3?: string;
  address_town?: string;
  address_postcode?: string;
  lat?: number | string | null;
  lng?: number | string | null;
  latitude?: number | string | null;
  longitude?: number | string | null;
  geofence_radius_m?: number | string | null;
  geofence_enabled?: boolean | string | null;
  is_mobile?: boolean;
  parent_contract_no?: string | null;
  client_name?: string;
  contract_manager?: string;
  start_date?: string;
  end_date?: string;
  date_created?: string;
  nearest_ae?: string;
  muster_point?: string;
  emergency_contact?: string;
}

/** Contract and contacts, kept beside the site record. A writer always sends all six. */
export const siteMetaFields = [
  'contract_no',
  'principal_contractor',
  'site_manager_name',
  'site_manager_phone',
  'site_manager_email',
  'project_value',
] as const;
export type SiteMeta = Record<(typeof siteMetaFields)[number], string>;

/** A field that a reply names without a value is empty. Of one that it leaves out nothing is known. */
export const textOfField = <Fields extends object>(fields: Fields | undefined, name: keyof Fields) =>
  fields && name in fields ? String(fields[name] ?? '') : undefined;

/** What somebody can be on a site, whatever the role in the company. */
export const siteRoles = { operative: 'Operative', supervisor: 'Supervisor', site_manager: 'Site manager' };

export interface CompanyUser {
  uid: string;
  display_name?: string;
  email?: string;
  role?: string;
}

export interface Position {
  lat: number;
  lng: number;
}

/** The number in a page address or a link; anything else, a path among them, is no site. */
export const readSitePk = (value: unknown) => (/^\d+$/.test(asText(value)) ? asText(value) : '');

/** The job code that lists show. */
export const jobNumberOf = (site: Partial<SiteRecord>) => firstText(site.job_no, site.site_id);
/** The job code under which registers and folders are kept. */
export const siteReferenceOf = (site: Partial<SiteRecord>) => firstText(site.site_id, site.job_no);

export const isMobileSite = (site: Partial<SiteRecord>) => asText(site.parent_id) !== '';

export const siteStatuses = {
  live: { label: 'Live', colour: '#22c55e' },
  tender: { label: 'Tender', colour: '#f59e0b' },
  hold: { label: 'On Hold', colour: '#fb923c' },
  closed: { label: 'Closed', colour: '#9ca3af' },
} as const;
export type SiteStatus = keyof typeof siteStatuses;

export const isSiteStatus = (status: string): status is SiteStatus => Object.hasOwn(siteStatuses, status);

/** One of the four, or whatever else the record says, in lower case. */
export function siteStatus(site: Partial<SiteRecord>): string {
  const status = asText(site.status).toLowerCase();
  return !status || status === 'active' ? 'live' : status;
}

/** A status that the screens do not know looks like a closed site. */
export const statusColour = (status: string) => siteStatuses[isSiteStatus(status) ? status : 'closed'].colour;

/** The tone of a status badge; others stay plain. */
export const statusTones: Record<string, string> = { live: 'good', tender: 'warn', hold: 'warn' };

/** A coordinate as a reply or a person writes it. */
export function readCoordinate(value: unknown): number | undefined {
  const number = typeof value === 'number' ? value : asText(value) === '' ? NaN : Number(value);
  return Number.isFinite(number) ? number : undefined;
}

/** Two coordinates as typed, or as a reply gives them. Null Island is nobody's building site: (0, 0) means none. */
export function readPosition(latitude: unknown, longitude: unknown): Position | null {
  const lat = readCoordinate(latitude);
  const lng = readCoordinate(longitude);
  if (lat === undefined || lng === undefined || (lat === 0 && lng === 0)) return null;
  return Math.abs(lat) <= 90 && Math.abs(lng) <= 180 ? { lat, lng } : null;
}

export const positionOf = (site: Partial<SiteRecord>) =>
  readPosition(site.lat ?? site.latitude, site.lng ?? site.longitude);

/** Where a phone was, as it reports every few minutes. */
export interface LocationReport {
  site_pk?: number | string;
  on_site?: boolean;
  user_email?: string;
  created_at?: string;
}

const isSite = (reported: unknown, sitePk: unknown) => Number.parseInt(asText(reported), 10) === Number(sitePk);

/** Who is on the site, one report for each. The newest word of a phone counts, whichever site it speaks of. */
export function peopleOnSite<Report extends LocationReport>(reports: readonly Report[], sitePk: unknown): Report[] {
  const timeOf = ({ created_at }: Report) => Date.parse(asText(created_at)) || 0;
  // A report without a name may be anybody's: it stands for a person of its own.
  const personOf = (report: Report) => asText(report.user_email).toLowerCase() || report;
  const lastSeen = new Map<unknown, number>();
  for (const report of reports) {
    const person = personOf(report);
    lastSeen.set(person, Math.max(timeOf(report), lastSeen.get(person) ?? 0));
  }
  const isHere = (report: Report) =>
    report.on_site === true && isSite(report.site_pk, sitePk) && timeOf(report) === lastSeen.get(personOf(report));
  return [...new Map(reports.filter(isHere).map((report) => [personOf(report), report])).values()];
}

/** Nobody counts as absent because no phone has told where it is. */
export const countOnSite = (reports: readonly LocationReport[], sitePk: unknown) =>
  reports.some(({ site_pk }) => isSite(site_pk, sitePk)) ? peopleOnSite(reports, sitePk).length : undefined;

export const sixDecimals = (value: number) => value.toFixed(6);
export const rounded = ({ lat, lng }: Position) => ({
  latitude: Number(sixDecimals(lat)),
  longitude: Number(sixDecimals(lng)),
});

export const defaultRadius = 250;

/** The ring fence's radius in metres; what is no positive whole number counts as the usual one. */
export function readRadius(value: unknown): number {
  const radius = Number.parseInt(asText(value), 10);
  return radius > 0 ? radius : defaultRadius;
}

/** A site has its ring fence on unless somebody has switched it off. */
export const isFenced = (site: Partial<SiteRecord>) => site.geofence_enabled !== false;

export interface AddressParts {
  line1: string;
  line2: string;
  line3: string;
  postcode: string;
}

export const joinAddress = ({ line1, line2, line3, postcode }: AddressParts) =>
  [line1, line2, line3, postcode]
    .map((part) => part.trim())
    .filter(Boolean)
    .join(', ');
