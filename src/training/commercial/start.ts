import { html, nothing, render } from 'lit-html';
import { inAddress } from '../../runtime/page.ts';
import { withQuery } from '../../runtime/request.ts';
import { wireActions } from '../../ui/actions.ts';
import { badge } from '../../ui/badge.ts';
import { byId, input, typed, write } from '../../ui/by-id.ts';
import { type Choice, options } from '../../ui/choices.ts';
import { formatDay } from '../../ui/dates.ts';
import { initials } from '../../ui/formats.ts';
import { failedLoad, loadingList } from '../../ui/list-card.ts';
import { recordList } from '../../ui/record-list.ts';
import { type Column, headline, recordTable } from '../../ui/table.ts';
import { whenDayChanges } from '../../ui/today.ts';
import type { TrainingRecord } from '../records.ts';
import { listRecords } from '../requests.ts';
import { cellOf, CERTS, companiesIn, compute, type Filters, matching, type Operative, sitesIn } from './compliance.ts';

const asked = (name: string) => inAddress(name) || undefined;
const CONTEXT = {
  portal: asked('portal')?.toLowerCase() ?? 'subcontractor',
  company_id: asked('company_id'),
  site_id: asked('site_id'),
  site_name: asked('site_name'),
};

const pills = { good: badge('OK', 'good'), warn: badge('Soon', 'warn'), bad: badge('X', 'bad'), na: badge('--') };
const overallWords = { good: 'Fully compliant', warn: 'Expiring soon', bad: 'Expired / missing' };

const pageOf = ({ name, site_id, site_name }: Operative) =>
  withQuery('/subcontractor/subcontractor-training', {
    ...CONTEXT,
    site_id: site_id || undefined,
    site_name: site_name || undefined,
    q: name,
  });

let sites: Choice[] = [];
const siteOf = ({ site_id, site_name }: Operative) =>
  sites.find(({ value }) => value === (site_id || site_name))?.label;

const person = (operative: Operative) =>
  html`<div class="person">
    <span class="initials ${operative.overall}" aria-hidden="true">${initials(operative.name) || 'U'}</span>
    <div>
      ${headline(operative.name, siteOf(operative))}
      <div class="overall ${operative.overall}">${overallWords[operative.overall]}</div>
    </div>
  </div>`;

const columns: Column<Operative>[] = [
  { heading: 'Operative', cell: person },
  { heading: 'Company', cell: ({ company }) => company },
  ...CERTS.map(({ key, heading }) => ({ heading, cell: (operative: Operative) => pills[cellOf(operative, key)] })),
  {
    heading: 'Actions',
    is: 'actions',
    cell: (operative) =>
      html`<a
        class="bv-btn small"
        href=${pageOf(operative)}
        target="_blank"
        rel="noopener"
        aria-label="Open ${operative.name}"
        >Open</a
      >`,
  },
];

const filterNames = ['search', 'company', 'status', 'site', 'certificate'] as const;
/** Undefined while the records are not known: a zero would say that nobody's card has run out. */
let operatives: Operative[] | undefined;

/** Paper has no lists to show what was left out. */
function narrowedTo() {
  const lists = [...byId('filters').querySelectorAll('select')].filter(({ value }) => value);
  return [typed('search'), ...lists.map((list) => list.selectedOptions[0]?.text)].filter(Boolean).join(', ');
}

function draw() {
  const filters = Object.fromEntries(filterNames.map((name) => [name, input(name).value])) as Filters;
  const rows = matching(operatives ?? [], filters);
  for (const status of ['good', 'warn', 'bad'])
    write(`count-${status}`, operatives ? rows.filter(({ overall }) => overall === status).length : '—');
  write('count-all', operatives ? rows.length : '—');
  const found = rows.length > 0 ? `Showing ${rows.length} operative(s).` : 'No matching operatives.';
  write('note', operatives ? found : '');
  write('printedFor', `As of ${formatDay(new Date())}. ${narrowedTo() && `Only: ${narrowedTo()}.`}`);
  const table = recordTable({ label: 'Training Matrix', columns, rows, isWide: true });
  render(operatives ? table : nothing, byId('matrix'));
}

function offer(id: string, choices: Choice[], wanted?: string) {
  render(options(choices), byId(id));
  input(id).value = choices.find(({ value }) => value === wanted)?.value ?? '';
}

/** "Refresh" offers everybody again. A new day does not, or the next pack would show one client another's people. */
let isAnew = true;

function show(records: TrainingRecord[]) {
  operatives = compute(records);
  sites = sitesIn(records);
  offer('site', sites, isAnew ? (CONTEXT.site_id ?? CONTEXT.site_name) : typed('site'));
  offer('company', companiesIn(operatives), isAnew ? '' : typed('company'));
  isAnew = false;
  draw();
}

function showNothing() {
  operatives = undefined;
  draw();
}

const load = recordList(
  () => listRecords({ company_id: CONTEXT.company_id, site_id: CONTEXT.site_id }),
  (state) => {
    if (state.is === 'loaded') show(state.reply.records);
    if (state.is === 'failed') showNothing();
    const isFirstLoad = state.is === 'loading' && !state.earlier;
    render(
      state.is === 'failed' ? failedLoad(state.reason, refresh) : isFirstLoad ? loadingList() : nothing,
      byId('loadState'),
    );
  },
);
function refresh(): Promise<void> {
  isAnew = true;
  return load(true);
}

function showContext() {
  const portal = CONTEXT.portal === 'contractor' ? 'Contractor' : 'Subcontractor';
  const parts = Object.entries({ Company: CONTEXT.company_id, Site: CONTEXT.site_id, Name: CONTEXT.site_name });
  document.title = `Training Matrix (${portal})`;
  write('bvPageSubtitle', `${portal} site view`);
  write('context', parts.flatMap(([label, value]) => (value ? `${label}: ${value}` : [])).join(' | '));
}

for (const counter of document.querySelectorAll<HTMLElement>('[data-status]')) {
  counter.addEventListener('click', () => {
    input('status').value = counter.dataset.status!;
    draw();
  });
}
byId('filters').addEventListener('input', draw);
wireActions(document.body, { refresh: { run: refresh, busy: 'Loading…' }, print: { run: () => print() } });
showContext();
// Cards run out overnight too.
whenDayChanges(() => load(true));
void refresh();
