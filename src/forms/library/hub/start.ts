import { html, nothing, render as draw } from 'lit-html';
import { badge, sampleMark } from '../../../ui/badge.ts';
import { byId, input, write } from '../../../ui/by-id.ts';
import { storedSiteNames } from '../../../ui/device-sites.ts';
import { tell } from '../../../ui/dialogs.ts';
import { menu } from '../../../ui/menu.ts';
import { offerSites } from '../../../ui/site-chooser.ts';
import { wireTabs } from '../../../ui/tabs.ts';
import { noPageYet, tellNoPage } from '../opening.ts';
import { formAddress, type FormKey, formPath } from '../records.ts';
import { loadDemoState, saveDemoState } from './demo-state.ts';
import { type HubItem, itemsOf, passes } from './records.ts';

const state = loadDemoState();
let tab = 'library';

function setTab(chosen: string) {
  tab = chosen;
  render();
}

function render() {
  const filter = {
    search: input('q').value,
    site: input('siteFilter').value,
    type: input('typeFilter').value,
    status: input('statusFilter').value,
  };
  const items = itemsOf(tab, state).filter((item) => passes(item, filter));
  const isFoundBelow = searchCertificates(filter.search) && tab === 'library';
  const none = isFoundBelow
    ? html`Found below, under <a href="#certificates">Quality records and certificates</a>.`
    : 'No items to show.';
  draw(items.length > 0 ? items.map(itemView) : html`<p class="bv-empty"><span>${none}</span></p>`, byId('list'));
  byId('list').classList.remove('tall');
  saveDemoState(state);
  updateStats();
  write('connText', navigator.onLine ? 'Online' : 'Offline (demo auto-save still works)');
  byId('connDot').className = `bv-badge ${navigator.onLine ? 'good' : 'bad'}`;
}

/** They stand in a list of their own, which the search narrows too. True when it has found some. */
function searchCertificates(search: string) {
  const sought = search.trim().toLowerCase();
  const links = [...byId('certificates').querySelectorAll('a')];
  for (const link of links) link.hidden = !link.textContent.toLowerCase().includes(sought);
  const hasAny = links.some(({ hidden }) => !hidden);
  byId('noCertificates').hidden = hasAny;
  return hasAny && sought !== '';
}

function updateStats() {
  const count = (records: { status: string }[], wanted: string, ...places: string[]) => {
    for (const id of places) write(id, records.filter(({ status }) => status === wanted).length);
  };
  count(state.myForms, 'draft', 'statDrafts', 'draftCount');
  count(state.myForms, 'pending', 'statPending', 'pendingCount');
  count(state.tasks, 'open', 'statTasks', 'taskCount');
  count(state.defects, 'open', 'statDefects', 'defectCount');
}

function itemView(item: HubItem) {
  const { title, site, type, extra, blank } = item;
  return html`<div role="group" aria-label=${title}>
    <div>
      <b role="heading" aria-level="2">${title}</b
      ><span class="bv-meta">Site: ${site || '-'}${extra ? ` | ${extra}` : ''}</span>
    </div>
    <span class="bv-row">${badge(...item.badge)} ${badge(type)} ${blank || type === 'OCR' ? nothing : sampleMark}</span>
    <span class="bv-buttons">${buttonsOf(item)}</span>
  </div>`;
}

function buttonsOf({ title, blank }: HubItem) {
  const form = blank?.form;
  if (form) {
    return html`<a class="bv-btn small primary" href=${formAddress(form)}>Open</a>
      <button class="bv-btn small" @click=${() => copyLink(form)}>Copy link</button>`;
  }
  const open = () => (blank ? tellNoPage(title) : tell('Demo: this opens the record + signature chasing view next.'));
  return html`${blank ? html`<span class="bv-meta">${noPageYet}</span>` : nothing}<button
      class="bv-btn small"
      @click=${open}
    >
      Open
    </button>`;
}

async function copyLink(form: FormKey) {
  try {
    await navigator.clipboard.writeText(location.origin + formAddress(form));
    void tell(`Copied: ${formPath(form)}`);
  } catch {
    void tell(`Copy failed. Link: ${formAddress(form)}`);
  }
}

const elsewhere = [
  {
    label: 'Create form',
    run: () => tell('Demo: Create Form wizard (coming next). For now open a form from the library and save as PDF.'),
  },
  { label: 'AI RAMS', href: '/subcontractor/ai-rams-demo' },
  { label: 'Toolbox talks', run: () => tell('AI Toolbox Talks page: next file we create (toolbox-talks).') },
  { label: 'Audits', href: '/subcontractor/safety-audits' },
  { label: 'Sites', href: '/subcontractor/sites-hub' },
  { label: 'Back to dashboard', href: '/subcontractor/subcontractor-dashboard' },
];

draw(menu('More', elsewhere, 'More'), byId('elsewhere'));
offerSites(
  byId('siteFilter'),
  storedSiteNames().map((name) => ({ id: name, name })),
  { none: 'All sites' },
);
wireTabs(byId('hubTabs'), setTab);
byId('filters').addEventListener('input', render);
for (const change of ['online', 'offline']) addEventListener(change, render);
render();
