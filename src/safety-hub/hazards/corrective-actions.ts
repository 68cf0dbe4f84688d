import { html, render } from 'lit-html';
import { inAddress } from '../../runtime/page.ts';
import { newestWins } from '../../runtime/request.ts';
import { badge } from '../../ui/badge.ts';
import { byId, input } from '../../ui/by-id.ts';
import { options } from '../../ui/choices.ts';
import { recordActions } from '../../ui/menu.ts';
import type { Column } from '../../ui/table.ts';
import { wireNotices } from '../notices.ts';
import { followSource, openActionDrawer } from './action-drawer.ts';
import {
  assignmentColumns,
  CONTEXT,
  createFrom,
  dueBadge,
  effectiveSite,
  loadContext,
  loadSites,
  recordName,
  startRegister,
  statusBadge,
} from './frame.ts';
import {
  actionStatuses,
  assigneeChoices,
  type CorrectiveAction,
  priorityOf,
  sourceOf,
  statusLabels,
  toneClass,
} from './records.ts';
import { createAction, listActions, listAssignees } from './requests.ts';

const priorityBadge = (action: CorrectiveAction) => badge(priorityOf(action), toneClass(action.priority_badge));

let register: ReturnType<typeof startRegister>;
const open = (id: string) => openActionDrawer(id, register.refresh);

const columns: Column<CorrectiveAction>[] = [
  {
    heading: 'Action',
    cell: (action) =>
      recordName(action, action.action_text || 'Action', [
        action.site_id,
        action.due_badge?.label,
        sourceOf(action) && `Source: ${sourceOf(action)}`,
      ]),
  },
  {
    heading: 'Status',
    is: 'status',
    cell: (action) => html`<div class="badges">${statusBadge(action)}${priorityBadge(action)}</div>`,
  },
  ...assignmentColumns,
  { heading: 'Source', cell: sourceButton },
  {
    heading: 'Quick actions',
    is: 'actions',
    cell: ({ id, action_text }) =>
      recordActions(
        action_text || 'Action',
        ['Evidence', 'Close'].map((label) => ({ label, run: () => open(id) })),
      ),
  },
];

function sourceButton(action: CorrectiveAction) {
  const { source_type, source_id = '' } = action;
  if (!source_type) return '—';
  const follow = followSource(action, { title: 'Source', description: `${source_type}:${source_id}` });
  return html`<button type="button" class="bv-textButton badgeButton" @click=${follow}>
    ${badge(source_type, 'blue')}
  </button>`;
}

const boardCard = (action: CorrectiveAction) =>
  html`<button type="button" @click=${() => open(action.id)}>
    <span>
      <b>${action.action_text || 'Action'}</b>
      <span class="bv-meta">${action.assigned_to_display_name || 'Unassigned'}</span>
      <span class="badges">${priorityBadge(action)}${dueBadge(action)}</span>
    </span>
  </button>`;

const board = (actions?: CorrectiveAction[]) =>
  actionStatuses.map((status) => {
    const cards = actions?.filter((action) => (action.status || 'open').toLowerCase() === status);
    return html`<section class="bv-card">
      <div class="bv-cardHeader">
        <h2>${statusLabels[status]}</h2>
        ${badge(cards?.length ?? '—')}
      </div>
      <div class="bv-list">${cards?.map(boardCard)}</div>
    </section>`;
  });

let listed: CorrectiveAction[] | undefined;
const drawBoard = () => byId('kanbanView').hidden || render(board(listed), byId('kanbanView'));

function showListed(shown?: CorrectiveAction[]) {
  const overdue = shown?.filter((action) => action.overdue).length ?? 0;
  Object.assign(byId('overdueBadge'), { textContent: `Overdue: ${overdue}`, hidden: overdue === 0 });
  listed = shown;
  drawBoard();
}

function toggleBoard() {
  const showsBoard = byId('kanbanView').hidden === true;
  byId('tableView').hidden = showsBoard;
  byId('kanbanView').hidden = !showsBoard;
  byId('btnToggle').setAttribute('aria-pressed', String(showsBoard));
  drawBoard();
}

/** The address may name the hazard to act on. An action for another site has nothing to do with it. */
function sourceOn(site: string) {
  const isItsSite = [site, ''].includes(inAddress('site_id'));
  return inAddress('from_hazard') && isItsSite ? { source_type: 'hazard', source_id: inAddress('from_hazard') } : {};
}

const startAssignees = newestWins();

/** The last site's assignee is dropped at once, before the list is asked for. */
async function loadAssignees() {
  const isNewest = startAssignees();
  render(options([]), byId('assigned'));
  input('assigned').value = '';
  const people = effectiveSite() ? await listAssignees(CONTEXT.company_id, effectiveSite()) : [];
  if (isNewest()) render(options(assigneeChoices(people)), byId('assigned'));
}

async function start() {
  if (!(await loadContext())) return;
  // The list does not wait for the sites: it is narrowed to the same one before and after.
  void loadSites();
  byId('site').addEventListener('input', loadAssignees);

  register = startRegister({
    name: 'actions',
    buildQuery: () => ({
      status: input('status').value,
      assigned_to: input('assigned').value,
      overdue: input('overdueOnly').checked ? '1' : '',
    }),
    list: listActions,
    columns,
    rowClass: ({ overdue }) => (overdue ? 'overdue' : ''),
    emptyHint: 'Try changing filters or create a new action.',
    open,
    count: showListed,
  });
  createFrom(byId<HTMLButtonElement>('btnNew'), {
    withoutSite: 'Select a site first.',
    created: 'Action created — add details and evidence.',
    async create(place) {
      const fields = { action_text: 'New corrective action', priority: 'Medium', status: 'open' };
      return (await createAction({ ...place, ...fields, ...sourceOn(place.site_id) })).action.id;
    },
    show: (id) => Promise.all([register.refresh(), open(id)]),
  });
  await Promise.all([loadAssignees(), register.refresh()]);
}

byId('btnToggle').addEventListener('click', toggleBoard);
wireNotices();
void start();
