import { reasonOf } from '../../runtime/request.ts';
import { tell } from '../../ui/dialogs.ts';
import { openInNewTab, openWhenKnown } from '../../ui/new-tab.ts';
import { addressForm } from '../address-form.ts';
import { type Position, readRadius } from '../records.ts';
import { showError } from './banner.ts';
import type { SiteMap } from './site-map.ts';

/** Where the site is: its address, its position and the map, each of which can set the others. */

let map: SiteMap | undefined;
let changed = () => {};
/** Called whenever the place in the form is another one than before. */
export const whenPlaceChanges = (then: () => void) => void (changed = then);

export const place = addressForm({
  prefix: 'p_',
  onLocated() {
    setPinFromInputs();
    applyFenceVisual();
    changed();
  },
  onFailure: showError,
});

export function setPinFromInputs() {
  const position = place.position();
  if (position) map?.movePin(position);
}

export function applyFenceVisual() {
  const position = place.position();
  if (place.field('geofence_enabled').value === '0') map?.removeRing();
  else if (position) map?.drawRing(position, readRadius(place.field('geofence_radius_m').value));
}

/** The address as loaded belongs to the pin as loaded; a site without a pin gets one from its address. */
export async function locateLoadedSite() {
  setPinFromInputs();
  applyFenceVisual();
  const { line1, postcode } = place.read();
  if (!place.position() && line1 && postcode) await place.locate({ quiet: true });
  else place.isLocated();
}

async function takePressedPlace(position: Position) {
  place.writePosition(position);
  setPinFromInputs();
  applyFenceVisual();
  // The position is saved without waiting for the address, which may be long in coming.
  changed();
  const addressBefore = place.address();
  await place.describe(position);
  if (place.address() !== addressBefore) changed();
}

/** In an emergency nobody should have to press the map first, which would move the site. */
export async function openNearestHospitalDirections() {
  const directions = place.hospitalDirections();
  if (directions) return openInNewTab(directions);
  if (!place.position()) return tell('No hospital directions available yet. Click the map first.');
  try {
    await openWhenKnown(place.findHospital);
  } catch (error) {
    await tell(reasonOf(error));
  }
}

/** The map's script is as heavy as the rest of the page: it comes when the map comes into sight. */
export function showMapWhenSeen() {
  const box = document.getElementById('mapProfile')!;
  const whenSeen = new IntersectionObserver((entries) => {
    if (!entries.some(({ isIntersecting }) => isIntersecting)) return;
    whenSeen.disconnect();
    void openMap(box);
  });
  whenSeen.observe(box);
}

async function openMap(box: HTMLElement) {
  try {
    const { openSiteMap } = await import('./site-map.ts');
    map = await openSiteMap(box, {
      onPress: takePressedPlace,
      onDrop(position) {
        place.writePosition(position);
        applyFenceVisual();
        changed();
      },
    });
    setPinFromInputs();
    applyFenceVisual();
  } catch {
    const { markMapUnavailable } = await import('../../ui/map/unavailable.ts');
    markMapUnavailable(box);
  }
}
