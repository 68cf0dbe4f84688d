import { settings } from '../../runtime/settings.ts';
import type { FailoverRules } from './failover.ts';

/** Where map tiles come from: the backend's own proxy first, public providers behind it. */

export interface TileSource {
  url: string;
  maxZoom: number;
  attribution: string;
  subdomains?: string;
  referrerPolicy?: 'no-referrer';
  crossOrigin?: boolean;
}

const osm = '&copy; OpenStreetMap';
const esri = 'Tiles &copy; Esri';
const carto = '&copy; OpenStreetMap &copy; CARTO';

const proxy = {
  carto: { url: '/tiles/carto/{z}/{x}/{y}.png', maxZoom: 20, attribution: carto },
  osm: { url: '/tiles/osm/{z}/{x}/{y}.png', maxZoom: 19, attribution: osm },
  esri: { url: '/tiles/esri/{z}/{y}/{x}', maxZoom: 20, attribution: esri },
  humanitarian: { url: '/tiles/osm-hot/{z}/{x}/{y}.png', maxZoom: 19, attribution: osm },
} satisfies Record<string, TileSource>;

const { voyager, standard, arcgis, french, german } = settings.mapHosts;

const open = {
  voyager: {
    url: voyager && `${voyager}/rastertiles/voyager/{z}/{x}/{y}.png`,
    maxZoom: 20,
    attribution: carto,
    subdomains: 'abcd',
  },
  standard: { url: standard && `${standard}/{z}/{x}/{y}.png`, maxZoom: 19, attribution: osm },
  streets: { url: arcgisService('World_Street_Map'), maxZoom: 20, attribution: esri },
  humanitarian: { url: french && `${french}/hot/{z}/{x}/{y}.png`, maxZoom: 19, attribution: osm },
  german: { url: german && `${german}/{z}/{x}/{y}.png`, maxZoom: 19, attribution: osm },
  french: { url: french && `${french}/osmfr/{z}/{x}/{y}.png`, maxZoom: 19, attribution: osm },
} satisfies Record<string, TileSource>;

function arcgisService(name: string) {
  return arcgis && `${arcgis}/ArcGIS/rest/services/${name}/MapServer/tile/{z}/{y}/{x}`;
}

export const satelliteSource: TileSource = {
  url: arcgisService('World_Imagery'),
  maxZoom: 20,
  attribution: esri,
  referrerPolicy: 'no-referrer',
  crossOrigin: true,
};

export interface Basemap extends Omit<FailoverRules, 'count'> {
  sources: TileSource[];
  /** Adds the choice between streets and satellite, and a scale. */
  hasSatellite: boolean;
}

const shared: Partial<TileSource> = { crossOrigin: true };
const discreet: Partial<TileSource> = { ...shared, referrerPolicy: 'no-referrer' };
const all = (sources: TileSource[], extra: Partial<TileSource>) =>
  sources.filter(({ url }) => url).map((source) => ({ ...source, ...extra }));

/** The hub's maps. A source that has once shown the place is not changed under the user's hands. */
export const hubBasemap = (proxyAnswers: boolean, { sharp = false } = {}): Basemap => ({
  sources: [
    ...(proxyAnswers ? all([proxy.carto, proxy.osm, proxy.esri, proxy.humanitarian], shared) : []),
    ...all(
      [
        sharp ? { ...open.voyager, url: open.voyager.url.replace('{y}', '{y}{r}') } : open.voyager,
        open.standard,
        open.streets,
        open.humanitarian,
        open.german,
        open.french,
      ],
      discreet,
    ),
  ],
  trustsLoaded: true,
  stallAfter: 6500,
  hasSatellite: true,
});

export const profileBasemap = (proxyAnswers: boolean): Basemap => ({
  sources: all(
    [
      ...(proxyAnswers ? [proxy.esri, proxy.osm, proxy.carto, proxy.humanitarian] : []),
      open.streets,
      open.standard,
      open.humanitarian,
      open.german,
      open.french,
    ],
    { ...discreet, maxZoom: 20 },
  ),
  trustsLoaded: false,
  hasSatellite: true,
});

export const publicBasemap = (): Basemap => ({
  sources: all([open.streets, open.voyager, open.standard, open.humanitarian, open.german, open.french], {
    referrerPolicy: 'no-referrer',
  }),
  trustsLoaded: false,
  hasSatellite: false,
});

export const standardBasemap = (): Basemap => ({
  sources: all([proxy.osm, open.standard], {}),
  trustsLoaded: true,
  hasSatellite: false,
});

declare global {
  interface Window {
    __BV_TILE_PROXY_OK__?: boolean;
  }
}

const patienceForProxy = 1800;

/** Tiles are always asked of the page's own origin, wherever the backend is. */
export async function detectTileProxyOk(): Promise<boolean> {
  let answers = false;
  try {
    const { ok, status } = await fetch('/tiles/osm/0/0/0.png', {
      cache: 'no-store',
      headers: { Accept: 'image/*' },
      signal: AbortSignal.timeout(patienceForProxy),
    });
    answers = ok || status === 304;
  } catch {
    // No answer in time: the public providers will do.
  }
  window.__BV_TILE_PROXY_OK__ = answers;
  return answers;
}
