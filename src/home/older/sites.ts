/*
 * Lists sites and pins them on a map, both drawn from one array in memory. renderSites redraws the
 * list and then the map, and removeSite calls it after replacing the array. addSite only adds to
 * the array, so its caller has to draw afterwards.
 */
import { html, render } from 'lit-html';
import { askForm } from '../../ui/ask-form.ts';
import { byId } from '../../ui/by-id.ts';
import { standardBasemap } from '../../ui/map/tile-sources.ts';
import { markMapUnavailable } from '../../ui/map/unavailable.ts';

/** Sample sites, which last as long as the page. */

let sites = [
  { name: 'Central Plaza', lat: 51.5074, lng: -0.1278 },
  { name: 'Riverside Development', lat: 51.505, lng: -0.06 },
];
let map: Promise<((places: typeof sites) => void) | void> | undefined;

export function renderSites() {
  render(
    sites.map(
      (site) =>
        html`<li>
          <span><b>${site.name}</b> (${site.lat.toFixed(4)}, ${site.lng.toFixed(4)})</span>
          <button class="bv-btn small" aria-label="Remove ${site.name}" @click=${() => removeSite(site)}>Remove</button>
        </li>`,
    ),
    byId('sites'),
  );
  void renderMap();
}

async function renderMap() {
  // The promise itself is kept, so repeated draws share one map. After a failed opening it holds
  // no function, and later draws skip the pins without trying again.
  map ??= openMap().catch(() => markMapUnavailable(byId('map')));
  (await map)?.(sites);
}

async function openMap() {
  const { createMap, namedPins } = await import('../../ui/map/map.ts');
  return namedPins(createMap(byId('map'), standardBasemap(), { centre: { lat: 51.505, lng: -0.09 }, zoom: 11 }));
}

function removeSite(removed: (typeof sites)[number]) {
  // Compared by identity, so of two sites with the same name only the clicked one goes.
  sites = sites.filter((site) => site !== removed);
  renderSites();
}

/** False after Cancel. */
export async function addSite() {
  // Empty text is refused first, since Number('') is 0 and would pass. 'abc' gives NaN, which
  // fails the comparison; '91' is refused as a latitude but accepted as a longitude.
  const within = (limit: number) => (typed: string) =>
    typed && Math.abs(Number(typed)) <= limit ? undefined : 'Invalid coordinates';
  const answers = await askForm({
    title: 'Add Site',
    about: 'It is kept until this page is closed.',
    fields: [
      { name: 'name', label: 'Site name?', required: 'Enter a name.' },
      { name: 'lat', label: 'Latitude?', check: within(90), isShort: true },
      { name: 'lng', label: 'Longitude?', check: within(180), isShort: true },
    ],
    verb: 'Add Site',
  });
  if (answers) sites.push({ name: answers.name.trim(), lat: Number(answers.lat), lng: Number(answers.lng) });
  return Boolean(answers);
}
