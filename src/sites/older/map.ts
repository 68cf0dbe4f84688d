/*
 * Draws the sites as circles on the main map, along with a ring and a movable pin, and provides
 * the mini map for picking a place. It holds no selection of its own: the caller passes sites and
 * selection to showSites() and hears of presses and drops through the callbacks in Answers. The
 * mini map takes its view from the main map, which must therefore exist first.
 */
import { html, render } from 'lit-html';
import { circlePins, type PinLook } from '../../ui/map/circle-pins.ts';
import { createMap, createRing, draggablePin, remeasure, whenPressed } from '../../ui/map/map.ts';
import { publicBasemap } from '../../ui/map/tile-sources.ts';
import { isMobileSite, isSiteStatus, type Position, type SiteRecord, siteStatus, statusColour } from '../records.ts';
import { jobOf, pinOf } from './reading.ts';

const view = { centre: { lat: 53.48, lng: -2.24 }, zoom: 10 };
const outlines = { live: '#14532d', tender: '#92400e', hold: '#9a3412', closed: '#374151' };

interface Answers {
  /**
   * A press on the map itself, as opposed to onSelect, which is for a press on a site's circle.
   */
  onPress(position: Position): void;
  /** The next press moves a pin, and selects none. */
  isAwaited(): boolean;
  onDrop(position: Position): void;
  onSelect(site: SiteRecord): void;
}

export function openMap(box: HTMLElement, { onPress, isAwaited, onDrop, onSelect }: Answers) {
  const map = createMap(box, publicBasemap(), view);
  const pins = circlePins(map, { onPress, isAwaited });
  const ring = createRing(map);
  const editPin = draggablePin(map, { title: 'Site pin', onDrop });
  remeasure(map);
  return {
    map,
    showSites(sites: readonly SiteRecord[], selected: SiteRecord | undefined) {
      pins.draw(
        sites.flatMap((site) => {
          // A site without a position yields an empty array, which flatMap() drops, so it gets no
          // circle.
          const position = pinOf(site);
          const pin = {
            look: lookOf(site, site === selected),
            // Passed as a function, so no popup element is built here while the circles are drawn.
            popup: () => popupOf(site),
            onPress: () => onSelect(site),
          };
          return position ? [{ position, ...pin }] : [];
        }),
      );
    },
    goTo: (position: Position, zoom: number) => void map.setView(position, zoom),
    showRing(centre: Position | null, radius: number) {
      if (centre) ring.draw(centre, radius);
      else ring.remove();
    },
    showEditPin(position: Position | null) {
      if (position) editPin.moveTo(position);
      else editPin.remove();
    },
  };
}
export type SitesMap = ReturnType<typeof openMap>;

/**
 * Looks are shared by sites that look alike, so drawing a long list does not make a new object for
 * each site.
 */
const looks = new Map<string, PinLook>();

function lookOf(site: SiteRecord, isSelected: boolean): PinLook {
  const status = siteStatus(site);
  // A status outside the known ones is drawn as 'live', which keeps the lookup of the outline from
  // missing.
  const known = isSiteStatus(status) ? status : 'live';
  // The key holds all that the look depends on, such as 'hold true false' for a mobile site on
  // hold that is not selected. Anything new that changes the look must go in here too, or a stored
  // look of the wrong kind is used.
  const name = `${known} ${isMobileSite(site)} ${isSelected}`;
  const look = looks.get(name) ?? {
    radius: 8,
    colour: statusColour(known),
    outline: outlines[known],
    opacity: 0.95,
    ...(isMobileSite(site) ? { weight: 2, dashes: [6, 4] } : { weight: 1 }),
    ...(isSelected && { halo: '#e5e7eb' }),
  };
  looks.set(name, look);
  return look;
}

function popupOf(site: SiteRecord) {
  const popup = document.createElement('div');
  // lit-html inserts the values as text, so markup in a site's name shows as typed.
  render(
    html`<strong>${site.site_name}</strong>
      <p>${jobOf(site)}</p>
      <p>${site.address}</p>`,
    popup,
  );
  return popup;
}

/** The mini map begins where the main map is, and again at every later opening. */
export function openMiniMap(box: HTMLElement, main: SitesMap, onPick: (position: Position) => void) {
  // A function, so that each opening reads where the main map is at that moment.
  const showPlace = () => ({ centre: main.map.getCenter(), zoom: main.map.getZoom() });
  const map = createMap(box, publicBasemap(), showPlace());
  const pin = draggablePin(map, { title: 'Site pin', onDrop: onPick });
  whenPressed(map, ({ latlng }) => {
    // A click does not move the pin by itself. A drag already has, so it goes straight to onPick.
    pin.moveTo(latlng);
    onPick(latlng);
  });
  return {
    show() {
      // The box may have changed size since it was last measured. This comes before setView(),
      // which needs the right size to put the centre in the middle.
      map.invalidateSize();
      const { centre, zoom } = showPlace();
      map.setView(centre, zoom);
    },
    removePin: pin.remove,
  };
}
export type MiniMap = ReturnType<typeof openMiniMap>;
