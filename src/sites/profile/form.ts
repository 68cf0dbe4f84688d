import {
  addressParts,
  type AddressParts,
  addressToSave,
  isFenced,
  isSiteStatus,
  positionOf,
  readRadius,
  siteMetaFields,
  type SiteMeta,
  type SiteRecord,
  siteReferenceOf,
  siteStatus,
} from '../record.ts';
import { place } from './place.ts';
import { asText } from './services.ts';

/** The profile form: what the record puts into it, and what it says now. */

export const { field } = place;
const textIn = (id: string) => field(id).value.trim();

/** The address as loaded, and how it filled the form: that tells a change by the user from one by the form. */
let loadedAddress: { stored: unknown; shown: AddressParts };

export function fillForm(record: Partial<SiteRecord>) {
  const known = record as SiteRecord;
  field('site_id').value = siteReferenceOf(known);
  field('site_name').value = asText(record.site_name);
  field('contract_no').value ||= asText(record.contract_no);
  offerStatus(siteStatus(record));
  loadedAddress = { stored: record.address, shown: addressParts(known) };
  place.write(loadedAddress.shown);
  const position = positionOf(known);
  if (position) place.writePosition(position);
  field('geofence_radius_m').value = String(readRadius(record.geofence_radius_m));
  field('geofence_enabled').value = isFenced(known) ? '1' : '0';
}

/** A status from another system stays what it is until somebody chooses another. */
function offerStatus(status: string) {
  const select = field('status') as unknown as HTMLSelectElement;
  if (!isSiteStatus(status)) select.add(new Option(status.toUpperCase(), status));
  select.value = status;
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
    address: addressToSave(loadedAddress.stored, loadedAddress.shown, place.read()),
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
