/*
 * Runs the page that shows the library as cards, marked allowed or blocked for the current role.
 * `render` reads the filters, the role and the role table afresh each time and redraws everything,
 * so whoever changes one of them only has to call it. Role, role table and sites live in browser
 * storage. Where `window.BVAuth` exists, its permission replaces the role table.
 */
import { html, nothing, render as draw } from 'lit-html';
import { getLastMe, loadMe } from '../../../runtime/me.ts';
import { sessionKeys } from '../../../runtime/session.ts';
import { changeStoredList, readStored, readStoredRecord, removeStored, writeStored } from '../../../runtime/stored.ts';
import { badge } from '../../../ui/badge.ts';
import { byId, input, write } from '../../../ui/by-id.ts';
import { storedSiteNames } from '../../../ui/device-sites.ts';
import { tell } from '../../../ui/dialogs.ts';
import { offerSites } from '../../../ui/site-chooser.ts';
import { demoSites } from '../demo-sites.ts';
import { noPageYet, tellNoPage } from '../opening.ts';
import { formAddress } from '../records.ts';
import { allowedByTable, DEFAULT_RBAC, formsMatching, type LibraryForm, type RoleTable } from './records.ts';

const siteFilter = byId<HTMLSelectElement>('siteFilter');

/**
 * `||` also passes over an empty stored role. The signed-in role comes before the demo role.
 */
const getRole = () => readStored(sessionKeys.role) || readStored('bv_demo_role') || 'Admin';

function getRBAC(): RoleTable {
  const stored = readStoredRecord<RoleTable>('bv_rbac');
  // A saved table is used whole and not merged with the defaults; only an empty or absent one is
  // replaced.
  if (Object.keys(stored).length > 0) return stored;
  writeStored('bv_rbac', JSON.stringify(DEFAULT_RBAC));
  return DEFAULT_RBAC;
}

/**
 * `??` keeps a refusal: false from the guard stays false, and the table is asked only when there
 * is no guard. The guard is not told which form is meant, so with it all cards get the same
 * answer.
 */
const allowedForRole = (form: LibraryForm) =>
  window.BVAuth?.hasPermission('forms.view') ?? allowedByTable(form, getRole(), getRBAC());

function fillSiteFilter() {
  const names = storedSiteNames();
  // The choice is read before the options are rebuilt, and dropped if its site is gone.
  const chosen = names.includes(siteFilter.value) ? siteFilter.value : '';
  offerSites(
    siteFilter,
    names.map((name) => ({ id: name, name })),
    { none: 'All sites', chosen },
  );
  write('sitesCount', names.length);
}

function render() {
  write('rolePill', `Role: ${getRole()}`);
  fillSiteFilter();
  const access = input('accessFilter').value;
  // An empty access filter keeps all cards, "allowed" keeps the allowed ones, and any other value
  // the blocked ones. The three totals count what is left after this.
  const shown = formsMatching(input('q').value, input('typeFilter').value).filter(
    (form) => !access || allowedForRole(form) === (access === 'allowed'),
  );
  const allowed = shown.filter(allowedForRole).length;
  draw(
    shown.map((form) => card(form, siteFilter.value)),
    byId('grid'),
  );
  byId('grid').removeAttribute('aria-busy');
  write('totalCount', shown.length);
  write('allowedCount', allowed);
  write('blockedCount', shown.length - allowed);
}

function card(form: LibraryForm, site: string) {
  const isAllowed = allowedForRole(form);
  return html`<article class="bv-card formCard">
    <div class="bv-row">
      <span class="bv-meta">${form.id} | ${form.type}</span>
      <span class="end">${isAllowed ? badge('Allowed', 'good') : badge('Blocked', 'bad')}</span>
    </div>
    <h2>${form.name}</h2>
    <p>${form.desc}</p>
    <p class="bv-meta">
      ${site ? html`Default site: <b>${site}</b>` : 'Tip: pick a site to auto-fill the form header.'}
    </p>
    ${form.form ? nothing : html`<p>${badge(noPageYet)}</p>`}
    ${isAllowed ? nothing : html`<p class="bv-note bad">This role does not have access. Admin can enable this module in permissions.</p>`}
    <div class="bv-buttons">
      ${isAllowed ? html`<button class="bv-btn ${form.form ? 'primary' : ''}" @click=${() => openForm(form, site)}>Open Form</button>` : nothing}
      <button class="bv-btn" @click=${() => demoAI(form)}>AI Assist</button>
    </div>
  </article>`;
}

/** The launcher shows the site that the card named, and never one that was chosen on another day. */
function openForm({ id, name, form }: LibraryForm, site: string) {
  if (!form) return tellNoPage(name);
  if (site) writeStored('bv_last_site', site);
  else removeStored('bv_last_site');
  // The address is encoded a second time, so `%20` travels as `%2520` and the launcher, decoding
  // the parameter once, gets a working link back.
  location.assign(
    `/subcontractor/form-launcher?target=${encodeURIComponent(formAddress(form))}&form_id=${encodeURIComponent(id)}`,
  );
}

const demoAI = ({ name }: LibraryForm) =>
  tell(
    `AI Assist (demo):\n\n- Pre-fills controls based on ${name}\n- Suggests hazards + actions\n- Builds summary + close-out tasks\n\n(Backend AI hooks next.)`,
  );

/** The inspection forms keep the company's real sites in the same list: none of them may go. */
function seedDemo() {
  changeStoredList<{ name: string }>('sitesData', (sites) => [
    ...sites,
    ...demoSites.filter((demo) => !sites.some(({ name }) => name === demo.name)),
  ]);
  writeStored('bv_demo_role', 'Site Manager');
  // This overwrites any role table changed in this browser, whereas a signed-in role still wins
  // over the demo role.
  writeStored('bv_rbac', JSON.stringify(DEFAULT_RBAC));
  render();
}

byId('filters').addEventListener('submit', (event) => {
  event.preventDefault();
  render();
});
byId('seedDemo').addEventListener('click', seedDemo);
getRBAC();
// The cards may have to wait for the permissions; the site list does not.
fillSiteFilter();
// Until the permissions are there every card would read "Blocked".
if (getLastMe() || !window.BVAuth) render();
else void loadMe().then((me) => me && render());
addEventListener('online', () => void loadMe().then(render));
