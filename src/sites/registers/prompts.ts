import { html } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { operativesOfSite, type SiteOperative } from '../../forms/engine/requests.ts';
import { asText, safeArray } from '../../runtime/text.ts';
import type { FormField } from '../../ui/ask-form.ts';
import { isDayOnly, localDay, localTime, readDate } from '../../ui/dates.ts';
import { pause } from '../../ui/timing.ts';
import { getSiteBasics } from '../profile/open-site.ts';

/** The controls that fit the registers' questions, and how their answers are read. */

export const startsWithYes = (answer: string) => answer.toLowerCase().startsWith('y');

/** "12, abc, 7x" names the operatives 12 and 7. */
export const readIds = (answer: string) =>
  answer
    .split(',')
    .map((piece) => Number.parseInt(piece, 10))
    .filter((id) => !Number.isNaN(id));

export const severity = (known: unknown) => ({
  name: 'severity',
  label: 'Severity (Low / Medium / High, optional):',
  value: asText(known),
  choices: [{ value: '', label: '—' }, 'Low', 'Medium', 'High'],
});

/** A picker for a point in time. One that nobody changes goes back as it came; free text stays a text field. */
export function moment(known: unknown) {
  const stored = asText(known);
  const time = /^\d{4}-\d\d-\d\dT/.test(stored) ? readDate(stored) : undefined;
  if (stored && !time) return { value: stored, type: isDayOnly(stored) ? 'date' : 'text' } as const;
  const value = time ? `${localDay(time)}T${localTime(time)}` : '';
  const read = (answer: string) => (answer === value ? stored : readDate(answer)?.toISOString()) || null;
  return { value, type: 'datetime-local', read } as const;
}

/** The usual answers at a press, for a field that also takes others. */
export const usualAnswers =
  (...usual: string[]): FormField['help'] =>
  (answer, answerWith) =>
    html`<div class="bv-chips">
      ${usual.map(
        (text) =>
          html`<button type="button" aria-pressed=${text === answer} @click=${() => answerWith(text)}>${text}</button>`,
      )}
    </div>`;

const patienceForNames = 4000;

/** Undefined when the names did not come: the IDs can still be typed. */
export async function siteOperatives(): Promise<SiteOperative[] | undefined> {
  const { siteId, siteName } = getSiteBasics();
  // Two sites may share a name, and each has its own people.
  const reply = await Promise.race([operativesOfSite(siteId || siteName).catch(() => {}), pause(patienceForNames)]);
  return reply ? safeArray(reply.operatives) : undefined;
}

export const tickByName =
  (operatives: readonly SiteOperative[] | undefined): FormField['help'] =>
  (answer, answerWith) => {
    if (!operatives) return html`<p class="bv-meta">The names did not load. Type the IDs, or cancel and try again.</p>`;
    const ids = readIds(answer);
    const toggle = (id: number) =>
      answerWith((ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id]).join(', '));
    const tick = ({ operative_id, name }: SiteOperative) =>
      html`<label class="bv-choice"
        ><input
          type="checkbox"
          .checked=${live(ids.includes(Number(operative_id)))}
          @change=${() => toggle(Number(operative_id))}
        />${name}<span class="bv-meta">${operative_id}</span></label
      >`;
    return operatives.length === 0
      ? html`<p class="bv-meta">
          No operative is on this site yet. Add people under the site’s Operatives tab, then tick them here by name.
        </p>`
      : html`<div class="operativeTicks" role="group" aria-label="Operatives on this site">
          ${operatives.map(tick)}
        </div>`;
  };
