import { html, nothing } from 'lit-html';
import { ApiError } from '../../runtime/request.ts';
import { safeNumber } from '../../runtime/text.ts';
import { badge } from '../../ui/badge.ts';
import {
  assigneeField,
  choiceField,
  dateField,
  hasWholeDate,
  linesField,
  type Loaded,
  openRecord,
  type OpenRecord,
  photos,
  sending,
  textField,
  topRow,
} from './drawer.ts';
import { CONTEXT, isDrawerOpen, statusBadge, tellSuccess } from './frame.ts';
import { LinkedActions } from './linked-actions.ts';
import {
  actionStatuses,
  type Hazard,
  hazardFields,
  mayForceClose,
  riskRatings,
  statusLabels,
  toneClass,
} from './records.ts';
import { fetchHazard, hazardPath, listAssignees, patchHazard } from './requests.ts';

type OpenHazard = OpenRecord<Loaded<Hazard>, keyof ReturnType<typeof hazardFields>>;

const risks = [...riskRatings, { value: '', label: 'Unrated' }];
const statuses = actionStatuses.map((value) => ({ value, label: statusLabels[value] }));

interface Listeners {
  hazardChanged: () => unknown;
  actionCreated: () => unknown;
}

export function openHazardDrawer(id: string, { hazardChanged, actionCreated }: Listeners) {
  const linked = new LinkedActions(actionCreated);
  /** How many open actions stood in the way of the last save. */
  let blockedBy: number | undefined;

  async function load() {
    const { hazard, attachments } = await fetchHazard(id);
    const [assignees] = await Promise.all([listAssignees(CONTEXT.company_id, hazard.site_id), linked.load(hazard)]);
    return { record: hazard, attachments, assignees };
  }

  async function save(open: OpenHazard) {
    if (!hasWholeDate(open.body, 'hzDue')) return;
    blockedBy = undefined;
    open.draw();
    const sent = await open.latestValues();
    try {
      await patchHazard(id, sent);
    } catch (error) {
      const isBlocked = error instanceof ApiError && error.data.error === 'hazard_close_blocked';
      if (!isBlocked) throw error;
      return showRefusal(open, safeNumber(error.data.open_actions_count));
    }
    open.entries.arrived(sent);
    open.draw();
    tellSuccess('Saved', 'Hazard updated');
    await Promise.all([hazardChanged(), open.reload()]);
  }

  function showRefusal(open: OpenHazard, count: number) {
    blockedBy = count;
    // Whoever has moved on meanwhile would never see the refusal in the drawer.
    const isInSight = open.body.isConnected && isDrawerOpen();
    if (!isInSight) throw new Error(`${id}: ${refusalText(count)}`);
    open.draw();
    open.body.querySelector('#hzCloseBlocked')!.scrollIntoView({ block: 'center' });
  }

  async function forceClose(open: OpenHazard) {
    if (!hasWholeDate(open.body, 'hzDue')) return;
    const sent = { ...(await open.latestValues()), status: 'closed' };
    await patchHazard(id, { ...sent, override: true });
    blockedBy = undefined;
    open.entries.arrived(sent);
    open.entries.forget('status');
    open.draw();
    tellSuccess('Closed', 'Hazard force-closed (admin override).');
    await Promise.all([hazardChanged(), open.reload()]);
  }

  function view(open: OpenHazard) {
    const { record: hazard, attachments, assignees } = open.shown;
    const { values } = open.entries;
    return html`${topRow(badgesOf(hazard), open.entries.isChanged, () => save(open))}
      <div class="bv-fields">
        ${textField('Title', 'hzTitle', 'title')} ${linesField('Description', 'hzDesc', 'description', 4)}
        ${textField('Category', 'hzCategory', 'category', 'e.g. Working at height')}
        ${choiceField('Risk', 'hzRisk', 'risk_rating', risks, values.risk_rating)}
        ${assigneeField('hzAssigned', open.shown, values.assigned_to_user_id)} ${dateField('hzDue', 'due_date')}
        ${choiceField('Status', 'hzStatus', 'status', statuses, values.status)}
        ${blockedBy === undefined ? nothing : refusal(blockedBy, () => forceClose(open))}
        ${linesField('Controls', 'hzControls', 'controls', 4, 'List controls (e.g. edge protection, exclusion zone, permit)')}
      </div>
      <section>
        <h3>Attachments</h3>
        <p class="bv-meta">Photo upload is one tap on mobile. Saved to Kestrelbox + mirrored to GCS.</p>
        ${photos({
          recordPath: hazardPath(id),
          attachments,
          none: ['No attachments', 'Upload a photo from your phone.'],
          uploaded: 'Attachment saved to Kestrelbox + GCS',
          afterwards: open.reload,
        })}
      </section>
      ${linked.view(hazard, assignees, open)}`;
  }

  return openRecord(id, {
    noun: 'Hazard',
    load,
    readAnew: async () => hazardFields((await fetchHazard(id)).hazard),
    heading: ({ record }) => ({
      title: `${record.id} — ${record.title || 'Hazard'}`,
      meta: `${record.site_id ?? ''} • ${record.category ?? ''}`,
    }),
    fields: ({ record }) => hazardFields(record),
    view,
    hasMoreEntries: () => linked.isFormChanged,
  });
}

const badgesOf = (hazard: Hazard) => [
  badge(`Risk: ${hazard.risk_badge?.label || hazard.risk_rating || 'Unrated'}`, toneClass(hazard.risk_badge)),
  statusBadge(hazard, 'Status: '),
  hazard.created_by_display_name && badge(`Created by: ${hazard.created_by_display_name}`),
];

const refusalText = (count: number) => `Cannot close: ${count} open action(s) linked.`;

const refusal = (count: number, force: () => Promise<unknown>) =>
  html`<div class="bv-note bad wide" id="hzCloseBlocked" role="alert">
    <b>Cannot close hazard</b>
    <p>${refusalText(count)}</p>
    <p class="bv-meta">Nothing has been saved. Your entries are still here.</p>
    ${
      mayForceClose(CONTEXT.role)
        ? html`<button
              type="button"
              class="bv-btn destructive"
              @click=${sending('Closing…', 'Force close failed', force)}
            >
              Force close (admin)
            </button>
            <p class="bv-meta">This will close the hazard even if open actions exist.</p>`
        : nothing
    }
  </div>`;
