import { asText } from '../runtime/text.ts';
import type { AddressForm } from './address-form.ts';
import {
  type AddressParts,
  isFenced,
  isSiteStatus,
  joinAddress,
  type Position,
  positionOf,
  readRadius,
  rounded,
  type SiteMeta,
  siteMetaFields,
  type SiteRecord,
  siteReferenceOf,
  siteStatus,
  textOfField,
} from './records.ts';
import { addressParts, addressToSave } from './stored-address.ts';

interface FormPart {
  fields: readonly string[];
  says: () => unknown;
  /** What it would say, filled from that record. */
  of: (site: Partial<SiteRecord>) => unknown;
  fill: (site: Partial<SiteRecord>) => unknown;
}

const pinText = (position: Position | null) => JSON.stringify(position && rounded(position));

export const isEmpty = (fields: object) => Object.keys(fields).length === 0;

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

  const isTyped = (name: keyof SiteMeta) => textIn(name) !== shownMeta[name]?.trim();
  const writeMeta = (name: keyof SiteMeta, value: string) => void (field(name).value = shownMeta[name] = value);

  /** The form's parts that belong to the site record: how each is filled, and what it says. */
  const parts = {
    site_name: {
      fields: ['site_name'],
      says: () => textIn('site_name'),
      of: (site) => asText(site.site_name),
      fill: (site) => (field('site_name').value = site.site_name ?? ''),
    },
    status: {
      fields: ['status'],
      says: () => field('status').value,
      of: siteStatus,
      fill: (site) => offerStatus(siteStatus(site)),
    },
    address: {
      fields: ['address_line1', 'address_line2', 'address_line3', 'address_postcode'],
      says: place.address,
      of: (site) => joinAddress(addressParts(site)),
      fill(site) {
        loadedAddress = { stored: site.address, shown: addressParts(site) };
        place.write(loadedAddress.shown);
        place.isLocated();
      },
    },
    position: {
      fields: ['lat', 'lng'],
      says: () => pinText(place.position()),
      of: (site) => pinText(positionOf(site)),
      fill(site) {
        const position = positionOf(site);
        if (position) place.writePosition(position);
        else place.clearPosition();
      },
    },
    geofence_radius_m: {
      fields: ['geofence_radius_m', 'geofence_radius_m_range'],
      says: () => readRadius(field('geofence_radius_m').value),
      of: (site) => readRadius(site.geofence_radius_m),
      fill(site) {
        field('geofence_radius_m').value = field('geofence_radius_m_range').value = String(
          readRadius(site.geofence_radius_m),
        );
      },
    },
    geofence_enabled: {
      fields: ['geofence_enabled'],
      says: () => field('geofence_enabled').value !== '0',
      of: isFenced,
      fill: (site) => (field('geofence_enabled').value = isFenced(site) ? '1' : '0'),
    },
  } satisfies Record<string, FormPart>;
  const partNames = Object.keys(parts) as (keyof typeof parts)[];

  const standing = () => Object.fromEntries(partNames.map((name) => [name, parts[name].says()]));
  /** What each part said when it was last filled or saved; anything else was entered here. */
  let settled: Record<string, unknown> = {};
  const isTouched = (name: keyof typeof parts) => parts[name].says() !== settled[name];

  // Whoever enters again what stood there before means it: a colleague may have changed it meanwhile.
  const whenEntered = (id: string, note: () => void) => field(id).addEventListener('input', note);
  for (const name of partNames) for (const id of parts[name].fields) whenEntered(id, () => delete settled[name]);
  for (const name of siteMetaFields) whenEntered(name, () => delete shownMeta[name]);

  /** Takes over what somebody has changed elsewhere, but for what was entered here. Gives the parts that have changed. */
  function takeNewer(site: Partial<SiteRecord>) {
    const outdated = partNames.filter((name) => !isTouched(name) && parts[name].of(site) !== settled[name]);
    for (const name of outdated) {
      parts[name].fill(site);
      settled[name] = parts[name].says();
    }
    return outdated;
  }

  /** Until the function that it gives is called, nobody knows whether the backend has the entries that are sent. */
  function beginSave(sent = partNames) {
    const entered = sent.filter(isTouched).map((name) => [name, parts[name].says()] as const);
    for (const [name] of entered) delete settled[name];
    return () => void Object.assign(settled, Object.fromEntries(entered));
  }

  function fill(site: Partial<SiteRecord>) {
    field('site_id').value = siteReferenceOf(site);
    for (const name of partNames) parts[name].fill(site);
    settled = standing();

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
  function showMeta(meta: Partial<SiteMeta> | undefined) {
    for (const name of siteMetaFields) {
      const value = textOfField(meta, name);
      if (value === undefined) continue;
      if (!isTyped(name) && textIn(name) !== value.trim()) writeMeta(name, value);
      knownMeta[name] = value;
    }
  }

  /**
   * Contract and contacts are saved together: what nobody has touched here as the backend has it now.
   * What was neither loaded nor typed would wipe what is stored.
   */
  function readMeta(newer: Partial<SiteMeta> | undefined) {
    showMeta(newer);
    return metaWhere((name) => knownMeta[name] !== undefined || isTyped(name));
  }

  const metaWhere = (isWanted: (name: keyof SiteMeta) => boolean): Partial<SiteMeta> =>
    Object.fromEntries(siteMetaFields.filter(isWanted).map((name) => [name, textIn(name)]));

  const metaIsSaved = (meta: Partial<SiteMeta>) => {
    Object.assign(knownMeta, meta);
    Object.assign(shownMeta, meta);
  };

  /** Only what was entered here: all else would undo what others have changed. */
  function readEntered() {
    const isEntered = (name: string) =>
      isTouched(Object.hasOwn(parts, name) ? (name as keyof typeof parts) : 'position');
    return {
      record: Object.fromEntries(Object.entries(read()).filter(([name]) => isEntered(name))),
      meta: metaWhere(isTyped),
    };
  }

  return { fill, takeNewer, beginSave, read, readEntered, showMeta, readMeta, metaIsSaved };
}
