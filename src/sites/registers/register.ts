import { html, nothing, render } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { whileBusy } from '../../ui/busy.ts';
import { toast } from '../../ui/toast.ts';
import { filterInAddress, setUrlState, type StateKey } from '../profile/address.ts';
import { refreshDashboard } from '../profile/dashboard.ts';
import { emptyList, listCard } from '../profile/list-card.ts';
import { type ListState, type Panel, recordList, refreshActivity } from '../profile/panels.ts';
import {
  apiFetch,
  asText,
  openRecordRef,
  reasonOf,
  setPanelToast,
  siteContext,
  withQuery,
} from '../profile/services.ts';
import { asBody, askForChange, type Change, Stop } from './changes.ts';
import type { EntryText, RegisterItem } from './entries.ts';
import { statusBadge } from './entries.ts';
import { openSignPageOf, type Signable, signatureList } from './signatures.ts';

/**
 * One register of a site: a list with a filter, and buttons that change its entries.
 * RAMS, toolbox talks, permits, incidents, alerts and plant each describe theirs; this draws and runs them all.
 */
export interface Register<Item extends RegisterItem> {
  /** Its name in requests: /api/rams/register. */
  path: string;
  heading?: { title: string; caption: string };
  title: string;
  /** The place that the page address can scroll to. */
  id: string;
  /** The ids of the message line, the count line and the list begin with it. */
  prefix: string;
  filter: {
    key: StateKey;
    selectId?: string;
    options: Readonly<Record<string, string>>;
    /** Where it is given, the list is filtered here and not by the backend. */
    matches?: (item: Item, filter: string) => boolean;
  };
  limit: number;
  emptyText: string;
  missingRef: string;
  folder: { label: string; open: () => unknown };
  /** The backend's counters in the count line, each with its word. */
  counters?: Readonly<Record<string, string>>;
  entryText: (item: Item) => EntryText;
  create: Change<undefined>;
  viewLabel: string;
  buttons: readonly EntryButton<Item>[];
  /** For entries that people sign. */
  signable?: Signable;
}

/** Changes the entry, or shows what has become of its signatures. */
export type EntryButton<Item> = Change<Item> | SignaturesButton<Item>;

interface SignaturesButton<Item> {
  label: string;
  isRare?: boolean;
  shows: 'signatures' | 'sign page';
  isWanted?: (item: Item) => boolean;
}

interface Reply<Item> {
  items?: Item[];
  counters?: Record<string, unknown>;
}

export const mountRegister =
  <Item extends RegisterItem>(register: Register<Item>) =>
  (container: HTMLElement): Panel => {
    const { filter, prefix, path, missingRef, signable } = register;
    const toastId = `${prefix}Toast`;
    const signatures = signable && signatureList(path, signable, () => draw());
    let state: ListState<Reply<Item>> | undefined;
    let last: { filter: string; reply: Reply<Item> } | undefined;

    const chosenFilter = () => filterInAddress(filter.key, Object.keys(filter.options));
    const shown = ({ items = [] }: Reply<Item>) =>
      filter.matches ? items.filter((item) => filter.matches!(item, chosenFilter())) : items;

    const loadList = recordList(
      async () => {
        const query: Record<string, string | number> = { ...siteContext() };
        if (!filter.matches) query.filter = chosenFilter();
        query.limit = register.limit;
        const reply = await apiFetch<Reply<Item>>(withQuery(`/api/${path}/register`, query));
        void refreshDashboard();
        return reply;
      },
      (next) => {
        state = next;
        if (next.is === 'loaded') last = { filter: chosenFilter(), reply: next.reply };
        // While the same list is loaded again it stays, and with it the place that somebody has scrolled to.
        if (next.is === 'loading' && last?.filter === chosenFilter()) state = { is: 'loading', earlier: last.reply };
        draw();
      },
    );

    /** Says how it went, also to somebody who has scrolled past the message line. */
    const say = (text: string, ok = true) => {
      setPanelToast(toastId, text, ok);
      const line = document.getElementById(toastId);
      const { top, bottom } = line!.getBoundingClientRect();
      if (top < 0 || bottom > innerHeight) toast({ title: text, tone: ok ? 'good' : 'bad', ms: ok ? 4000 : 8000 });
    };

    async function make<Of extends Item | undefined>(change: Change<Of>, item: Of, button: HTMLButtonElement) {
      setPanelToast(toastId, '');
      try {
        const ref = asText(item?.ref);
        if (item && !ref) throw new Stop(change.missingRef ?? missingRef);
        const names = item ? { ref } : contextOrStop();
        const answers = await askForChange(change, item);
        if (!answers) return;
        const reply = await whileBusy(button, change.progress, () => send(change, { ...names, ...answers }));
        say(typeof change.done === 'string' ? change.done : change.done(reply));
      } catch (error) {
        return say(error instanceof Stop ? error.message : `${change.failure} ${reasonOf(error)}`, false);
      }
      if (!item && signable?.isClearedByNew) signatures?.clear();
      const { reloads = ['list', 'activity'] } = change;
      if (reloads.includes('list')) await loadList(true);
      if (reloads.includes('activity')) await refreshActivity();
    }

    const send = ({ path: last, progress }: Change<never>, fields: object) => {
      setPanelToast(toastId, progress);
      return apiFetch(`/api/${path}/register/${last}`, { method: 'POST', body: asBody(fields) });
    };

    const buttonOf = (item: Item, button: EntryButton<Item>) => {
      if ('shows' in button && button.isWanted?.(item) === false) return nothing;
      const press = ({ currentTarget }: Event) =>
        'shows' in button ? show(button.shows, item) : make(button, item, currentTarget as HTMLButtonElement);
      return html`<button class="bv-btn small ${button.isRare ? 'rare' : ''}" @click=${press}>${button.label}</button>`;
    };

    async function show(what: 'signatures' | 'sign page', item: Item) {
      if (!signable || !asText(item.ref)) return say(missingRef, false);
      if (what === 'signatures') return signatures?.show(item);
      try {
        await openSignPageOf(path, signable.type, item);
      } catch (error) {
        say(`Could not open sign page: ${reasonOf(error)}`, false);
      }
    }

    const entry = (item: Item) => {
      const { title, status, facts, progress } = register.entryText(item);
      return html`<article class="entry">
        <div class="bv-row">
          <h3>${title}</h3>
          ${statusBadge(status)}
        </div>
        ${facts.map((line) => html`<p class="bv-meta">${line.join(' · ')}</p>`)}
        ${
          progress?.of
            ? html`<progress
                class="bv-progress ${progress.done >= progress.of ? 'good' : ''}"
                max=${progress.of}
                value=${progress.done}
                aria-hidden="true"
              ></progress>`
            : nothing
        }
        <div class="buttons">
          <button class="bv-btn small" @click=${() => openRecordRef(item.ref)}>${register.viewLabel}</button>
          ${register.buttons.map((button) => buttonOf(item, button))}
          <button class="bv-btn small more" aria-expanded="false" @click=${showRareButtons}>More</button>
        </div>
      </article>`;
    };

    const count = (reply: Reply<Item>) => {
      const counters = Object.entries(register.counters ?? {})
        .map(([name, word]) => [asText(reply.counters?.[name]), word])
        .filter(([number]) => number);
      return [`${shown(reply).length} item(s)`, ...counters.map((parts) => parts.join(' '))].join(' · ');
    };

    const rows = (reply: Reply<Item>) => {
      const items = shown(reply);
      return items.length === 0 ? emptyList(register.emptyText) : repeat(items, (item) => item.ref, entry);
    };

    const changeFilter = ({ target }: Event) => {
      setUrlState({ [filter.key]: (target as HTMLSelectElement).value });
      void loadList(true);
    };

    const create = ({ currentTarget }: Event) => make(register.create, undefined, currentTarget as HTMLButtonElement);

    function draw() {
      const { heading, folder } = register;
      const wanted = chosenFilter();
      render(
        html`${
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
          count,
          rows,
          refresh: () => loadList(true),
          buttons: html`<button class="bv-btn primary" @click=${create}>${register.create.label}</button>
            <button class="bv-btn" @click=${folder.open}>${folder.label}</button>`,
          controls: html`<div class="bv-filters">
              <label>
                Filter
                <select class="bv-select" id=${filter.selectId ?? filter.key} .value=${wanted} @change=${changeFilter}>
                  ${Object.entries(filter.options).map(
                    ([key, label]) => html`<option value=${key} ?selected=${key === wanted}>${label}</option>`,
                  )}
                </select>
              </label>
            </div>
            <p class="bv-note" id=${toastId} role="status"></p>`,
        })}
        ${signatures?.view()}`,
        container,
      );
    }

    draw();
    return { load: loadList };
  };

function showRareButtons({ currentTarget }: Event) {
  const button = currentTarget as HTMLButtonElement;
  const isOpen = button.closest('.entry')!.classList.toggle('open');
  button.setAttribute('aria-expanded', String(isOpen));
}

function contextOrStop() {
  try {
    return siteContext();
  } catch (error) {
    throw new Stop(reasonOf(error));
  }
}
