import { html, nothing } from 'lit-html';
import type { Destination } from '../sites/profile/destinations.ts';
import type { ListState } from '../sites/profile/panels.ts';

/** A list of the site profile in its card: heading, how many there are, and the rows or what stands in their place. */
interface ListCard<Reply> {
  /** The place that the page address can scroll to. */
  id: string;
  title: string;
  metaId: string;
  listId: string;
  state: ListState<Reply> | undefined;
  count: (reply: Reply) => unknown;
  rows: (reply: Reply) => unknown;
  /** Stands in the count line before anything is asked for. */
  hint?: string;
  /** Stands in the list until then. */
  invitation?: string;
  refresh?: () => unknown;
  viewAll?: Destination;
  /** Filters, forms and other controls above the rows. */
  controls?: unknown;
  buttons?: unknown;
}

export function listCard<Reply>(card: ListCard<Reply>) {
  const { state } = card;
  return html`<section class="bv-card" id=${card.id}>
    <div class="bv-cardHeader">
      <div>
        <h2>${card.title}</h2>
        <p class="bv-meta" id=${card.metaId} role="status">${countLine(card)}</p>
      </div>
      <div class="bv-row">
        ${card.buttons}
        ${card.viewAll ? html`<button class="bv-btn ghost" data-go=${card.viewAll}>View all</button>` : nothing}
        ${card.refresh ? html`<button class="bv-btn ghost" @click=${card.refresh}>Refresh</button>` : nothing}
      </div>
    </div>
    ${card.controls ? html`<div class="bv-cardBody">${card.controls}</div>` : nothing}
    <div id=${card.listId} aria-busy=${state?.is === 'loading'}>${contents(card)}</div>
  </section>`;
}

function countLine<Reply>({ state, count, hint = '—' }: ListCard<Reply>) {
  if (!state) return hint;
  if (state.is === 'loaded') return count(state.reply);
  return state.is === 'loading' ? 'Loading…' : 'Failed to load';
}

function contents<Reply>({ state, rows, invitation }: ListCard<Reply>) {
  if (!state) return invitation ? emptyList(invitation) : nothing;
  if (state.is === 'loaded') return rows(state.reply);
  if (state.is === 'loading' && state.earlier) return rows(state.earlier);
  if (state.is === 'failed') {
    return html`<div class="bv-cardBody"><p class="bv-note bad" role="alert">${state.reason}</p></div>`;
  }
  return html`<div class="bv-cardBody">
    <span class="bv-skeleton">Loading…</span><span class="bv-skeleton"></span><span class="bv-skeleton"></span>
  </div>`;
}

export const emptyList = (text: string) => html`<p class="bv-empty">${text}</p>`;

/** What the list is narrowed to, in words. */
export const setChips = (chips: readonly (readonly [name: string, value: string])[]) =>
  chips.length === 0
    ? nothing
    : html`<p class="chips">${chips.map(([name, value]) => html`<span>${name}: <b>${value}</b></span>`)}</p>`;
