/*
 * Turns raw site records into what the older sites page shows and filters by: job and contract
 * texts, a map pin, a ring fence switch and a status label.
 */
import { asText } from '../../runtime/text.ts';
import { isSiteStatus, readCoordinate, type SiteRecord, siteStatus, siteStatuses } from '../records.ts';

/** How this page, the older of the two, reads a site. */

export const jobOf = (site: SiteRecord) => site.job_number || '-';
export const contractOf = (site: SiteRecord) => site.contract_no || site.parent_contract_no || '-';

export function pinOf(site: SiteRecord) {
  // With ?? a lat of 0 is kept, and latitude is read when lat is null or undefined.
  const lat = readCoordinate(site.lat ?? site.latitude);
  const lng = readCoordinate(site.lng ?? site.longitude);
  // Both values at 0 count as no position, but one zero is valid: 51.5 and 0 give a pin.
  return lat === undefined || lng === undefined || (lat === 0 && lng === 0) ? null : { lat, lng };
}

/** A ring fence that nobody switched on is off here. */
export const hasRing = ({ geofence_enabled }: SiteRecord) =>
  ['1', 'true', 'yes'].includes(asText(geofence_enabled).toLowerCase());

export function statusTag(site: SiteRecord) {
  const status = siteStatus(site);
  return isSiteStatus(status) ? siteStatuses[status].label : status.charAt(0).toUpperCase() + status.slice(1);
}

export function passes(site: SiteRecord, status: string, search: string) {
  const { site_name, job_number, contract_no, address, postcode, parent_contract_no } = site;
  // join writes a missing field as empty text, so "undefined" can never be found.
  const text = [site_name, job_number, contract_no, address, postcode, parent_contract_no].join(' ').toLowerCase();
  return (status === 'all' || siteStatus(site) === status) && text.includes(search.trim().toLowerCase());
}
