import { getUrlState, setUrlState, type StateKey } from './address.ts';
import { commercialSubTabs, safetySubTabs, type Tab, tabs } from './outline.ts';
import { loadPanel } from './panels.ts';
import { site } from './services.ts';

/** The tabs and the two rows of sub-tabs. Each row keeps its choice in the page address. */

type Entry = Omit<Tab, 'intro'>;

interface Row {
  /** The row's tabs have the ids `{id}-{key}`, their panels `{id}-{key}-panel`. */
  id: string;
  stateKey: StateKey;
  entries: readonly Entry[];
  chosen: Entry;
}

const row = (id: string, stateKey: StateKey, entries: readonly Entry[]): Row => ({
  id,
  stateKey,
  entries,
  chosen: entries[0]!,
});
const main = row('tab', 'tab', tabs);
const safety = row('safety', 'safety_subtab', safetySubTabs);
const commercial = row('commercial', 'comm_subtab', commercialSubTabs);

declare global {
  interface Window {
    __BV_showTab?: ShowTab;
    __BV_showSafetySubtab?: ShowTab;
    __BV_showCommercialSubtab?: ShowTab;
  }
}

type ShowTab = (key: string, writesAddress?: boolean) => Promise<void>;

/** A key that an edited address made up leads to the first tab. */
function choose(row: Row, key: string) {
  row.chosen = row.entries.find((entry) => entry.key === key) ?? row.entries[0]!;
  for (const entry of row.entries) {
    const isChosen = entry === row.chosen;
    const tab = document.getElementById(`${row.id}-${entry.key}`);
    tab?.setAttribute('aria-selected', String(isChosen));
    tab?.setAttribute('tabindex', isChosen ? '0' : '-1');
    if (isChosen && tab) bringIntoRow(tab);
    const panel = document.getElementById(`${row.id}-${entry.key}-panel`);
    if (panel) panel.hidden = !isChosen;
  }
  if (row === main) document.body.dataset.tab = row.chosen.key;
}

/** On a phone the row is wider than the screen. Only the row may move, not the page. */
function bringIntoRow(tab: HTMLElement) {
  const row = tab.parentElement!;
  const [shown, wanted] = [row.getBoundingClientRect(), tab.getBoundingClientRect()];
  row.scrollLeft += wanted.left + wanted.width / 2 - shown.left - shown.width / 2;
}

const shower =
  (row: Row): ShowTab =>
  async (key, writesAddress = true) => {
    choose(row, key);
    if (writesAddress) setUrlState({ [row.stateKey]: row.chosen.key });
    await loadShown();
  };

/** Opens the tabs that the page address names. */
export function showChosen() {
  const state = getUrlState();
  for (const row of [main, safety, commercial]) choose(row, state[row.stateKey]);
}

const panelsShown = () =>
  ({ safety: safety.chosen, commercial: commercial.chosen })[main.chosen.key]?.panels ?? main.chosen.panels ?? [];

/** Loads what is in sight. Panels whose records are there already ask again only when forced. */
export async function loadShown(force = false) {
  if (site.isStarting) return;
  await Promise.all(panelsShown().map((panel) => loadPanel(panel, force)));
}

/** Clicks, and the arrow keys that a row of tabs answers to. */
function wire(row: Row): ShowTab {
  const show = shower(row);
  const list = document.getElementById(`${row.id}-tabs`);
  list?.addEventListener('click', ({ target }) => {
    const key = (target as Element).closest<HTMLElement>('[role="tab"]')?.dataset.key;
    if (key) void show(key);
  });
  list?.addEventListener('keydown', (event) => {
    const position = row.entries.indexOf(row.chosen);
    const end = row.entries.length - 1;
    const next = { ArrowRight: position + 1, ArrowLeft: position - 1, Home: 0, End: end }[event.key];
    if (next === undefined) return;
    event.preventDefault();
    void show(row.entries.at(next > end ? 0 : next)!.key);
    document.getElementById(`${row.id}-${row.chosen.key}`)?.focus();
  });
  return show;
}

export const initTabs = () => void (window.__BV_showTab = wire(main));
export const initSafetySubTabs = () => void (window.__BV_showSafetySubtab = wire(safety));
export const initCommercialSubTabs = () => void (window.__BV_showCommercialSubtab = wire(commercial));
