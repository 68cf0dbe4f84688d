/*
 * Builds the paths, queries and bodies of the backend calls for sites, plant, people and folders,
 * and unwraps many of the replies. Reads go through ask, and send puts a method and a body on top
 * of it, so both treat errors alike. The calls that unwrap a list give an empty array when the
 * reply has none, while those for a single site can give undefined. Nothing is kept between calls.
 */
import { apiData, ApiError, type ApiOptions } from '../runtime/request.ts';
import type { CompanyUser, Position, SiteMeta, SiteRecord } from './records.ts';

/** What the site screens ask of the backend. A refusal throws with the text that the backend gave for it. */

type SiteId = number | string;

/**
 * errorFields comes after the spread, so a caller's options cannot replace it.
 */
const ask = <T>(path: string, options?: ApiOptions) => apiData<T>(path, { ...options, errorFields: ['error'] });
/**
 * The method and body given here win over any in the options.
 */
const send = <T = unknown>(method: string, path: string, body: object, options?: ApiOptions) =>
  ask<T>(path, { ...options, method, body });
/**
 * Inside a template string the result turns into escaped text, so a value with & or a space stays
 * one parameter.
 */
const query = (values: Record<string, SiteId>) =>
  new URLSearchParams(Object.entries(values).map(([name, value]) => [name, String(value)]));
/**
 * The id is encoded to stay one path segment: 'A/1' gives /api/sites/A%2F1. The rest is appended
 * as it stands, so whoever builds it must encode its variable pieces.
 */
const pathOf = (site: SiteId, rest = '') => `/api/sites/${encodeURIComponent(site)}${rest}`;

/** People, firms and plant of one site, each below the site's own path. */
export const askOfSite = <T>(site: SiteId, rest: string) => ask<T>(pathOf(site, rest));
export const sendToSite = (method: string, site: SiteId, rest: string, body: object = {}) =>
  send(method, pathOf(site, rest), body);

/**
 * Only the id is sure to be there; a label must cope without any of the texts.
 */
export interface PlantAsset {
  id: number;
  description?: string;
  asset_tag?: string;
  qr_code?: string;
}

export const listPlantAssets = async (company: string) =>
  (await ask<{ assets?: PlantAsset[] }>(`/api/plant/assets?${query({ company_id: company })}`)).assets ?? [];
/**
 * Ids from form fields arrive as text and go out as numbers: '12' becomes 12. An empty string
 * would become 0 and other text NaN, so a choice must have been made before.
 */
export const assignPlant = (site: SiteId, asset: SiteId) =>
  send('POST', '/api/plant/assign', { site_pk: Number(site), plant_asset_id: Number(asset) });

/**
 * Gives the reply whole: the caller takes its list out and copes with a missing one.
 */
export const listDirectory = <T>(name: 'company-users' | 'subcontractors') =>
  ask<{ users?: T[]; subcontractors?: T[] }>(`/api/directory/${name}`);

/** Main and mobile sites together, without the archived ones. */
export const listSites = async (company: string) =>
  (await ask<{ sites?: SiteRecord[] }>(`/api/sites/list?${query({ company_id: company })}`)).sites ?? [];

export const listMobileSites = async (parent: SiteId) =>
  (await ask<{ sites?: SiteRecord[] }>(`/api/sites/list-mobile?${query({ parent_id: parent })}`)).sites ?? [];

export const createSite = async (site: object, options: ApiOptions) =>
  (await send<{ site?: SiteRecord }>('POST', '/api/sites/create', site, options)).site;

export const archiveSite = (site: SiteId) => send('DELETE', '/api/sites/delete', { id: site });

/** For what a screen shows already: a weak signal must not hold up a save for long. */
export const patienceForNewer = { patience: 10_000 };

/**
 * Undefined means that the reply held no site; a failed request rejects instead.
 */
export const loadSite = async (site: SiteId, options?: ApiOptions) =>
  (await ask<{ site?: SiteRecord }>(pathOf(site), options)).site;

export const changeSite = (site: SiteId, changes: object, options?: ApiOptions) =>
  send('PATCH', pathOf(site), changes, options);

/** A site may have no contacts yet. Undefined when they cannot be read, which stops nothing. */
export const loadSiteMeta = (site: SiteId, options?: ApiOptions) =>
  ask<{ meta?: Partial<SiteMeta> }>(pathOf(site, '/meta'), options).then(
    ({ meta = {} }) => meta,
    (error) => (error instanceof ApiError && error.status === 404 ? {} : undefined),
  );

export const changeSiteMeta = (site: SiteId, meta: Partial<SiteMeta>, options?: ApiOptions) =>
  send('PATCH', pathOf(site, '/meta'), meta, options);

/**
 * Compare the coordinates with undefined and not for truth, because 0 is a valid latitude and
 * longitude.
 */
export interface GeocodeResult {
  found?: boolean;
  lat?: number;
  lng?: number;
}

export const geocode = (address: string) => send<GeocodeResult>('POST', '/api/sites/geocode', { address });

export interface ReverseGeocodeResult {
  parts?: { line1?: string; line2?: string; line3?: string; postcode?: string };
}

/**
 * The position's own keys become the names in the query, so renaming one changes the request.
 */
export const reverseGeocode = (position: Position) =>
  ask<ReverseGeocodeResult>(`/api/geo/reverse-geocode?${query({ ...position })}`);

export interface NearestHospitalResult {
  summary?: string;
  hospitals?: { directions_url?: string }[];
}

export const nearestHospital = (position: Position) =>
  ask<NearestHospitalResult>(`/api/geo/nearest-hospital?${query({ ...position })}`);

export const listCompanyUsers = async (company: string) =>
  (await ask<{ users?: CompanyUser[] }>(`/api/users/list?${query({ company_id: company })}`)).users ?? [];

interface FolderPack {
  company_id: string;
  /** The site's job code. */
  site_id: string;
  site_name: string;
}

export const createSiteFolders = (pack: FolderPack) => send('POST', '/api/storage/create-site-folders', pack);
export const mirrorSiteFolders = (pack: FolderPack) => send('POST', '/api/storage/sync-site-tree', pack);
