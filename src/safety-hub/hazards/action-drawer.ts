import { html, nothing } from 'lit-html';
import { badge } from '../../ui/badge.ts';
import { markInvalid } from '../../ui/field-error.ts';
import { toast } from '../../ui/toast.ts';
import type { Control } from '../entries.ts';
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
  topRow,
} from './drawer.ts';
import { CONTEXT, dueBadge, statusBadge, tellSuccess } from './frame.ts';
import {
  actionFields,
  type CorrectiveAction,
  hazardAddress,
  priorityOf,
  riskRatings,
  sourceHazardOf,
  sourceOf,
  statusLabels,
  toneClass,
} from './records.ts';
import { actionPath, closeAction, fetchAction, listAssignees, patchAction } from './requests.ts';

type OpenAction = OpenRecord<Loaded<CorrectiveAction>, keyof ReturnType<typeof actionFields>>;

const statuses = [
  { value: 'open', label: statusLabels.open },
  { value: 'in_progress', label: statusLabels.in_progress },
  { value: 'closed', label: 'Closed (use Close button)', disabled: true },
];

const unsentNote = html`<p class="bv-meta">Not saved yet: this note goes with “Close action”, not with “Save”.</p>`;

export function openActionDrawer(id: string, changed: () => unknown) {
  const showChange = (open: OpenAction) => Promise.all([changed(), open.reload()]);

  async function load() {
    const { action, attachments } = await fetchAction(id);
    return { record: action, attachments, assignees: await listAssignees(CONTEXT.company_id, action.site_id) };
  }

  async function save(open: OpenAction) {
    if (!hasWholeDate(open.body, 'acDue')) return;
    const { action_text, assigned_to_user_id, due_date, priority, status } = await open.latestValues();
    const sent = { action_text, assigned_to_user_id, due_date, priority, status };
    await patchAction(id, sent);
    open.entries.arrived(sent);
    open.draw();
    tellSuccess('Saved', 'Action updated');
    await showChange(open);
  }

  async function close(open: OpenAction) {
    const { evidence_note } = open.entries.values;
    if (!evidence_note.trim()) {
      markInvalid(open.body.querySelector<Control>('#acEvidenceNote')!);
      throw new Error('Evidence note is required to close.');
    }
    await closeAction(id, evidence_note.trim());
    open.entries.arrived({ evidence_note, status: 'closed' });
    open.entries.forget('status');
    tellSuccess('Closed', 'Action closed');
    await showChange(open);
  }

  function view(open: OpenAction) {
    const { record: action, attachments } = open.shown;
    const { values } = open.entries;
    const badges = [
      statusBadge(action),
      badge(`Priority: ${priorityOf(action)}`, toneClass(action.priority_badge)),
      dueBadge(action),
    ];
    const { changed: unsent } = open.entries;
    const hasUnsavedFields = unsent.some((name) => name !== 'evidence_note');
    return html`${topRow(badges, hasUnsavedFields, () => save(open))}
      <div class="bv-fields">
        ${linesField('Action', 'acText', 'action_text', 3)}
        ${assigneeField('acAssigned', open.shown, values.assigned_to_user_id)} ${dateField('acDue', 'due_date')}
        ${choiceField('Priority', 'acPriority', 'priority', riskRatings, values.priority)}
        ${choiceField('Status', 'acStatus', 'status', statuses, values.status)}
      </div>
      <section>
        <h3>Source</h3>
        ${source(action)}
      </section>
      <section>
        ${linesField('Evidence', 'acEvidenceNote', 'evidence_note', 3, 'Evidence note (required on close)')}
        ${unsent.includes('evidence_note') ? unsentNote : nothing}
        ${photos({
          recordPath: actionPath(id),
          attachments,
          none: ['No evidence yet', 'Upload at least 1 photo to close (unless admin override).'],
          uploaded: 'Evidence saved to Kestrelbox + GCS',
          afterwards: () => showChange(open),
        })}
        <button
          type="button"
          class="bv-btn primary"
          id="btnClose"
          @click=${sending('Closing…', 'Close blocked', () => close(open))}
        >
          Close action
        </button>
      </section>`;
  }

  return openRecord(id, {
    noun: 'Action',
    load,
    readAnew: async () => actionFields((await fetchAction(id)).action),
    heading: ({ record }) => ({
      title: `${record.id} — Corrective Action`,
      meta: `${record.site_id ?? ''} • ${CONTEXT.company_id}`,
    }),
    fields: ({ record }) => actionFields(record),
    view,
  });
}

/** Goes to the hazard that the action was raised from; any other source has no screen. */
export const followSource = (action: CorrectiveAction, otherwise: { title: string; description: string }) => () => {
  const hazard = sourceHazardOf(action);
  if (hazard) location.assign(hazardAddress(hazard));
  else toast(otherwise);
};

function source(action: CorrectiveAction) {
  if (!sourceOf(action)) return html`<p class="bv-meta">No source linked</p>`;
  const follow = followSource(action, { title: 'No link', description: 'Only Hazard source is linked right now.' });
  return html`<div class="bv-row">
    <button type="button" class="bv-btn" @click=${follow}>Open source</button>${badge(sourceOf(action))}
  </div>`;
}
