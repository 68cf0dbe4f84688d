import { newestWins, reasonOf } from '../../runtime/request.ts';
import { whileBusy } from '../../ui/busy.ts';
import { byId, input, typed } from '../../ui/by-id.ts';
import { askYesNo, tell } from '../../ui/dialogs.ts';
import { clearInvalid, markInvalid } from '../../ui/field-error.ts';
import type { DraggablePin, Ring } from '../../ui/map/map.ts';
import { _linkRadiusNumberAndRange } from '../../ui/map/radius.ts';
import { reasonForNoMap } from '../../ui/map/unavailable.ts';
import { NotRepeated } from '../../ui/sending.ts';
import { addressForm } from '../address-form.ts';
import { createSiteOnce, placeOf } from '../new-site.ts';
import { jobNumberOf, type Position, readRadius, siteReferenceOf, type SiteRecord } from '../records.ts';
import { createSiteFolders, listCompanyUsers, mirrorSiteFolders } from '../requests.ts';
import { loadSites, showSite } from './list.ts';
import { toggleSelectedEditMode } from './selected.ts';
import { hub } from './state.ts';

/** The form that creates a site, and the new site's pin and ring on the map. */

const form = addressForm({ onLocated: ensureCreateDraftOverlays });

let draftPin: DraggablePin | undefined;
let draftRing: Ring | undefined;
/** Where the last site was created. It has a pin of its own now, and dragging this one would seem to move it. */
let taken: Position | undefined;
const isTaken = ({ lat, lng }: Position) => lat === taken?.lat && lng === taken.lng;

/** The next press on the map places the new site. */
let isArmed = false;
export const isNewSiteAwaited = () => isArmed;
const startPick = newestWins();

export function ensureCreateDraftOverlays() {
  if (!hub.map) return;
  draftPin ??= hub.map.pin({
    title: 'New site pin',
    hint: 'Drag to move, then Create',
    opacity: 0.9,
    onDrop(position) {
      form.writePosition(position);
      ensureCreateDraftOverlays();
    },
  });
  draftRing ??= hub.map.ring();
  const position = form.position();
  if (position) clearInvalid(input('lat'));
  const isFree = position && !isTaken(position);
  if (isFree) draftPin.moveTo(position);
  else draftPin.remove();
  if (isFree && typed('geofence_enabled') !== '0') draftRing.draw(position, readRadius(typed('geofence_radius_m')));
  else draftRing.remove();
}

async function startBigMapPick() {
  if (!hub.map) return tell(reasonForNoMap(byId('mapBig')));
  // The next press is for the new site; in edit mode it would move the selected one.
  if (hub.isEditing) await toggleSelectedEditMode();
  isArmed = true;
  byId('mapBig').scrollIntoView({ behavior: 'smooth', block: 'nearest' });
  await tell('Click the map to drop a pin.');
  byId('mapBig').focus({ preventScroll: true });
}

export async function pressForNewSite(position: Position) {
  if (!isArmed) return;
  const isNewest = startPick();
  form.writePosition(position);
  ensureCreateDraftOverlays();
  await form.describe(position);
  // The finger may have slipped: until the address is there, another press corrects the first.
  if (isNewest()) isArmed = false;
}

/** A zero is what an empty field of another system looks like, and no site lies there. */
function pinnedPosition() {
  const position = form.position();
  return position && position.lat !== 0 && position.lng !== 0 ? position : null;
}

/** Where one address was found, a site of another one must not be put. */
async function locateAnew() {
  await form.locate({ quiet: true });
  if (form.isOutdated()) form.clearPosition();
  ensureCreateDraftOverlays();
}

/** The form keeps its entries, and a second press would make the same site again. */
let lastCreated = '';

async function createSite() {
  if (!hub.companyId) return tell('Not logged in');
  if (!typed('address_line1')) return markInvalid(input('address_line1'), 'Address line 1 is required.');
  if (!typed('address_postcode')) return markInvalid(input('address_postcode'), 'Postcode is required.');
  if (form.isOutdated()) await locateAnew();
  const position = pinnedPosition();
  if (!position) {
    return markInvalid(
      input('lat'),
      'Please drop a pin (Set on Map or Auto Pin From Address) before creating the site.',
    );
  }
  const entered = enteredSite(position);
  if (lastCreated === placeOf(entered) && !(await wantsAnother(entered))) return;
  let site: SiteRecord | undefined;
  try {
    site = await createSiteOnce(entered, hub.sites);
  } catch (error) {
    return error instanceof NotRepeated ? undefined : tell(`Create failed: ${reasonOf(error)}`);
  }
  lastCreated = placeOf(entered);
  form.isUsedUp(entered);
  taken = position;
  ensureCreateDraftOverlays();
  await showCreated(site, entered);
}

const enteredSite = (position: Position) => ({
  company_id: hub.companyId,
  status: typed('status'),
  parent_id: typed('parent_id') ? Number(typed('parent_id')) : null,
  site_name: typed('site_name'),
  contract_no: typed('contract_no'),
  address: form.address(),
  postcode: typed('address_postcode'),
  ...position,
  geofence_radius_m: readRadius(typed('geofence_radius_m')),
  geofence_enabled: typed('geofence_enabled') !== '0',
  assigned: {
    contract_manager_uid: typed('contract_mgr') || null,
    site_manager_uid: typed('site_mgr') || null,
  },
  sync_to_gcs: typed('sync_to_gcs') === '1',
});
type EnteredSite = ReturnType<typeof enteredSite>;

const wantsAnother = ({ site_name, address }: EnteredSite) =>
  askYesNo('This site has just been created. Create a second one like it?', {
    about: site_name || address,
    verb: 'Create again',
    isDestructive: true,
  });

async function showCreated(site: SiteRecord | undefined, { site_name, sync_to_gcs }: EnteredSite) {
  const name = site?.site_name || site_name;
  if (site) await createFolders(siteReferenceOf(site), name, sync_to_gcs);
  const loading = loadSites();
  await tell(`Created: ${site ? jobNumberOf(site) : ''} (${name})`);
  await loading;
  if (site) showSite(site);
}

/** The site stands without its folders; the drive can add them later. */
async function createFolders(siteId: string, siteName: string, isMirrored: boolean) {
  if (!siteId || !siteName) return;
  const pack = { company_id: hub.companyId, site_id: siteId, site_name: siteName };
  try {
    await createSiteFolders(pack);
    if (isMirrored) await mirrorSiteFolders(pack);
  } catch {
    // Nothing to tell: what was asked for, the site, has been created.
  }
}

export async function loadUsersForCompany() {
  const users = await listCompanyUsers(hub.companyId).catch(() => []);
  const options = users
    .filter(({ uid }) => uid)
    .map(({ uid, display_name, email, role }) => ({
      uid,
      name: String(display_name || email || uid),
      label: `${display_name || email || uid} (${role || 'user'})`,
    }))
    .sort((one, other) => one.name.localeCompare(other.name));
  for (const id of ['contract_mgr', 'site_mgr']) {
    byId(id).replaceChildren(new Option('(None)', ''), ...options.map(({ uid, label }) => new Option(label, uid)));
  }
}

export function wireCreate() {
  form.locateByPostcode();
  _linkRadiusNumberAndRange('geofence_radius_m', 'geofence_radius_m_range', ensureCreateDraftOverlays);
  for (const id of ['lat', 'lng', 'geofence_enabled']) input(id).addEventListener('input', ensureCreateDraftOverlays);

  byId('startBigMapPick').addEventListener('click', startBigMapPick);
  const autoPin = byId<HTMLButtonElement>('autoPin');
  autoPin.addEventListener('click', () => whileBusy(autoPin, 'Searching…', () => form.locate()));
  // Pressed on purpose only: Enter in one of the fields must not create a site that is half filled in.
  const create = byId<HTMLButtonElement>('createSite');
  create.addEventListener('click', () => whileBusy(create, 'Creating…', createSite));
}
