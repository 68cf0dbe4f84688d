import { html, nothing } from 'lit-html';
import { reasonOf } from '../../runtime/request.ts';
import { badge } from '../../ui/badge.ts';
import { markInvalid } from '../../ui/field-error.ts';
import { type Control, Entries, fill } from '../entries.ts';
import { choiceField, dateField, hasWholeDate, linesField, orUnassigned, sending } from './drawer.ts';
import { CONTEXT, emptyState, statusBadge, tellSuccess } from './frame.ts';
import {
  actionsAddress,
  type CorrectiveAction,
  type Hazard,
  priorityOf,
  riskRatings,
  type SiteAssignee,
  toneClass,
} from './records.ts';
import { createAction, listActions, withNulls } from './requests.ts';

interface Drawer {
  body: HTMLElement;
  draw(): void;
}

const blankForm = () => new Entries({ text: '', owner: '', due: '', priority: 'Medium' });

const linkedTo = ({ id, site_id }: Hazard) => ({
  company_id: CONTEXT.company_id,
  site_id,
  source_type: 'hazard',
  source_id: id,
});

/** The part of a hazard's drawer that lists its corrective actions and raises another. */
export class LinkedActions {
  private actions: CorrectiveAction[] = [];
  private failure = '';
  private form = blankForm();
  private isFormShown = false;
  private readonly created: () => unknown;

  constructor(created: () => unknown) {
    this.created = created;
  }

  /** A failure is shown: "No linked actions" would invite a second action for the same thing. */
  async load(hazard: Hazard) {
    try {
      this.actions = await listActions(linkedTo(hazard));
      this.failure = '';
    } catch (error) {
      this.failure = reasonOf(error);
    }
  }

  get isFormChanged() {
    return this.isFormShown && this.form.isChanged;
  }

  private toggleForm(drawer: Drawer) {
    this.isFormShown = !this.isFormShown;
    drawer.draw();
    fill(drawer.body, this.form.values);
    drawer.body.querySelector<HTMLElement>(this.isFormShown ? '#qaText' : '[aria-controls="qaForm"]')!.focus();
  }

  private async create(hazard: Hazard, drawer: Drawer) {
    const { text, owner, due, priority } = this.form.values;
    if (!text.trim()) {
      markInvalid(drawer.body.querySelector<Control>('#qaText')!);
      throw new Error('Action text is required');
    }
    if (!hasWholeDate(drawer.body, 'qaDue')) return;
    await createAction(
      withNulls({ ...linkedTo(hazard), action_text: text.trim(), assigned_to_user_id: owner, due_date: due, priority }),
    );
    tellSuccess('Action created', 'Corrective action linked to hazard.');
    this.form = blankForm();
    if (this.isFormShown) this.toggleForm(drawer);
    this.created();
    await this.load(hazard);
    drawer.draw();
  }

  view(hazard: Hazard, assignees: readonly SiteAssignee[], drawer: Drawer) {
    const toggle = () => this.toggleForm(drawer);
    return html`<section>
      <h3>Corrective actions</h3>
      <p class="bv-meta">Create and track corrective actions linked to this hazard.</p>
      <button type="button" class="bv-btn" aria-controls="qaForm" aria-expanded=${this.isFormShown} @click=${toggle}>
        Create Corrective Action
      </button>
      <div class="bv-fields inset" id="qaForm" ?hidden=${!this.isFormShown} @input=${this.form.take}>
        ${linesField('Action text (required)', 'qaText', 'text', 3, 'e.g. Install edge protection and confirm inspection')}
        ${choiceField('Assigned to', 'qaAssigned', 'owner', orUnassigned(assignees))} ${dateField('qaDue', 'due')}
        ${choiceField('Priority', 'qaPriority', 'priority', riskRatings)}
        <div class="bv-buttons wide">
          <button type="button" class="bv-btn" @click=${toggle}>Cancel</button>
          <button
            type="button"
            class="bv-btn primary"
            @click=${sending('Creating…', 'Create failed', () => this.create(hazard, drawer))}
          >
            Create
          </button>
        </div>
      </div>
      ${this.list(hazard)}
    </section>`;
  }

  private list(hazard: Hazard) {
    if (this.failure) return html`<p class="bv-note bad"><b>Failed to load actions</b>${this.failure}</p>`;
    if (this.actions.length === 0)
      return emptyState('No linked actions', 'Create a corrective action to track completion.');
    return html`<ul class="bv-list boxed" aria-label="Linked actions">
      ${this.actions.map((action) => actionRow(action, hazard))}
    </ul>`;
  }
}

function actionRow(action: CorrectiveAction, hazard: Hazard) {
  const owner = action.assigned_to_display_name || action.assigned_to_user_id;
  const due = action.due_badge?.label || action.due_date;
  return html`<li>
    <div>
      <b class="oneLine" title=${action.action_text ?? nothing}>${action.action_text || 'Action'}</b>
      <span class="bv-meta">${owner ? `Assigned: ${owner}` : 'Unassigned'}${due ? ` • ${due}` : ''}</span>
      <div class="badges">
        ${statusBadge(action)} ${badge(`Priority: ${priorityOf(action)}`, toneClass(action.priority_badge))}
        ${action.due_badge?.tone ? badge(due, toneClass(action.due_badge)) : nothing}
      </div>
    </div>
    <a class="bv-btn small" href=${actionsAddress(hazard.id, hazard.site_id)} target="_blank" rel="noopener">Open</a>
  </li>`;
}
