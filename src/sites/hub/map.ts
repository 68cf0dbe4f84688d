/*
 * Builds the Leaflet-style map object that the rest of the hub draws on, and turns site records
 * into circle pins for it. `openHubMap` keeps the map and its pin layer to itself and returns a
 * small set of functions; callers hand over sites and positions and never touch the map directly.
 * Sites without a position are left out of both the pins and the fitted view.
 */
import { html, render } from 'lit-html';
import { type CirclePin, circlePins, type PinLook } from '../../ui/map/circle-pins.ts';
import { createMap, createRing, draggablePin, metresBetween, remeasure, showAll } from '../../ui/map/map.ts';
import { detectTileProxyOk, hubBasemap } from '../../ui/map/tile-sources.ts';
import { AUTO_FOCUS_ZOOM } from '../../ui/map/view.ts';
import {
  isMobileSite,
  jobNumberOf,
  type Position,
  positionOf,
  type SiteRecord,
  siteStatus,
  statusColour,
} from '../records.ts';

/** The hub's big map. The heavy part of the page: it is imported while the list loads. */

const quietTimeAfterResize = 180;

export async function openHubMap(box: HTMLElement, presses: Parameters<typeof circlePins>[1]) {
  const map = createMap(box, hubBasemap(await detectTileProxyOk()));
  const pins = circlePins(map, presses);
  remeasure(map);

  let resized: ReturnType<typeof setTimeout>;
  // Each resize event restarts the wait, so the map is measured once the window rests. Events at
  // 0, 100 and 200 ms lead to a single measuring at 380 ms.
  addEventListener('resize', () => {
    clearTimeout(resized);
    resized = setTimeout(() => remeasure(map), quietTimeAfterResize);
  });

  return {
    // `flatMap` drops the empty array that stands for a site without a position.
    showSites: (sites: readonly SiteRecord[], onSelect: (site: SiteRecord) => void) =>
      pins.draw(sites.flatMap((site) => sitePin(site, onSelect) ?? [])),
    showAllPins: (sites: readonly SiteRecord[]) =>
      showAll(
        map,
        sites.map(positionOf).filter((place) => place !== null),
      ),
    centreOn: (position: Position) => void map.setView(position, AUTO_FOCUS_ZOOM),
    pin: (options: Parameters<typeof draggablePin>[1]) => draggablePin(map, options),
    ring: (style?: Parameters<typeof createRing>[1]) => createRing(map, style),
    metresBetween,
  };
}
export type HubMap = Awaited<ReturnType<typeof openHubMap>>;

/**
 * One look for each pair of colour and kind, shared by all pins of that pair. Changing a look in
 * place would therefore change it for all of them.
 */
const looks = new Map<string, PinLook>();

function lookOf(site: SiteRecord): PinLook {
  const colour = statusColour(siteStatus(site));
  const isMobile = isMobileSite(site);
  const name = `${colour} ${isMobile}`;
  const look = looks.get(name) ?? {
    colour,
    opacity: 0.85,
    ...(isMobile ? { radius: 9, weight: 3, outline: '#fb923c', dashes: [4, 4] } : { radius: 8, weight: 2 }),
  };
  looks.set(name, look);
  return look;
}

/**
 * The popup is passed as a function, so drawing the pins renders no popup content.
 */
function sitePin(site: SiteRecord, onSelect: (site: SiteRecord) => void): CirclePin | undefined {
  const position = positionOf(site);
  return position
    ? { position, look: lookOf(site), popup: () => sitePopup(site), onPress: () => onSelect(site) }
    : undefined;
}

function sitePopup(site: SiteRecord) {
  const popup = document.createElement('div');
  render(
    html`<strong>${site.site_name}</strong>
      <p class="bv-meta">${jobNumberOf(site)}</p>
      <p>${site.address}</p>
      <p class="bv-meta">Status: ${siteStatus(site).toUpperCase()}${isMobileSite(site) ? ' • MOBILE' : ''}</p>
      <p class="bv-meta">Contract: ${site.contract_no}</p>`,
    popup,
  );
  return popup;
}
