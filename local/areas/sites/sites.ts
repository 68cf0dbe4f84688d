import { isPlatformAdmin } from '../../../src/runtime/roles.ts';
import { asText } from '../../../src/runtime/text.ts';
import { readPosition, siteMetaFields, type SiteMeta } from '../../../src/sites/records.ts';
import { area, type AskedByUser, type Demo, forAnyone, forStaff, forUsers, found, refuse } from '../../area.ts';
import { nextJobNumber } from '../company/records.ts';
import { sitesKnownTo } from '../people/records.ts';
import { addressNear, findAddress, hospitalsNear } from './geography/finding.ts';
import { drawTile } from './geography/tiles.ts';
import { users } from '../../people.ts';
import type { Saved } from '../../store.ts';
import { consoleSite, currentSites, type SavedSite, siteAsked, sitesOf, withFormerName } from './records.ts';

/** Those who run the platform open every company's sites in their console. */
const siteInReach = (asked: AskedByUser) =>
  isPlatformAdmin(asked.user.role)
    ? found(sitesOf.everywhere(asked.store).get(asked.params.id!), 'Site')
    : siteAsked(asked);

/** The position goes out under both of its names, as it comes in under either. */
const shown = (site: Saved<SavedSite>) => ({
  ...site,
  latitude: site.lat,
  longitude: site.lng,
  meta: undefined,
  archived: undefined,
  former_names: undefined,
});

const changeable = [
  'site_name',
  'status',
  'address',
  'contract_no',
  'geofence_enabled',
  'geofence_radius_m',
] as const satisfies (keyof SavedSite)[];

/** A form saves itself while somebody types: one coordinate may come before the other. */
function changesIn(body: Record<string, unknown>): Partial<SavedSite> {
  const lat = body.latitude ?? body.lat;
  const lng = body.longitude ?? body.lng;
  return {
    ...only(changeable, body),
    ...(lat !== undefined && { lat: coordinateFrom(lat, 90) }),
    ...(lng !== undefined && { lng: coordinateFrom(lng, 180) }),
  };
}

function coordinateFrom(value: unknown, limit: number) {
  if (typeof value !== 'number' || !(Math.abs(value) <= limit)) throw refuse(400, `${value} is no coordinate`);
  return value;
}

function positionFrom(lat: unknown, lng: unknown) {
  const position = readPosition(lat, lng);
  if (!position) throw refuse(400, 'A latitude and a longitude are needed');
  return position;
}

function metaFrom(body: Record<string, unknown>): Partial<SiteMeta> {
  const given = siteMetaFields.filter((field) => body[field] !== undefined);
  return Object.fromEntries(given.map((field) => [field, String(body[field]).trim()]));
}

const blankMeta = Object.fromEntries(siteMetaFields.map((field) => [field, ''])) as SiteMeta;

const jobCode = (company: string, number: number) => `${company.slice(0, 2)}-${1000 + number}`;

const given = [
  'status',
  'parent_id',
  'contract_no',
  'address',
  'postcode',
  'address_line1',
  'address_line2',
  'address_line3',
  'address_postcode',
  'geofence_radius_m',
  'geofence_enabled',
  'assigned',
  'is_mobile',
  'parent_contract_no',
] as const satisfies (keyof SavedSite)[];

const only = (fields: readonly string[], body: Record<string, unknown>) =>
  Object.fromEntries(fields.filter((field) => body[field] !== undefined).map((field) => [field, body[field]]));

function createSite(asked: AskedByUser) {
  const { body, company } = asked;
  if (body.parent_id) found(sitesOf(asked).get(body.parent_id), 'Parent site');
  const chosen = (uid: unknown) => (uid ? users(asked.store, company).first({ uid: String(uid) }) : undefined);
  const manager = chosen(body.assigned?.site_manager_uid);
  const sites = sitesOf(asked);
  const code = nextJobNumber(asked);
  const site = sites.add({
    status: 'live',
    ...only(given, body),
    ...positionFrom(body.lat, body.lng),
    company_id: company,
    site_name: asText(body.site_name),
    site_id: '',
    date_created: new Date().toISOString(),
    contract_manager: chosen(body.assigned?.contract_manager_uid)?.contact_name,
    // Among the contacts, header, form and dialog show the same person, and the name can be changed or cleared.
    meta: {
      ...blankMeta,
      contract_no: String(body.contract_no ?? ''),
      site_manager_name: manager?.contact_name ?? '',
      site_manager_phone: manager?.mobile ?? '',
      site_manager_email: manager?.email ?? '',
    },
  });
  return { ok: true, site: shown(sites.change(site.id, { site_id: code, job_no: code, job_number: code })!) };
}

function tile(zoom: number, column: number, row: number, fromAbove = false) {
  const count = 2 ** zoom;
  const isTile = [zoom, column, row].every(Number.isInteger) && zoom >= 0 && zoom <= 22;
  if (!isTile || column < 0 || row < 0 || column >= count || row >= count) throw refuse(404, 'No such tile');
  const headers = { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'public, max-age=86400' };
  return new Response(drawTile(zoom, column, row, fromAbove), { headers });
}

export default area({
  routes: {
    'GET /api/sites/list': forUsers((asked) => ({ ok: true, sites: sitesKnownTo(asked).map(shown) })),
    'GET /api/sites/list-mobile': forUsers((asked) => ({
      ok: true,
      sites: currentSites(asked)
        .filter(({ parent_id }) => parent_id && String(parent_id) === asked.query.get('parent_id'))
        .map(shown),
    })),
    'POST /api/sites/create': forStaff(createSite),
    'DELETE /api/sites/delete': forStaff((asked) => {
      found(sitesOf(asked).change(asked.body.id, { archived: true }), 'Site');
    }),
    'POST /api/sites/geocode': forUsers(({ body }) => {
      const position = findAddress(String(body.address ?? ''));
      return { ok: true, found: Boolean(position), ...position };
    }),

    'GET /api/sites/:id{[0-9]+}': forUsers((asked) => {
      const site = siteInReach(asked);
      return { ok: true, site: shown(site), ...consoleSite(asked.store, site) };
    }),
    'PATCH /api/sites/:id{[0-9]+}': forStaff((asked) => {
      const site = siteAsked(asked);
      return { ok: true, site: shown(sitesOf(asked).change(site.id, withFormerName(site, changesIn(asked.body)))!) };
    }),
    'GET /api/sites/:id{[0-9]+}/meta': forUsers((asked) => ({ ok: true, meta: siteAsked(asked).meta })),
    'PATCH /api/sites/:id{[0-9]+}/meta': forStaff((asked) => {
      const site = siteAsked(asked);
      const meta = { ...site.meta, ...metaFrom(asked.body) };
      // The list of sites names the same contract.
      sitesOf(asked).change(site.id, { meta, contract_no: meta.contract_no });
      return { ok: true, meta };
    }),

    'GET /api/geo/reverse-geocode': forUsers(({ query }) => ({
      ok: true,
      parts: addressNear(positionFrom(query.get('lat'), query.get('lng'))),
    })),
    'GET /api/geo/nearest-hospital': forUsers(({ query }) => {
      const hospitals = hospitalsNear(positionFrom(query.get('lat'), query.get('lng')));
      const [first] = hospitals;
      return { ok: true, summary: first && `${first.name} (${first.distance_km} km)`, hospitals };
    }),

    'GET /tiles/esri/:z/:row/:column': forAnyone(({ params }) => tile(+params.z!, +params.column!, +params.row!)),
    // Stands in for the public provider of streets and satellite pictures.
    'GET /tiles/arcgis/ArcGIS/rest/services/:service/MapServer/tile/:z/:row/:column': forAnyone(({ params }) =>
      tile(+params.z!, +params.column!, +params.row!, params.service === 'World_Imagery'),
    ),
    'GET /tiles/:source{carto|osm|osm-hot}/:z/:column/:file{[0-9]+\\.png}': forAnyone(({ params }) =>
      tile(+params.z!, +params.column!, Number.parseInt(params.file!, 10)),
    ),
  },
  seed,
});

type DemoSite = Partial<SavedSite> & { site_name: string; address: string; lat: number; lng: number };

const demoSites: DemoSite[] = [
  {
    site_name: 'Deansgate Basement',
    address: '14 Deansgate, City Centre, Manchester, M3 2BW',
    lat: 53.480512,
    lng: -2.248402,
    geofence_radius_m: 150,
    contract_no: 'CN-4471',
    client_name: 'Irwell Estates',
    contract_manager: 'Colin Baptiste',
    nearest_ae: 'Manchester Royal Infirmary',
    muster_point: 'Car park on Bridge Street',
    emergency_contact: 'Simone Clarke, 07700 900123',
  },
  {
    site_name: 'Trafford Wharf Drainage',
    address: 'Trafford Wharf Road, Trafford Park, Manchester, M17 1TZ',
    lat: 53.469503,
    lng: -2.298511,
    geofence_radius_m: 400,
    contract_no: 'CN-4502',
    client_name: 'Wharfside Developments',
    contract_manager: 'Colin Baptiste',
    nearest_ae: 'Salford Royal Hospital',
    muster_point: 'Gate 2',
    emergency_contact: 'Stuart Bell, 07700 900123',
  },
  {
    site_name: 'Stockport Retaining Wall',
    address: '81 Wellington Road South, Town Centre, Stockport, SK1 3UA',
    lat: 53.406017,
    lng: -2.160498,
    status: 'hold',
    geofence_radius_m: 200,
    contract_no: 'CN-4388',
    client_name: 'Mersey Valley Homes',
  },
  {
    site_name: 'Boar Lane Piling',
    address: '5 Boar Lane, City Centre, Leeds, LS1 6EN',
    lat: 53.796021,
    lng: -1.544493,
    status: 'tender',
    geofence_radius_m: 250,
    client_name: 'Aire Court Offices',
  },
  {
    site_name: 'Yorkshire Street Car Park',
    address: 'Yorkshire Street, Rochdale, OL16 1BN',
    lat: 53.617506,
    lng: -2.155011,
    status: 'closed',
    geofence_radius_m: 150,
    geofence_enabled: false,
    contract_no: 'CN-4120',
    client_name: 'Roch Valley Parking',
  },
];

function seed(demo: Demo) {
  const { company, person, inDays } = demo;
  const sites = sitesOf(demo);
  const manager = person('site_manager');
  const add = (site: DemoSite, days: number) => {
    const saved = sites.add({
      status: 'live',
      geofence_enabled: true,
      company_id: company,
      postcode: site.address.split(', ').at(-1),
      parent_id: null,
      start_date: inDays(days).slice(0, 10),
      end_date: inDays(days + 400).slice(0, 10),
      date_created: inDays(days - 20),
      site_id: '',
      ...site,
      meta: {
        contract_no: site.contract_no ?? '',
        principal_contractor: site.client_name ? 'Northgate Groundworks' : '',
        site_manager_name: manager.contact_name,
        site_manager_phone: manager.mobile ?? '',
        site_manager_email: manager.email,
        project_value: '',
      },
    });
    const code = jobCode(company, saved.id);
    return sites.change(saved.id, { site_id: code, job_no: code, job_number: code })!;
  };
  const [first] = demoSites.map((site, index) => add(site, -160 + index * 30));
  add(
    {
      site_name: 'Piccadilly Gully Repairs',
      address: 'Piccadilly, Manchester, M1 1RG',
      lat: 53.481012,
      lng: -2.236903,
      geofence_radius_m: 100,
      parent_id: first!.id,
      is_mobile: true,
      parent_contract_no: first!.contract_no,
      contract_no: first!.contract_no,
    },
    -20,
  );
  add(
    {
      site_name: 'Fishergate Footings',
      address: 'Fishergate, Preston, PR1 2NJ',
      lat: 53.758504,
      lng: -2.702502,
      archived: true,
    },
    -500,
  );
}
