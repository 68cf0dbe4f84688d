import type { AddressForm } from './address-form.ts';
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
} from './records.ts';

/** The form that edits a site: what the records put into it, and what it says now. */
export function siteForm(place: AddressForm) {
  const { field } = place;
  const textIn = (id: string) => field(id).value.trim();

  /** The address as loaded, and how it filled the form: that tells a change by the user from one by the form. */
  let loadedAddress: { stored: unknown; shown: AddressParts };
  /** What the backend has of contract and contacts, as far as it has told this page. */
  let knownMeta: Partial<SiteMeta> = {};
  /** What the form itself has written there; anything else was typed. */
  let shownMeta: Partial<SiteMeta> = {};

  const writeMeta = (name: keyof SiteMeta, value: string) => void (field(name).value = shownMeta[name] = value);

  function fill(site: Partial<SiteRecord>) {
    field('site_id').value = siteReferenceOf(site);
    field('site_name').value = site.site_name ?? '';
    offerStatus(siteStatus(site));
    loadedAddress = { stored: site.address, shown: addressParts(site) };
    place.write(loadedAddress.shown);
    const position = positionOf(site);
    if (position) place.writePosition(position);
    else place.clearPosition();
    field('nearest_hospital').value = '';
    const radius = String(readRadius(site.geofence_radius_m));
    field('geofence_radius_m').value = field('geofence_radius_m_range').value = radius;
    field('geofence_enabled').value = isFenced(site) ? '1' : '0';

    knownMeta = {};
    shownMeta = {};
    for (const name of siteMetaFields) writeMeta(name, '');
    writeMeta('contract_no', site.contract_no ?? '');
  }

  /** A status from another system stays what it is until somebody chooses another. */
  function offerStatus(status: string) {
    const select = field('status') as unknown as HTMLSelectElement;
    const isOffered = [...select.options].some(({ value }) => value === status);
    if (!isSiteStatus(status) && !isOffered) select.add(new Option(status.toUpperCase(), status));
    select.value = status;
  }

  const coordinate = (id: string) => {
    const value = textIn(id);
    return value !== '' && Number.isFinite(Number(value)) ? Number(value) : undefined;
  };

  /** The whole form as the site record keeps it. */
  function read() {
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

  /** Fills the contacts in; a text that is not saved yet stays. */
  function showMeta(meta: Partial<SiteMeta>) {
    for (const name of siteMetaFields) {
      if (meta[name] === undefined) continue;
      // Some backends keep the project's value as a number.
      const value = String(meta[name] ?? '');
      if (textIn(name) === (shownMeta[name] ?? '').trim()) writeMeta(name, value);
      knownMeta[name] = value;
    }
  }

  /** Contract and contacts to save. What was neither loaded nor typed stays out: it would wipe what is stored. */
  const readMeta = (): Partial<SiteMeta> =>
    Object.fromEntries(
      siteMetaFields
        .map((name) => [name, textIn(name)] as const)
        .filter(([name, value]) => knownMeta[name] !== undefined || value !== (shownMeta[name] ?? '').trim()),
    );

  const metaIsSaved = (meta: Partial<SiteMeta>) => {
    Object.assign(knownMeta, meta);
    Object.assign(shownMeta, meta);
  };

  return { fill, read, showMeta, readMeta, metaIsSaved };
}
