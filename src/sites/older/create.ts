/*
 * Collects a new site's details and its place, then creates the site and its folders. A place
 * comes from an address search or from the mini map, and both go through setPending(), which also
 * makes any search still running worthless. createSite() refuses to send until a place is pending.
 * Because answers can come after the dialog was opened again, searches and forms each have a check
 * for being the newest. The page reaches all this through createActions().
 */
import { newestWins, reasonOf } from '../../runtime/request.ts';
import type { Action } from '../../ui/actions.ts';
import { byId } from '../../ui/by-id.ts';
import { tell } from '../../ui/dialogs.ts';
import { reasonForNoMap } from '../../ui/map/unavailable.ts';
import { NotRepeated } from '../../ui/sending.ts';
import { isFilledIn, keepEntriesOf } from '../../ui/unsent.ts';
import { createSiteOnce } from '../new-site.ts';
import { joinAddress, type Position, readPosition, readRadius, type SiteRecord } from '../records.ts';
import { createSiteFolders, geocode } from '../requests.ts';
import type { MiniMap } from './map.ts';
import { page } from './state.ts';

/** The dialog for a new site, and the mini map that can place it. */

/** Where the new site will be. */
let pending: Position | null = null;
/** The address for which that place was found; none for a pin that somebody has set. */
let foundFor: string | undefined;
/**
 * The last spot picked on the mini map. It becomes the site's place only when useMiniPin() takes
 * it over.
 */
let miniPoint: Position | null = null;
let miniMap: MiniMap | undefined;
/** Any newer word on the place makes a search under way worthless. */
const startSearch = newestWins();
/**
 * Counts openings of the dialog, apart from searches: a new search must not make the form look
 * like another one.
 */
const startForm = newestWins();
/** False when the dialog has been opened for another site since. */
let isSameForm = startForm();

const form = () => byId<HTMLFormElement>('createForm');
/**
 * The names must be those of controls in the form; for any other, namedItem() gives null and
 * reading its value throws.
 */
const field = (name: string) => form().elements.namedItem(name) as HTMLInputElement;
const text = (name: string) => field(name).value.trim();
const address = () =>
  joinAddress({
    line1: text('address_line1'),
    line2: text('address_line2'),
    line3: text('address_line3'),
    postcode: text('postcode'),
  });

function setPending(position: Position | null, searched?: string) {
  // Called only for its effect: a search begun earlier is no longer the newest, so its late answer
  // cannot replace this place.
  startSearch();
  pending = position;
  foundFor = searched;
  byId('previewLat').textContent = String(position?.lat ?? '-');
  byId('previewLng').textContent = String(position?.lng ?? '-');
  if (position) page.map?.goTo(position, 15);
}

/** What was found for one address would put another one there. */
const forgetOutdatedPlace = () => void (foundFor !== undefined && foundFor !== address() && setPending(null));

function openCreateModal() {
  isSameForm = startForm();
  form().reset();
  // reset() fires no input event, so the place of the previous site has to be cleared here by
  // hand.
  setPending(null);
  miniPoint = null;
  miniMap?.removePin();
  byId<HTMLDialogElement>('createDialog').showModal();
}

const closeCreateModal = () => byId<HTMLDialogElement>('createDialog').close();

async function previewPin() {
  // Kept to compare with the fields after the wait, since they can be edited while the search
  // runs.
  const searched = address();
  if (!searched) return tell('Enter address line 1 + postcode first.');
  const isNewest = startSearch();
  try {
    const { found, lat, lng } = await geocode(searched);
    if (!isNewest() || searched !== address()) return undefined;
    // No match and coordinates that cannot be read end in the same message, and the place set
    // before stays.
    const position = found ? readPosition(lat, lng) : null;
    if (!position) return tell('No match found. Try the postcode or use mini-map pin.');
    // Handing over the address ties the place to it, so a later change of address clears it.
    setPending(position, searched);
  } catch (error) {
    return isNewest() ? tell(reasonOf(error)) : undefined;
  }
}

async function openMiniMap() {
  if (!page.map) return tell(reasonForNoMap(byId('map')));
  // The dialog is opened before the map is made, because a map in a hidden box would measure no
  // size.
  byId<HTMLDialogElement>('miniDialog').showModal();
  const kit = await import('./map.ts');
  miniMap ??= kit.openMiniMap(byId('miniMap'), page.map, (position) => (miniPoint = position));
  miniMap.show();
}

const closeMiniMap = () => byId<HTMLDialogElement>('miniDialog').close();

async function useMiniPin() {
  if (!miniPoint) return tell('Click the mini map to place a pin first.');
  // Without an address, so this pin survives later changes to the address fields.
  setPending(miniPoint);
  closeMiniMap();
}

/**
 * Gives the first problem in the order of these checks, or an empty string when the form can be
 * sent.
 */
function whatIsMissing() {
  if (!text('site_name')) return 'Site name required.';
  if (!text('address_line1')) return 'Address line 1 is required.';
  if (!text('postcode')) return 'Postcode is required.';
  if (!pending) return 'Pin the address first (Preview pin or Set on map).';
  const isOrphan = field('is_mobile').checked && !text('parent_contract_no');
  return isOrphan ? 'Mobile site mode needs a Parent contract number.' : '';
}

async function createSite(onCreated: (site?: SiteRecord) => Promise<void>) {
  const missing = whatIsMissing();
  if (missing) return tell(missing);
  const isMobile = field('is_mobile').checked;
  const entered = {
    company_id: page.companyId || undefined,
    site_name: text('site_name'),
    status: text('status'),
    contract_no: text('contract_no'),
    postcode: text('postcode'),
    address: address(),
    address_line1: text('address_line1'),
    address_line2: text('address_line2'),
    address_line3: text('address_line3'),
    address_postcode: text('postcode'),
    ...pending,
    geofence_enabled: field('geofence_enabled').checked,
    geofence_radius_m: readRadius(text('geofence_radius_m')),
    is_mobile: isMobile,
    parent_contract_no: isMobile ? text('parent_contract_no') : null,
  };
  // Takes this form's own check along. isSameForm is replaced when the dialog is opened again, and
  // would then speak for the new form.
  const isStillOpen = isSameForm;
  let site: SiteRecord | undefined;
  try {
    site = await createSiteOnce(entered, page.sites);
  } catch (error) {
    // Someone who declined to send again needs no message. After either outcome the dialog stays
    // open with its entries.
    return error instanceof NotRepeated ? undefined : tell(reasonOf(error) || 'Create failed');
  }
  // The first of the three that is filled in names the site for its folders; without one, no
  // folders are asked for.
  const siteId = site?.site_id || site?.job_no || site?.job_number;
  const siteName = site?.site_name || entered.site_name;
  if (siteId && siteName) {
    // The site stands without its folders; the drive can add them later.
    await createSiteFolders({ company_id: page.companyId, site_id: siteId, site_name: siteName }).catch(() => {});
  }
  // A dialog opened for another site during the wait is left alone, but onCreated() still hears of
  // the new site.
  if (isStillOpen()) closeCreateModal();
  return onCreated(site);
}

// Attached once as the module loads, so the form must be in the page by then.
form().addEventListener('input', forgetOutdatedPlace);
keepEntriesOf(byId('createDialog'), () => isFilledIn(form()));

export const createActions = (onCreated: (site?: SiteRecord) => Promise<void>): Record<string, Action> => ({
  openCreateModal: { run: openCreateModal },
  closeCreateModal: { run: closeCreateModal },
  previewPin: { run: previewPin, busy: 'Searching…' },
  openMiniMap: { run: openMiniMap },
  closeMiniMap: { run: closeMiniMap },
  useMiniPin: { run: useMiniPin },
  createSite: { run: () => createSite(onCreated), busy: 'Creating…' },
});
