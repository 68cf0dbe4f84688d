import { html, nothing, render, type TemplateResult } from 'lit-html';
import { newestWins, reasonOf } from '../../runtime/request.ts';
import { byId, input } from '../../ui/by-id.ts';
import { askYesNo, tell } from '../../ui/dialogs.ts';
import { growingList } from '../../ui/growing-list.ts';
import { driveLink } from '../drive-link.ts';
import { isMobileSite, jobNumberOf, type SiteRecord, siteReferenceOf, siteStatus, statusTones } from '../records.ts';
import { archiveSite, listMobileSites, listSites } from '../requests.ts';
import { withUnsavedEdits } from '../site-edits.ts';
import { hub, isSelected } from './state.ts';

/** The list of sites and their pins, both always as the two filters say. */

let matching: SiteRecord[] = [];
let failure = '';
let isLoaded = false;
const mobileBoxes = new Map<SiteRecord['id'], string | SiteRecord[]>();

let onSelect: (site: SiteRecord, from: 'list' | 'map') => void;
let onDeselect: () => void;

const startLoading = newestWins();
const list = growingList(byId('sites'), drawRows);

/** Asks the backend for the sites. What is on the screen stays until the answer is there. */
export async function loadSites({ orThrow = false } = {}) {
  if (!hub.companyId) return;
  const isNewest = startLoading();
  byId('sites').setAttribute('aria-busy', 'true');
  try {
    const sites = await listSites(hub.companyId);
    if (!isNewest()) return;
    hub.sites = withUnsavedEdits(sites);
    failure = '';
    isLoaded = true;
  } catch (error) {
    if (orThrow) throw error;
    if (!isNewest()) return;
    failure = reasonOf(error);
  } finally {
    if (isNewest()) byId('sites').removeAttribute('aria-busy');
  }
  mobileBoxes.clear();
  renderSitesFromCache();
  if (!failure) offerParents();
}

const isNarrowed = () => input('filter_status').value !== 'all' || input('filter_type').value !== 'all';

function matchesSiteFilters(site: SiteRecord) {
  const status = input('filter_status').value;
  const type = input('filter_type').value;
  return (
    (status === 'all' || siteStatus(site) === status) && (type === 'all' || isMobileSite(site) === (type === 'mobile'))
  );
}

export function renderSitesFromCache() {
  matching = hub.sites.filter(matchesSiteFilters);
  byId('siteFilters').classList.toggle('narrowed', isNarrowed());
  drawRows();
  drawPins();
  if (!hub.selectedSiteId) showAllPins();
}

export const showAllPins = () => hub.map?.showAllPins(matching);

/** While a site is edited, the pin to drag stands in its place. */
export function drawPins() {
  const pinned = matching.filter((site) => !hub.isEditing || !isSelected(site));
  hub.map?.showSites(pinned, (site) => onSelect(site, 'map'));
}

export function applySiteFilters() {
  list.startAgain();
  renderSitesFromCache();
}

export function clearSiteFilters() {
  input('filter_status').value = 'all';
  input('filter_type').value = 'all';
  applySiteFilters();
}

export function drawRows() {
  const all = hub.sites.length;
  const count = matching.length === all ? `${all}` : `${matching.length} of ${all}`;
  byId('siteCount').textContent = isLoaded ? count : '';
  render(rows(), byId('sites'));
}

function rows() {
  const message = failure && html`<p class="message bv-error" role="alert">${failure}</p>`;
  if (!isLoaded) return message || loading;
  if (matching.length === 0) return message || html`<p class="message">No sites match your filter.</p>`;
  return html`${message || nothing} ${list.begun(matching).map(row)}`;
}

const loading = html`<p class="message">Loading...</p>
  ${[1, 2, 3].map(() => html`<article aria-hidden="true"><span class="bv-skeleton row"></span></article>`)}`;

function row(site: SiteRecord) {
  const status = siteStatus(site);
  const mobileSites = mobileBoxes.get(site.id);
  const open = () => openSiteProfile(site);
  return html`<article class=${isSelected(site) ? 'selected' : ''} aria-current=${isSelected(site) ? 'true' : nothing}>
    <div class="bv-row">
      <h3><a href=${profileAddress(site)}>${site.site_name || 'Unnamed site'}</a></h3>
      <span class="bv-badge ${statusTones[status]}">${status.toUpperCase()}</span>
      ${isMobileSite(site) ? html`<span class="bv-badge blue">MOBILE</span>` : nothing}
    </div>
    <p class="bv-meta"><b>${jobNumberOf(site) || '-'}</b> · Contract: ${site.contract_no || '-'}</p>
    <p>${site.address}</p>
    <div class="actions">
      <button class="bv-btn small ghost" @click=${() => onSelect(site, 'list')}>Select</button>
      <button class="bv-btn small ghost" @click=${open}>Site Profile</button>
      <button class="bv-btn small ghost" @click=${() => openKestrelbox(site)}>Kestrelbox</button>
      <button
        class="bv-btn small ghost"
        aria-expanded=${mobileSites ? 'true' : 'false'}
        aria-controls="mobile_${site.id}"
        @click=${() => toggleMobile(site)}
      >
        Mobile
      </button>
      <button class="bv-btn small ghost" @click=${(event: Event) => archive(site, event.currentTarget)}>Archive</button>
    </div>
    <div id="mobile_${site.id}" class="mobileSites" ?hidden=${!mobileSites}>${mobileSitesView(mobileSites)}</div>
  </article>`;
}

function mobileSitesView(sites: string | SiteRecord[] = 'Loading mobile sites...'): string | TemplateResult[] {
  if (typeof sites === 'string') return sites;
  if (sites.length === 0) return 'No mobile sites.';
  return sites.map(({ job_no, site_name }) => html`<p>${job_no || '-'} — ${site_name}</p>`);
}

const profileAddress = ({ id }: SiteRecord) => `/subcontractor/site-profile?site_pk=${encodeURIComponent(id)}`;
const openSiteProfile = (site: SiteRecord) => location.assign(profileAddress(site));

export function openKestrelbox(site: SiteRecord) {
  const address = driveLink(hub.companyId, siteReferenceOf(site), site.site_name ?? '');
  window.open(address, '_blank', 'noopener');
}

async function toggleMobile(site: SiteRecord) {
  const show = (content: string | SiteRecord[]) => {
    mobileBoxes.set(site.id, content);
    drawRows();
  };
  if (mobileBoxes.delete(site.id)) return drawRows();
  show('Loading...');
  const content = await listMobileSites(site.id).catch(reasonOf);
  if (!mobileBoxes.has(site.id)) return;
  show(content);
  // Under the last row of the list it would open out of sight.
  document.getElementById(`mobile_${site.id}`)?.scrollIntoView({ block: 'nearest' });
}

async function archive(site: SiteRecord, pressed: EventTarget | null) {
  if (!(await askYesNo('Archive this site? (Soft delete)'))) return;
  const button = pressed as HTMLButtonElement;
  button.disabled = true;
  try {
    await archiveSite(site.id);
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
  picker.value = chosen;
  if (picker.selectedIndex < 0) picker.value = '';
}

/** Says in the list's place why there is none. */
export function showNoSites(reason: string) {
  failure = reason;
  drawRows();
}

export function wireList(select: typeof onSelect, deselect: typeof onDeselect) {
  onSelect = select;
  onDeselect = deselect;
  drawRows();
  for (const id of ['filter_status', 'filter_type']) input(id).addEventListener('change', applySiteFilters);
  byId('clearSiteFilters').addEventListener('click', clearSiteFilters);
}
