import { html, nothing } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { asText } from '../../runtime/text.ts';
import { emptyList, listCard } from '../../ui/list-card.ts';
import { type ListState } from '../../ui/record-list.ts';
import { openRecordRef } from '../profile/requests.ts';
import type { EntryButton, Register, RegisterItem, RegisterReply } from './definition.ts';
import { statusBadge } from './entries.ts';

/** How a register looks. */

interface Shown<Item extends RegisterItem> {
  register: Register<Item>;
  filter: string;
  state: ListState<RegisterReply<Item>> | undefined;
  /** What the user does with it. */
  on: {
    create(button: HTMLButtonElement): unknown;
    press(button: EntryButton<Item>, item: Item, element: HTMLButtonElement): unknown;
    filter(value: string): unknown;
    refresh(): unknown;
  };
}

type Press = Event & { currentTarget: HTMLButtonElement };

export function registerView<Item extends RegisterItem>(shown: Shown<Item>) {
  const { register, state, on } = shown;
  const { heading, folder, prefix } = register;
  return html`${
    heading
      ? html`<div>
          <h2>${heading.title}</h2>
          <p class="bv-meta">${heading.caption}</p>
        </div>`
      : nothing
  }
  ${listCard({
    id: register.id,
    title: register.title,
    metaId: `${prefix}Meta`,
    listId: `${prefix}List`,
    state,
    count: (reply) => countLine(shown, reply),
    rows: (reply) => entries(shown, reply),
    refresh: on.refresh,
    buttons: html`<button class="bv-btn primary" @click=${(event: Press) => on.create(event.currentTarget)}>
        ${register.create.label}
      </button>
      <button class="bv-btn" @click=${folder.open}>${folder.label}</button>`,
    controls: html`${filterSelect(shown)}
      <p class="bv-note" id="${prefix}Toast" role="status"></p>`,
  })}`;
}

const filterSelect = <Item extends RegisterItem>({ register, filter: chosen, on }: Shown<Item>) => {
  const { key, selectId = key, options } = register.filter;
  const change = ({ target }: Event) => on.filter((target as HTMLSelectElement).value);
  return html`<div class="bv-filters">
    <label class="registerFilter">
      Filter
      <select class="bv-select" id=${selectId} .value=${chosen} @change=${change}>
        ${Object.entries(options).map(
          ([value, label]) => html`<option value=${value} ?selected=${value === chosen}>${label}</option>`,
        )}
      </select>
    </label>
  </div>`;
};

function itemsShown<Item extends RegisterItem>({ register, filter }: Shown<Item>, { items = [] }: RegisterReply<Item>) {
  const { matches } = register.filter;
  return matches ? items.filter((item) => matches(item, filter)) : items;
}

function countLine<Item extends RegisterItem>(shown: Shown<Item>, reply: RegisterReply<Item>) {
  const counters = Object.entries(shown.register.counters ?? {})
    .map(([name, word]) => [asText(reply.counters?.[name]), word])
    .filter(([number]) => number);
  return [`${itemsShown(shown, reply).length} item(s)`, ...counters.map((parts) => parts.join(' '))].join(' · ');
}

function entries<Item extends RegisterItem>(shown: Shown<Item>, reply: RegisterReply<Item>) {
  const items = itemsShown(shown, reply);
  if (items.length === 0) return emptyList(shown.register.emptyText);
  return repeat(
    items,
    (item, position) => item.ref || position,
    (item) => entry(shown, item),
  );
}

function entry<Item extends RegisterItem>({ register, on }: Shown<Item>, item: Item) {
  const { title, status, facts, progress } = register.entryText(item);
  const buttons = register.buttons.filter((button) => !('shows' in button) || button.isWanted?.(item) !== false);
  return html`<article class="entry">
    <div class="bv-row">
      <h3>${title}</h3>
      ${statusBadge(status)}
    </div>
    ${facts.map((line) => html`<p class="bv-meta">${line.join(' · ')}</p>`)} ${progress?.of ? bar(progress) : nothing}
    <div class="buttons">
      <button class="bv-btn small" @click=${() => openRecordRef(item.ref)}>${register.viewLabel}</button>
      ${repeat(
        buttons,
        ({ label }) => label,
        (button) =>
          html`<button
            class="bv-btn small ${button.isRare ? 'rare' : ''}"
            @click=${(event: Press) => on.press(button, item, event.currentTarget)}
          >
            ${button.label}
          </button>`,
      )}
      <button class="bv-btn small more" aria-expanded="false" @click=${showRareButtons}>More</button>
    </div>
  </article>`;
}

/** The counts above it say the same to those who cannot see it. */
const bar = ({ done, of }: { done: number; of: number }) =>
  html`<progress
    class="bv-progress ${done >= of ? 'good' : ''}"
    max=${of}
    value=${done}
    aria-hidden="true"
  ></progress>`;

function showRareButtons({ currentTarget: button }: Press) {
  const isOpen = button.closest('.entry')!.classList.toggle('open');
  button.setAttribute('aria-expanded', String(isOpen));
  button.textContent = isOpen ? 'Less' : 'More';
}
