import { html } from 'lit-html';
import { newestWins } from '../../runtime/request.ts';
import { firstText } from '../../runtime/text.ts';
import { badge } from '../../ui/badge.ts';
import { byId, input, typed, write } from '../../ui/by-id.ts';
import { menu } from '../../ui/menu.ts';
import type { Column } from '../../ui/table.ts';
import { toast } from '../../ui/toast.ts';
import { wireNotices } from '../notices.ts';
import {
  assignmentColumns,
  CONTEXT,
  createFrom,
  effectiveSite,
  loadContext,
  loadSites,
  recordName,
  startRegister,
  statusBadge,
} from './frame.ts';
import { openHazardDrawer } from './hazard-drawer.ts';
import { actionsAddress, countOpenActions, type Hazard, needsAction, plainTime, toneClass } from './records.ts';
import { createHazard, listActions, listHazards } from './requests.ts';

/** Unknown while it loads and after a failure: a 0 would say that the hazard can be closed. */
let openActions: Map<string, number> | undefined;

const columns: Column<Hazard>[] = [
  {
    heading: 'Hazard',
    cell: (hazard) =>
      recordName(hazard, hazard.title || 'Hazard', [
        hazard.site_id,
        `Category: ${hazard.category || '—'}`,
        hazard.updated_at && `Last updated: ${plainTime(hazard.updated_at)}`,
      ]),
  },
  {
    heading: 'Risk',
    is: 'status',
    cell: ({ risk_badge }) => risk_badge?.label && badge(risk_badge.label, toneClass(risk_badge)),
  },
  { heading: 'Status', is: 'status', cell: (hazard) => statusBadge(hazard) },
  ...assignmentColumns,
  { heading: 'Open actions', cell: ({ id }) => badge(openActions ? (openActions.get(id) ?? 0) : '—', 'blue') },
  { heading: 'Quick actions', is: 'actions', cell: quickActions },
];

/** All three stand in the menu: the main action is the row itself, and the name needs the room. */
function quickActions({ id, site_id, title }: Hazard) {
  const notice = (title: string, description: string) => () => toast({ title, description });
  const actions = [
    id
      ? { label: 'Create action', href: actionsAddress(id, site_id || effectiveSite()) }
      : { label: 'Create action', run: notice('Create action', 'Select a hazard row first.') },
    { label: 'Assign', run: notice('Assign', 'Use the drawer to set Assigned To.') },
    { label: 'Close', run: notice('Close hazard', 'Set status to Closed in the drawer.') },
  ];
  return html`<div class="bv-actions">${menu(`More for ${title || 'Hazard'}`, actions)}</div>`;
}

function setActionRequired(shown?: Hazard[]) {
  if (shown) write('actionRequiredBadge', `Action required: ${shown.filter(needsAction).length}`);
}

async function start() {
  if (!(await loadContext())) return;
  // The list does not wait for the sites: it is narrowed to the same one before and after.
  void loadSites();

  const open = (id: string): Promise<void> =>
    openHazardDrawer(id, { hazardChanged: refresh, actionCreated: countActions });
  const { refresh, draw } = startRegister({
    name: 'hazards',
    buildQuery: () => ({ status: input('status').value, risk: input('risk').value, q: typed('q') }),
    list(filters, signal) {
      void countActions(signal);
      return listHazards(filters, signal);
    },
    columns,
    emptyHint: 'Try adjusting filters or create a new hazard.',
    open,
    count: setActionRequired,
  });

  const startCount = newestWins();
  async function countActions(signal?: AbortSignal) {
    const isNewest = startCount();
    openActions = undefined;
    const linked = { company_id: CONTEXT.company_id, site_id: effectiveSite(), source_type: 'hazard' };
    const counts = await listActions(linked, signal).then(countOpenActions, () => undefined);
    if (!isNewest()) return;
    openActions = counts;
    draw();
  }

  createFrom(byId<HTMLButtonElement>('btnNewHazard'), {
    withoutSite: 'Select a site (or apply Site ID in the Safety Hub header) first.',
    created: 'Hazard created — add details and save.',
    create: async (place) =>
      (await createHazard({ ...place, title: 'New hazard', risk_rating: 'Medium', status: 'open' })).hazard.id,
    show: (id) => Promise.all([refresh(), open(id)]),
  });

  await refresh();
  const query = new URLSearchParams(location.search);
  const linkedHazard = firstText(query.get('open_hazard'), query.get('hazard_id'));
  if (linkedHazard) await open(linkedHazard);
}

wireNotices();
void start();
