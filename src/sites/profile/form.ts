import {
  addressParts,
  type AddressParts,
  addressToSave,
  isFenced,
  isSiteStatus,
  positionOf,
  readRadius,
  sixDecimals,
  siteMetaFields,
  type SiteMeta,
  type SiteRecord,
  siteReferenceOf,
  siteStatus,
} from '../record.ts';
import { asText, site } from './services.ts';

/** The profile form: what the record puts into it, and what it says now. */

export const field = (id: string) => document.getElementById(`p_${id}`) as HTMLInputElement;
const textIn = (id: string) => field(id).value.trim();

/** The address as the record filled it in, which tells a change by the user from one by the form. */
let shownAddress: AddressParts;

export function fillForm(record: Partial<SiteRecord>) {
  const known = record as SiteRecord;
  field('site_id').value = siteReferenceOf(known);
  field('site_name').value = asText(record.site_name);
  field('contract_no').value ||= asText(record.contract_no);
  offerStatus(siteStatus(record));
  writeAddress((shownAddress = addressParts(known)));
  const position = positionOf(known);
  if (position) writePosition(position);
  writeRadius(readRadius(record.geofence_radius_m));
  field('geofence_enabled').value = isFenced(known) ? '1' : '0';
}

/** A status from another system stays what it is until somebody chooses another. */
function offerStatus(status: string) {
  const select = field('status') as unknown as HTMLSelectElement;
  if (!isSiteStatus(status)) select.add(new Option(status.toUpperCase(), status));
  select.value = status;
}

export function writeAddress(parts: Partial<AddressParts>) {
  for (const [part, value] of Object.entries(parts)) {
    if (value !== undefined) field(part === 'postcode' ? 'address_postcode' : `address_${part}`).value = value;
  }
}

export const readAddress = (): AddressParts => ({
  line1: textIn('address_line1'),
  line2: textIn('address_line2'),
  line3: textIn('address_line3'),
  postcode: textIn('address_postcode'),
});

export function writePosition({ lat, lng }: { lat: number; lng: number }) {
  field('lat').value = sixDecimals(lat);
  field('lng').value = sixDecimals(lng);
}

export function writeRadius(radius: number) {
  field('geofence_radius_m').value = String(radius);
  field('geofence_radius_m_range').value = String(radius);
}

const coordinate = (id: string) => {
  const value = textIn(id);
  return value !== '' && Number.isFinite(Number(value)) ? Number(value) : undefined;
};

/** The whole form as the site record keeps it. */
export function readForm() {
  const latitude = coordinate('lat');
  const longitude = coordinate('lng');
  return {
    site_name: textIn('site_name'),
    status: field('status').value,
    address: addressToSave(site.record.address, shownAddress, readAddress()),
    geofence_radius_m: readRadius(field('geofence_radius_m').value),
    geofence_enabled: field('geofence_enabled').value !== '0',
    ...(latitude !== undefined && { latitude }),
    ...(longitude !== undefined && { longitude }),
  };
}

/** What the backend has of contract and contacts, as far as it has told this page. */
const knownMeta: Partial<SiteMeta> = {};

/** Fills the contacts in; a text that is not saved yet stays. */
export function showMeta(meta: Partial<SiteMeta>) {
  for (const name of siteMetaFields) {
    const value = meta[name];
    if (value === undefined) continue;
    const input = field(name);
    if (input.value.trim() === (knownMeta[name] ?? '')) input.value = value;
    knownMeta[name] = value;
  }
}

/** Contract and contacts to save. A field that was never loaded looks empty: sending it would wipe what is stored. */
export const readMeta = (): Partial<SiteMeta> =>
  Object.fromEntries(
    siteMetaFields
      .map((name) => [name, textIn(name)] as const)
      .filter(([name, value]) => value !== '' || knownMeta[name] !== undefined),
  );

export const metaIsSaved = (meta: Partial<SiteMeta>) => void Object.assign(knownMeta, meta);
