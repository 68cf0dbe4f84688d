import { newestWins } from '../../runtime/request.ts';
import { tell } from '../../ui/dialogs.ts';
import { joinAddress, type Position, readPosition, readRadius } from '../record.ts';
import { geocode, nearestHospital, reverseGeocode } from '../requests.ts';
import { field, readAddress, writeAddress, writePosition } from './form.ts';
import { saveNowImmediate, scheduleAutoSave } from './saving.ts';
import { debounce, openInNewTab, reasonOf, showError, site } from './services.ts';
import type { SiteMap } from './site-map.ts';

/** Where the site is: its address, its position and the map, each of which can set the others. */

const pauseBeforeGeocoding = 900;
const shortestPostcode = 4;

let map: SiteMap | undefined;
let hospitalDirections = '';
/** The address that the pin belongs to. Only another one may move the pin by itself. */
let locatedAddress = '';
/** Any newer word on the position, a drag among them, makes the answers under way worthless. */
const startLookup = newestWins();

const addressText = () => joinAddress(readAddress());
const position = () => readPosition(field('lat').value, field('lng').value);

export function setPinFromInputs() {
  const place = position();
  if (place) map?.movePin(place);
}

export function applyFenceVisual() {
  const place = position();
  if (field('geofence_enabled').value === '0') map?.removeRing();
  else if (place) map?.drawRing(place, readRadius(field('geofence_radius_m').value));
}

function placeSiteAt(place: Position) {
  writePosition(place);
  setPinFromInputs();
  applyFenceVisual();
  scheduleAutoSave();
}

/** The address as loaded belongs to the pin as loaded; a site without a pin gets one from its address. */
export async function locateLoadedSite() {
  setPinFromInputs();
  applyFenceVisual();
  const { line1, postcode } = readAddress();
  if (!position() && line1 && postcode) await geocodeAddress({ silent: true });
  else locatedAddress = addressText();
}

export async function geocodeAddress({ silent = false } = {}): Promise<boolean> {
  const say = (text: string) => (silent ? undefined : tell(text));
  const address = addressText();
  if (!address) {
    await say('Enter address line 1 + postcode first');
    return false;
  }
  showError('');
  const isNewest = startLookup();
  try {
    const { found, lat, lng } = await geocode(address);
    if (!isNewest()) return false;
    locatedAddress = address;
    const place = found ? readPosition(lat, lng) : null;
    if (place) placeSiteAt(place);
    else await say('No results');
    return place !== null;
  } catch (error) {
    if (!isNewest()) return false;
    const text = `Geocode failed: ${reasonOf(error)}`;
    showError(text);
    await say(text);
    return false;
  }
}

export async function fixPinFromAddress() {
  if (site.isStarting || !(await geocodeAddress())) return;
  if (await saveNowImmediate()) await tell('Pin updated from address.');
}

/** A complete postcode finds its place by itself. */
export function wirePostcode() {
  const input = field('address_postcode');
  const locate = debounce(() => {
    const { line1, postcode } = readAddress();
    const isComplete = line1 !== '' && postcode.length >= shortestPostcode;
    if (isComplete && addressText() !== locatedAddress) void geocodeAddress({ silent: true });
  }, pauseBeforeGeocoding);
  input.addEventListener('input', locate);
  input.addEventListener('blur', locate);
  input.addEventListener('keydown', (event) => {
    if (event.key !== 'Enter') return;
    event.preventDefault();
    void geocodeAddress({ silent: true });
  });
  for (const id of ['lat', 'lng']) field(id).addEventListener('input', startLookup);
}

/** Fills in what the map knows about the place that was pressed. */
export async function autoFillAddressAndHospitalFromLatLng(place: Position) {
  const isNewest = startLookup();
  const before = addressText();
  const { parts = {} } = await reverseGeocode(place).catch(() => ({ parts: {} }));
  if (!isNewest()) return;
  // Somebody who has begun to type the address knows it better.
  if (addressText() === before) {
    writeAddress(Object.fromEntries(Object.entries(parts).filter(([, value]) => value)));
    locatedAddress = addressText();
    if (locatedAddress !== before) scheduleAutoSave();
  }
  const hospital = await nearestHospital(place).catch(() => ({
    summary: 'Nearest hospital lookup unavailable (network).',
    hospitals: [],
  }));
  if (!isNewest()) return;
  field('nearest_hospital').value = hospital.summary ?? '';
  hospitalDirections = hospital.hospitals?.[0]?.directions_url ?? '';
}

export async function openNearestHospitalDirections() {
  if (hospitalDirections) openInNewTab(hospitalDirections);
  else await tell('No hospital directions available yet. Click the map first.');
}

/** The map's script is as heavy as the rest of the page: it comes when the map comes into sight. */
export function showMapWhenSeen() {
  const box = document.getElementById('mapProfile')!;
  const whenSeen = new IntersectionObserver(([entry]) => {
    if (!entry?.isIntersecting) return;
    whenSeen.disconnect();
    void openMap(box);
  });
  whenSeen.observe(box);
}

async function openMap(box: HTMLElement) {
  try {
    const { openSiteMap } = await import('./site-map.ts');
    map = await openSiteMap(box, {
      onPress(place) {
        placeSiteAt(place);
        void autoFillAddressAndHospitalFromLatLng(place);
      },
      onDrop(place) {
        startLookup();
        writePosition(place);
        applyFenceVisual();
        scheduleAutoSave();
      },
    });
    setPinFromInputs();
    applyFenceVisual();
  } catch {
    const { markMapUnavailable } = await import('../../ui/map/unavailable.ts');
    markMapUnavailable(box);
  }
}

export const remeasureMap = () => map?.remeasure();
