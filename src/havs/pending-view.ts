/*
 * Renders the card of one wearable session: its facts, up to three tool suggestions, its vibration
 * figures and a form to assign a tool or skip. It keeps no state of its own, so the selection and
 * the sending flag come in with each call. Changing the list calls choose, submitting the form
 * passes the list element to assign, and the second button calls skip.
 */
import { html, nothing } from 'lit-html';
import { safeArray } from '../runtime/text.ts';
import { options } from '../ui/choices.ts';
import { readDate } from '../ui/dates.ts';
import { figureOf, type SessionStats, type ToolProfile, type ToolSuggestion, type WearableSession } from './records.ts';
import { fmtDur, withDecimals } from './words.ts';

export interface PendingSession {
  session: WearableSession;
  tools: ToolProfile[];
  /**
   * The value of an option, so a tool id as text, or '' for the placeholder.
   */
  chosen: string;
  isSending: boolean;
  choose(toolId: string): void;
  /**
   * Gets the element, not its value, which is still '' while the placeholder is selected.
   */
  assign(list: HTMLSelectElement): void;
  skip(): void;
}

/**
 * Text that gives no date is shown as it came; null and '' become a dash.
 */
const fmtTs = (time: string | null) => (time ? (readDate(time)?.toLocaleString() ?? time) : '—');

const chips = (entries: unknown[], none: string) =>
  entries.length > 0
    ? html`<p class="bv-chips">${entries.map((entry) => html`<span>${entry}</span>`)}</p>`
    : html`<p class="bv-meta">${none}</p>`;

/**
 * A confidence of 0.876 shows as 88%. The type is tested rather than the truth, so 0 still shows
 * as 0%.
 */
const hint = ({ tool, confidence }: ToolSuggestion) =>
  html`<b>${tool || '—'}</b>${typeof confidence === 'number' ? ` ${Math.round(confidence * 100)}%` : nothing}`;

function statistics(stats?: SessionStats | null) {
  // Gives a list of one or none, so that spreading it drops a missing figure. With all three
  // missing, chips falls back to 'No stats'.
  const entry = (name: string, value: unknown, decimals: number, unit = '') =>
    figureOf(value) === undefined ? [] : [html`${name} <b>${withDecimals(value, decimals)}</b>${unit}`];
  return [
    ...entry('median', stats?.median_rms_mg, 0, 'mg'),
    ...entry('p95', stats?.p95_rms_mg, 0, 'mg'),
    ...entry('burst', stats?.burstiness, 2),
  ];
}

const choicesOf = (tools: ToolProfile[]) => [
  { value: '', label: '— choose tool —' },
  ...tools.map(({ id, name, category }) => ({
    value: String(id),
    label: [name, category].filter(Boolean).join(' • '),
  })),
];

export function pendingSession({ session, tools, chosen, isSending, choose, assign, skip }: PendingSession) {
  const submit = (event: SubmitEvent) => {
    // Otherwise the browser would send the form itself and leave the page.
    event.preventDefault();
    assign((event.target as HTMLFormElement).querySelector('select')!);
  };
  // Skip has the type button because a plain one would submit the form and so assign.
  return html`<article aria-label="Session #${session.id}">
    <div>
      <h3>#${session.id} • ${session.device_identifier || '—'}</h3>
      <dl class="bv-facts">
        <dt>Operative:</dt>
        <dd>${session.operative_email || '—'}</dd>
        <dt>Site PK:</dt>
        <dd>${session.site_pk ?? '—'}</dd>
        <dt>End:</dt>
        <dd>${fmtTs(session.end_ts)}</dd>
        <dt>Duration:</dt>
        <dd>${fmtDur(session.duration_seconds, 'session')}</dd>
      </dl>
    </div>
    <div>
      <h4>AI hints (v1)</h4>
      ${chips(safeArray<ToolSuggestion>(session.tool_suggestions).slice(0, 3).map(hint), 'No suggestions')}
      <h4>Session stats</h4>
      ${chips(statistics(session.session_stats), 'No stats')}
    </div>
    <form @submit=${submit}>
      <label for="tool${session.id}">Assign tool</label>
      <select
        class="bv-select"
        id="tool${session.id}"
        @change=${(event: Event) => choose((event.target as HTMLSelectElement).value)}
      >
        ${options(choicesOf(tools), chosen)}
      </select>
      <div class="bv-buttons">
        <button class="bv-btn primary" ?disabled=${isSending} aria-busy=${isSending}>Assign</button>
        ${
          session.tool_source === 'skipped'
            ? nothing
            : html`<button type="button" class="bv-btn" ?disabled=${isSending} @click=${skip}>
                Skip (leave unassigned)
              </button>`
        }
      </div>
      <p class="bv-meta">
        ${session.tool_source === 'skipped' ? 'Skipped: not in the exposure figures until it has a tool.' : nothing}
        Assign triggers exposure derivation for closed sessions.
      </p>
    </form>
  </article>`;
}
