/*
 * Draws a checklist as folding sections and stores every tick at once. The start waits for the
 * company key, since that picks the stored record. Ticking and resetting both go through keep,
 * which replaces the state, writes it and draws again. On a page without the list element nothing
 * happens.
 */
import { html, render } from 'lit-html';
import { readStoredRecord, writeStored } from '../../runtime/stored.ts';
import type { ChecklistDefinition } from './items.ts';

/** The go-live checklist: ticks are kept in this browser, one record for each company. */

type ChecklistState = Record<string, unknown>;

const bvChecklistStorageKey = (companyKey: string) =>
  `bv_beta_onboarding_checklist_v1:${companyKey.trim() || 'unknown'}`;

const bvLoadChecklistState = (key: string) => readStoredRecord<ChecklistState>(key) as ChecklistState;

export async function bvChecklistInit(definition: ChecklistDefinition, companyKey: () => Promise<string>) {
  const list = document.getElementById('bvChecklistList');
  if (!list) return;
  // A failed lookup counts as an empty key, so the checklist still works, under the record named
  // 'unknown'.
  const key = bvChecklistStorageKey(await companyKey().catch(() => ''));
  let state = bvLoadChecklistState(key);
  const isDone = ({ id }: { id: string }) => state[id] === true;
  // Found once, before any tick, so finishing a section does not fold it up under the user's hand.
  // With everything done no section starts open.
  const firstOpen = definition.find(({ items }) => !items.every(isDone));

  // After a failed write the state in memory is ahead of the stored one. The next tick then builds
  // on memory, or the ticks that were not stored would vanish.
  let isKept = true;
  const keep = (next: ChecklistState) => {
    state = next;
    isKept = writeStored(key, JSON.stringify(state));
    draw();
  };
  // Another window may have ticked items meanwhile.
  const tick = (id: string, isTicked: boolean) =>
    keep({ ...(isKept ? bvLoadChecklistState(key) : state), [id]: isTicked });
  const draw = () => {
    const items = definition.flatMap((section) => section.items);
    const progress = document.getElementById('bvChecklistProgress');
    if (progress) progress.textContent = `${items.filter(isDone).length}/${items.length}`;
    render(
      definition.map(
        (section) =>
          html`<details ?open=${section === firstOpen}>
            <summary>
              ${section.title}
              <span class="bv-meta">${section.items.filter(isDone).length} of ${section.items.length}</span>
            </summary>
            ${section.items.map(
              (item) =>
                html`<label class="bv-choice">
                  <input
                    type="checkbox"
                    .checked=${isDone(item)}
                    @change=${(event: Event) => tick(item.id, (event.target as HTMLInputElement).checked)}
                  />
                  ${item.label}
                </label>`,
            )}
          </details>`,
      ),
      list,
    );
  };
  document.getElementById('bvChecklistResetBtn')?.addEventListener('click', () => keep({}));
  draw();
}
