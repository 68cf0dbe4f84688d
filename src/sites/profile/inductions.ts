import { html, render } from 'lit-html';
import { withQuery } from '../../runtime/request.ts';
import { asText, safeArray } from '../../runtime/text.ts';
import { badge } from '../../ui/badge.ts';
import { fmtIso } from '../../ui/dates.ts';
import { type ListState, recordList } from '../../ui/record-list.ts';
import { type Column, headline, recordTable } from '../../ui/table.ts';
import { debounce } from '../../ui/timing.ts';
import { whenDayChanges } from '../../ui/today.ts';
import { filterInAddress, getUrlState, setUrlState } from './address.ts';
import { viewAll } from './destinations.ts';
import { openKestrelboxInductionsFolder } from './drive-folders.ts';
import { inviteCard } from './invite-card.ts';
import { emptyList, listCard, setChips } from '../../ui/list-card.ts';
import { type Panel } from './panels.ts';
import { askBackend } from './requests.ts';
import { getSiteBasics, site } from './open-site.ts';

/** Who has been inducted on the site: the invite, the latest completions, and the state of every operative. */

interface InductionCompletion {
  operative_name?: string;
  completed_at?: string;
  passed?: boolean | null;
  quiz_score_pct?: number;
}

interface OperativeInductionRow {
  operative_id?: number;
  operative_name?: string;
  operative_email?: string;
  operative_mobile?: string;
  status?: string;
  inducted_at?: string;
  expires_at?: string;
  signature_name?: string;
}

interface OperativeInductions {
  items?: OperativeInductionRow[];
  summary?: { total?: number; inducted?: number; outstanding?: number; expired?: number };
}

const filters = {
  all: { label: 'All', chip: '' },
  inducted: { label: 'Inducted', chip: 'Inducted' },
  not_inducted: { label: 'Not inducted', chip: 'Outstanding' },
  expired: { label: 'Expired', chip: 'Expired' },
};
const pauseBeforeSearching = 300;
const mostCompletions = 50;

const templatesAddress = () =>
  withQuery('/induction/induction-admin', { company_id: site.companyId, site_id: getSiteBasics().siteId });

export function mount(container: HTMLElement): Panel {
  let completions: ListState<InductionCompletion[]> | undefined;
  let operatives: ListState<OperativeInductions> | undefined;

  const draw = () =>
    render(
      html`${inviteCard({
        title: 'Induction QR invite',
        label: 'Induction link',
        linkId: 'inductionLink',
        toastId: 'inductionToast',
        path: '/api/induction/qr',
        field: 'induction_url',
        buttons: html`<button class="bv-btn" @click=${openKestrelboxInductionsFolder}>Open Inductions folder</button
          ><a class="bv-btn" href=${templatesAddress()}>Edit the induction</a>`,
        afterwards: () => load(true),
      })}
      ${listCard({
        id: 'moduleInductionCompletions',
        title: 'Recent completions',
        metaId: 'inductionMeta',
        listId: 'inductionList',
        state: completions,
        count: (items) => `${items.length} completion(s)`,
        rows: completionRows,
        refresh: () => loadInductionCompletions(true),
        buttons: viewAll('viewAllInductionCompletions'),
      })}
      ${listCard({
        id: 'moduleOperativeInductions',
        title: 'Operative inductions',
        metaId: 'opIndMeta',
        listId: 'opIndList',
        state: operatives,
        count: countOperatives,
        rows: operativeRows,
        refresh: () => loadOperativeInductions(true),
        buttons: html`${viewAll('viewAllOperativeInductions')}<button
            class="bv-btn ghost"
            @click=${clearOperativeInductionsFilter}
          >
            Clear filter
          </button>`,
        controls: controls(),
      })}`,
      container,
    );

  const loadInductionCompletions = recordList(fetchCompletions, (state) => {
    completions = state;
    draw();
  });
  const loadOperativeInductions = recordList(
    fetchOperativeInductions,
    (state) => {
      operatives = state;
      draw();
    },
    () => JSON.stringify(filterQuery()),
  );

  const controls = () => {
    const filter = chosenFilter();
    const { op_q: search } = getUrlState();
    return html`<div class="bv-filters">
        <div class="left">
          <label>
            Filter
            <select class="bv-select" id="opInd_filter" .value=${filter} @change=${changeFilter}>
              ${Object.entries(filters).map(
                ([value, { label }]) => html`<option value=${value} ?selected=${value === filter}>${label}</option>`,
              )}
            </select>
          </label>
          <label>
            Search
            <input
              class="bv-input"
              id="opInd_q"
              type="search"
              placeholder="Search operative name"
              @input=${searchAfterPause}
            />
          </label>
        </div>
      </div>
      ${setChips([
        ...(filter === 'all' ? [] : [['Filter', filters[filter].chip] as const]),
        ...(search ? [['Search', search] as const] : []),
      ])}`;
  };
  const changeFilter = ({ target }: Event) => {
    const { value } = target as HTMLSelectElement;
    setUrlState({ op_filter: value === 'all' ? null : value });
    void loadOperativeInductions(true);
  };
  // A redraw leaves the field alone: somebody may be typing in it.
  const searchField = () => document.getElementById('opInd_q') as HTMLInputElement;
  const searchAfterPause = debounce(() => {
    setUrlState({ op_q: searchField().value });
    void loadOperativeInductions(true);
  }, pauseBeforeSearching);
  const clearOperativeInductionsFilter = () => {
    searchField().value = '';
    setUrlState({ op_filter: null, op_q: null });
    void loadOperativeInductions(true);
  };

  const load = async (force = false) =>
    void (await Promise.all([loadInductionCompletions(force), loadOperativeInductions(force)]));
  draw();
  whenDayChanges(draw);
  searchField().value = getUrlState().op_q;
  return {
    load(force) {
      // A jump from elsewhere brings its own search; else somebody may be typing one.
      if (force) searchField().value = getUrlState().op_q;
      return load(force);
    },
  };
}

const chosenFilter = () => filterInAddress('op_filter', Object.keys(filters)) as keyof typeof filters;

async function fetchCompletions(): Promise<InductionCompletion[]> {
  if (!site.companyId) throw new Error('Missing company context');
  const { siteId } = getSiteBasics();
  const query = { company_id: site.companyId, ...(siteId && { site_id: siteId }) };
  const { items } = await askBackend<{ items?: unknown }>('/api/induction/completions', { query });
  return safeArray<InductionCompletion>(items);
}

function filterQuery() {
  const { op_q: search } = getUrlState();
  return { filter: chosenFilter(), ...(search && { q: search }) };
}

const fetchOperativeInductions = (): Promise<OperativeInductions> =>
  askBackend(withQuery(`/api/sites/${site.sitePk}/operative-inductions`, filterQuery()));

const completionRows = (items: InductionCompletion[]) =>
  items.length === 0
    ? emptyList('No completions yet.')
    : html`<ul class="bv-list">
        ${items.slice(0, mostCompletions).map(
          ({ operative_name, completed_at, passed, quiz_score_pct }) =>
            html`<li>
              <div>
                <b>${operative_name || 'Operative'}</b>
                <div class="bv-meta">
                  ${fmtIso(completed_at)} · ${passed === true ? 'PASS' : passed === false ? 'FAIL' : '—'} · Quiz
                  ${typeof quiz_score_pct === 'number' ? `${Math.round(quiz_score_pct)}%` : '—'}
                </div>
              </div>
            </li>`,
        )}
      </ul>`;

function countOperatives({ items, summary }: OperativeInductions) {
  const rows = `${safeArray(items).length} row(s)`;
  const { total, inducted, outstanding, expired } = summary ?? {};
  if (total === undefined) return rows;
  const counts = { Total: total, Inducted: inducted, Outstanding: outstanding, Expired: expired };
  return [rows, ...Object.entries(counts).map(([name, count]) => `${name} ${count ?? '-'}`)].join(' · ');
}

const operativeRows = ({ items = [] }: OperativeInductions) =>
  safeArray(items).length === 0
    ? emptyList('No rows for this filter.')
    : recordTable({
        label: 'Inductions of operatives',
        rows: items,
        key: ({ operative_id }) => operative_id,
        columns: operativeColumns,
      });

/** Who may work here is told by the dates, whatever words the backend has for it. */
const toneOf = ({ inducted_at, expires_at }: OperativeInductionRow) =>
  !inducted_at ? 'warn' : expires_at && new Date(expires_at) < new Date() ? 'bad' : 'good';

const operativeColumns: Column<OperativeInductionRow>[] = [
  {
    heading: 'Operative',
    cell: (row) =>
      headline(
        row.operative_name || 'Operative',
        [row.operative_email, row.operative_mobile].filter(Boolean).join(' · '),
      ),
  },
  { heading: 'Status', is: 'status', cell: (row) => badge(asText(row.status) || '—', toneOf(row)) },
  { heading: 'Inducted', cell: (row) => fmtIso(row.inducted_at) },
  { heading: 'Expires', cell: (row) => fmtIso(row.expires_at) },
  { heading: 'Signature', cell: (row) => row.signature_name || '—' },
  {
    heading: 'Profile',
    is: 'actions',
    cell: (row) =>
      row.operative_id
        ? html`<a
            class="bv-btn"
            href="/operative/operative-profile?id=${encodeURIComponent(row.operative_id)}"
            target="_blank"
            rel="noopener"
            aria-label="Open the profile of ${row.operative_name || 'the operative'}"
            >Open</a
          >`
        : '—',
  },
];
