import { html, nothing } from 'lit-html';
import { type ListState } from './record-list.ts';

/** A list in its card: heading, how many there are, and the rows or what stands in their place. */
interface ListCard<Reply> {
  /** The place that the page address can scroll to. */
  id: string;
  title: string;
  caption?: string;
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
  /** For a card whose "Refresh" is among its own buttons. */
  tryAgain?: () => unknown;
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
        ${card.caption ? html`<p class="bv-meta caption">${card.caption}</p>` : nothing}
      </div>
      <div class="bv-row">
        ${card.buttons}
        ${card.refresh ? html`<button class="bv-btn ghost" @click=${card.refresh}>Refresh</button>` : nothing}
      </div>
    </div>
    ${card.controls ? html`<div class="bv-cardBody">${card.controls}</div>` : nothing}
    <div id=${card.listId} aria-busy=${state?.is === 'loading'}>
      ${state || !card.invitation ? listContents(state, card.rows, card.tryAgain ?? card.refresh) : emptyList(card.invitation)}
    </div>
  </section>`;
}

function countLine<Reply>({ state, count, hint = '—' }: ListCard<Reply>) {
  if (!state) return hint;
  if (state.is === 'loaded') return count(state.reply);
  return state.is === 'loading' ? 'Loading…' : 'Failed to load';
}

/** The rows of a list, or what stands in their place while it loads and when it could not be loaded. */
export function listContents<Reply>(
  state: ListState<Reply> | undefined,
  rows: (reply: Reply) => unknown,
  tryAgain?: () => unknown,
) {
  if (!state) return nothing;
  if (state.is === 'failed') return failedLoad(state.reason, tryAgain);
  const reply = state.is === 'loaded' ? state.reply : state.earlier;
  return reply === undefined ? loadingList() : rows(reply);
}

export const loadingList = (text = 'Loading…') =>
  html`<div class="bv-cardBody">
    <span class="bv-skeleton">${text}</span><span class="bv-skeleton"></span><span class="bv-skeleton"></span>
  </div>`;

export const failedLoad = (reason: string, tryAgain?: () => unknown) =>
  html`<div class="bv-cardBody">
    <div class="bv-note bad">
      <p role="alert">${reason}</p>
      ${tryAgain ? html`<button type="button" class="bv-btn" @click=${() => tryAgain()}>Try again</button>` : nothing}
    </div>
  </div>`;

/** `nextStep` is the button or link that would fill the list. */
export const emptyList = (text: string, nextStep?: unknown) =>
  html`<div class="bv-empty">
    <p>${text}</p>
    ${nextStep}
  </div>`;

/** What the list is narrowed to, in words. */
export const setChips = (chips: readonly (readonly [name: string, value: string])[]) =>
  chips.length === 0
    ? nothing
    : html`<p class="bv-chips">${chips.map(([name, value]) => html`<span>${name}: <b>${value}</b></span>`)}</p>`;
