/*
 * Loads the company's sites into `hub.sites`, filters them into `matching`, and draws that one
 * array twice, as table rows and as map pins. Filter changes and reloads both run through
 * `renderSitesFromCache`, so the two views stay in step. Selecting, deselecting and retrying are
 * left to callbacks that `wireList` must set before a row or pin can be pressed. Failures and
 * opened mobile boxes are kept in module state and appear at the next `drawRows`, so a change to
 * either needs a redraw.
 */
import { html, nothing, render, type TemplateResult } from 'lit-html';
import { newestWins, reasonOf } from '../../runtime/request.ts';
import { badge } from '../../ui/badge.ts';
import { byId, input } from '../../ui/by-id.ts';
import { askYesNo, tell } from '../../ui/dialogs.ts';
import { emptyList, failedLoad, loadingList } from '../../ui/list-card.ts';
import { recordActions } from '../../ui/menu.ts';
import { type Column, recordTable } from '../../ui/table.ts';
import { driveLink } from '../drive-link.ts';
import {
  isMobileSite,
  jobNumberOf,
  positionOf,
  type SiteRecord,
  siteReferenceOf,
  siteStatus,
  statusTones,
} from '../records.ts';
import { archiveSite, listMobileSites, listSites } from '../requests.ts';
import { withUnsavedEdits } from '../site-edits.ts';
import { hub, isSelected } from './state.ts';

/** The list of sites and their pins, both always as the two filters say. */

let matching: SiteRecord[] = [];
/**
 * Text of the last failed load, empty when there is none. It does not empty the list: rows that
 * were loaded earlier stay below the message.
 */
let failure = '';
/**
 * Turns true at the first successful load and stays so, which tells "nothing loaded yet" from
 * "loaded, but nothing matches".
 */
let isLoaded = false;
/**
 * Opened boxes by site id. A string is a message to show as it stands, an array is the answer, and
 * a missing key means the box is closed.
 */
const mobileBoxes = new Map<SiteRecord['id'], string | SiteRecord[]>();

let onSelect: (site: SiteRecord, from: 'list' | 'map') => void;
let onDeselect: () => void;
let refresh: () => unknown;

const startLoading = newestWins();
/** Stands first, so that whoever has just created it finds it among thousands. */
let newSiteId: SiteRecord['id'] | undefined;

/** Asks the backend for the sites. What is on the screen stays until the answer is there, `inPlace` also the map's view. */
export async function loadSites({ orThrow = false, inPlace = false } = {}) {
  if (!hub.companyId) return;
  const isNewest = startLoading();
  byId('sites').setAttribute('aria-busy', 'true');
  try {
    const sites = await listSites(hub.companyId);
    // The `finally` below still runs on this return, but leaves `aria-busy` alone, because the
    // newer load is still under way and will remove it.
    if (!isNewest()) return;
    hub.sites = withUnsavedEdits(sites);
    failure = '';
    isLoaded = true;
  } catch (error) {
    // With `orThrow` the caller gets the error and `failure` stays as it was, so nothing is
    // redrawn here.
    if (orThrow) throw error;
    if (!isNewest()) return;
    failure = reasonOf(error);
  } finally {
    if (isNewest()) byId('sites').removeAttribute('aria-busy');
  }
  // Reached after a failed load too: the open boxes close, and a mobile list still on its way
  // finds its key gone and is dropped.
  mobileBoxes.clear();
  renderSitesFromCache(inPlace);
  if (!failure) offerParents();
}

const isNarrowed = () => input('filter_status').value !== 'all' || input('filter_type').value !== 'all';

/**
 * Both filters must agree. For the type, `mobile` asks for mobile sites, and a value other than
 * `all` or `mobile` asks for the sites that are not mobile.
 */
function matchesSiteFilters(site: SiteRecord) {
  const status = input('filter_status').value;
  const type = input('filter_type').value;
  return (
    (status === 'all' || siteStatus(site) === status) && (type === 'all' || isMobileSite(site) === (type === 'mobile'))
  );
}

export function renderSitesFromCache(inPlace = false) {
  const isNew = ({ id }: SiteRecord) => Number(id === newSiteId);
  // `filter` makes a new array, so sorting leaves the order of `hub.sites` alone. If `one` is the
  // new site, the result is 0 - 1 = -1 and it moves to the front; two others give 0 and keep their
  // order, as the sort is stable.
  matching = hub.sites.filter(matchesSiteFilters).sort((one, other) => isNew(other) - isNew(one));
  byId('siteFilters').classList.toggle('narrowed', isNarrowed());
  drawRows();
  drawPins();
  // Fitting the view to all pins would pull the map away from a selected site, or from where the
  // user was during an `inPlace` reload.
  if (!hub.selectedSiteId && !inPlace) showAllPins();
}

export const showAllPins = () => hub.map?.showAllPins(matching);

/** While a site is edited, the pin to drag stands in its place. */
export function drawPins() {
  // Outside edit mode every matching site gets its pin, the selected one included.
  const pinned = matching.filter((site) => !hub.isEditing || !isSelected(site));
  hub.map?.showSites(pinned, (site) => onSelect(site, 'map'));
}

function applySiteFilters() {
  byId('sites').scrollTop = 0;
  renderSitesFromCache();
}

export function clearSiteFilters() {
  input('filter_status').value = 'all';
  input('filter_type').value = 'all';
  applySiteFilters();
}

/**
 * `newSiteId` is set before the filters are cleared, because clearing them sorts and draws the
 * list. Centring comes after that, since the redraw may fit the map to all pins and would undo it.
 */
export function showSite(site: SiteRecord) {
  newSiteId = site.id;
  onSelect(site, 'map');
  clearSiteFilters();
  const position = positionOf(site);
  if (position) hub.map?.centreOn(position);
  byId('sites').querySelector('a')?.focus();
}

export function drawRows() {
  const all = hub.sites.length;
  // With 12 of 40 sites matching this reads "12 of 40", and with all of them just "40".
  const count = matching.length === all ? `${all}` : `${matching.length} of ${all}`;
  byId('siteCount').textContent = isLoaded ? count : '';
  render(rows(), byId('sites'));
}

function rows() {
  // An empty `failure` makes `message` an empty string, which falls through each `||` below to the
  // loading text, the empty text or nothing.
  const message = failure && failedLoad(failure, refresh);
  if (!isLoaded) return message || loadingList('Loading...');
  if (matching.length === 0) return message || emptyList('No sites match your filter.');
  return html`${message || nothing}
  ${recordTable({
    label: 'Sites',
    columns,
    rows: matching,
    key: ({ id }) => id,
    rowClass: (site) => (isSelected(site) ? 'selected' : ''),
  })}`;
}

const nameOf = (site: SiteRecord) => site.site_name || 'Unnamed site';

const columns: Column<SiteRecord>[] = [
  {
    heading: 'Site',
    // The box for mobile sites is in every row and merely hidden, so that `toggleMobile` finds it
    // by its id and screen readers know the status region before its text changes.
    cell: (site) =>
      html`<a href=${profileAddress(site)} aria-current=${isSelected(site) ? 'true' : nothing}>${nameOf(site)}</a>
        <p class="bv-meta"><b>${jobNumberOf(site) || '-'}</b> · Contract: ${site.contract_no || '-'}</p>
        <p class="bv-meta">${site.address}</p>
        <div id="mobile_${site.id}" class="mobileSites" role="status" ?hidden=${!mobileBoxes.has(site.id)}>
          ${mobileSitesView(mobileBoxes.get(site.id))}
        </div>`,
  },
  {
    heading: 'Status',
    is: 'status',
    cell: (site) =>
      html`<span class="bv-badge ${statusTones[siteStatus(site)]}">${siteStatus(site).toUpperCase()}</span>
        ${isMobileSite(site) ? badge('MOBILE', 'blue') : nothing}`,
  },
  {
    heading: 'Actions',
    is: 'actions',
    cell: (site) =>
      recordActions(nameOf(site), [
        { label: 'Select', run: () => onSelect(site, 'list') },
        { label: 'Site Profile', href: profileAddress(site) },
        { label: 'Kestrelbox', run: () => openKestrelbox(site) },
        { label: 'Mobile', run: () => toggleMobile(site) },
        { label: 'Archive', isDestructive: true, run: (button) => archive(site, button) },
      ]),
  },
];

/**
 * The default stands in for a site without a box, whose element is hidden anyway. Strings are the
 * loading text or the reason of a failure.
 */
function mobileSitesView(sites: string | SiteRecord[] = 'Loading mobile sites...'): string | TemplateResult[] {
  if (typeof sites === 'string') return sites;
  if (sites.length === 0) return 'No mobile sites.';
  return sites.map(({ job_no, site_name }) => html`<p>${job_no || '-'} — ${site_name}</p>`);
}

const profileAddress = ({ id }: SiteRecord) => `/subcontractor/site-profile?site_pk=${encodeURIComponent(id)}`;

function openKestrelbox(site: SiteRecord) {
  const address = driveLink(hub.companyId, siteReferenceOf(site), site.site_name ?? '');
  window.open(address, '_blank', 'noopener');
}

async function toggleMobile(site: SiteRecord) {
  const show = (content: string | SiteRecord[]) => {
    mobileBoxes.set(site.id, content);
    drawRows();
  };
  // `delete` returns true only if the box was there, so one call both closes it and tells that
  // this press was for closing.
  if (mobileBoxes.delete(site.id)) return drawRows();
  show('Loading...');
  // A failure becomes its reason, a string, and is shown in the box like any other message.
  const content = await listMobileSites(site.id).catch(reasonOf);
  // The box may have been closed, or cleared by a reload, while the answer was on its way; showing
  // it now would open it again.
  if (!mobileBoxes.has(site.id)) return;
  show(content);
  // Under the last row of the list it would open out of sight.
  document.getElementById(`mobile_${site.id}`)?.scrollIntoView({ block: 'nearest' });
}

/**
 * The button is disabled only after the question is answered with yes, and enabled again whatever
 * happens. A reload that fails does not land in the `catch`: `loadSites` shows it in the list, so
 * "Archive failed" is not said of a site that was archived.
 */
async function archive(site: SiteRecord, button: HTMLButtonElement) {
  const confirmation = { about: nameOf(site), verb: 'Archive site', isDestructive: true };
  if (!(await askYesNo('Archive this site? (Soft delete)', confirmation))) return;
  button.disabled = true;
  try {
    await archiveSite(site.id);
    // Deselecting goes before the reload, so that the list is not drawn with an archived site as
    // the selected one.
    if (isSelected(site)) onDeselect();
    await loadSites();
  } catch (error) {
    await tell(`Archive failed: ${reasonOf(error)}`);
  } finally {
    button.disabled = false;
  }
}

/** Only main sites can have mobile works filed under them. */
function offerParents() {
  const picker = byId<HTMLSelectElement>('parent_id');
  const chosen = picker.value;
  const parents = hub.sites.filter((site) => !isMobileSite(site));
  picker.replaceChildren(
    new Option('(None) Main site', ''),
    ...parents.map((site) => new Option(`${jobNumberOf(site)} - ${site.site_name ?? ''}`, String(site.id))),
  );
  // Replacing the options loses the choice, so it is put back. If that site is no longer among the
  // parents, the picker has no selection (`selectedIndex` is -1) and falls back to the main site
  // option.
  picker.value = chosen;
  if (picker.selectedIndex < 0) picker.value = '';
}

/** Says in the list's place why there is none. */
export function showNoSites(reason: string) {
  // `isLoaded` is not touched: before the first load the reason stands alone, later it stands
  // above the matching rows.
  failure = reason;
  drawRows();
}

interface Wiring {
  select: typeof onSelect;
  deselect: typeof onDeselect;
  tryAgain: typeof refresh;
}

/**
 * The callbacks are stored before the first drawing, which shows the loading text as long as no
 * sites are there.
 */
export function wireList({ select, deselect, tryAgain }: Wiring) {
  onSelect = select;
  onDeselect = deselect;
  refresh = tryAgain;
  drawRows();
  for (const id of ['filter_status', 'filter_type']) input(id).addEventListener('change', applySiteFilters);
  byId('clearSiteFilters').addEventListener('click', clearSiteFilters);
}
