import { changeStoredList, readStoredRecords } from '../runtime/stored.ts';
import { asText, firstText } from '../runtime/text.ts';
import { toldApart } from './site-chooser.ts';

/** The device's own site list: the only one there is without a signal. */
const sitesKey = 'sitesData';

interface DeviceSite {
  name: string;
  id: string | number;
  lat: unknown;
  lng: unknown;
}

/** Each site as a record calls it. */
export function storedSites() {
  const sites = readStoredRecords<DeviceSite>(sitesKey);
  const names = toldApart(sites.map(({ name, id }) => ({ name: firstText(name, id), number: id })));
  return sites.map(({ id }, position) => ({ id: asText(id), name: names[position]! }));
}

export const storedSiteNames = () =>
  storedSites()
    .map(({ name }) => name)
    .filter(Boolean);

export interface CompanySite {
  id?: number | string;
  site_id?: string;
  site_name?: string;
  name?: string;
  lat?: unknown;
  lng?: unknown;
}

/** Brings the company's sites into the device's list, for the next screen that opens without a signal. */
export function keepSites(sites: readonly CompanySite[]) {
  const listed = sites
    .map(({ id, site_id, site_name, name, lat, lng }) => ({ name: site_name || name, id: site_id ?? id, lat, lng }))
    .filter(({ name }) => name);
  // A site that was renamed takes the place of its former self. What only this device knows stays.
  const latestOf = (known: Partial<DeviceSite>) =>
    listed.find(({ id }) => id && String(id) === String(known.id)) ??
    listed.find(({ name }) => name === known.name) ??
    known;
  if (listed.length > 0)
    changeStoredList<Partial<DeviceSite>>(sitesKey, (known) => [...new Set([...known.map(latestOf), ...listed])]);
}
