import { getUrlState, setUrlState, type StateKey } from './address.ts';
import { commercialSubTabs, safetySubTabs, type Tab, tabs } from './outline.ts';
import { loadPanel } from './panels.ts';
import { site } from './services.ts';

/** The tabs and the two rows of sub-tabs. Each row remembers its choice in the page address. */

interface Row {
  /** Id of the row; its tabs are `{row}-{key}`, their panels `{row}-{key}-panel`. */
  id: string;
  stateKey: StateKey;
  entries: readonly Omit<Tab, 'intro'>[];
}

const rows = {
  main: { id: 'tab', stateKey: 'tab', entries: tabs },
  safety: { id: 'safety', stateKey: 'safety_subtab', entries: safetySubTabs },
  commercial: { id: 'commercial', stateKey: 'comm_subtab', entries: commercialSubTabs },
} as const satisfies Record<string, Row>;

type RowName = keyof typeof rows;

declare global {
  interface Window {
    __BV_showTab?: (key: string, writesAddress?: boolean) => Promise<void>;
    __BV_showSafetySubtab?: (key: string, writesAddress?: boolean) => Promise<void>;
    __BV_showCommercialSubtab?: (key: string, writesAddress?: boolean) => Promise<void>;
  }
}

/** The entry with that key; a key that an edited address made up leads to the first. */
const entryOf = (row: Row, key: string) => row.entries.find((entry) => entry.key === key) ?? row.entries[0]!;

function mark(row: Row, key: string) {
  for (const entry of row.entries) {
    const isChosen = entry.key === key;
    const tab = document.getElementById(`${row.id}-${entry.key}`);
    tab?.setAttribute('aria-selected', String(isChosen));
    tab?.setAttribute('tabindex', isChosen ? '0' : '-1');
    if (isChosen) tab?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    const panel = document.getElementById(`${row.id}-${entry.key}-panel`);
    if (panel) panel.hidden = !isChosen;
  }
}

async function show(name: RowName, key: string, writesAddress = true) {
  const row: Row = rows[name];
  const entry = entryOf(row, key);
  mark(row, entry.key);
  if (name === 'main') document.body.dataset.tab = entry.key;
  if (writesAddress) setUrlState({ [row.stateKey]: entry.key });
  await loadShown();
}

export const showTab = (key: string, writesAddress?: boolean) => show('main', key, writesAddress);
export const showSafetySubtab = (key: string, writesAddress?: boolean) => show('safety', key, writesAddress);
export const showCommercialSubtab = (key: string, writesAddress?: boolean) => show('commercial', key, writesAddress);

/** The panels in sight, as the address says. */
function panelsShown() {
  const state = getUrlState();
  const tab = entryOf(rows.main, document.body.dataset.tab ?? state.tab);
  if (tab.key === 'safety') return entryOf(rows.safety, state.safety_subtab).panels ?? [];
  return tab.panels ?? [];
}

/** Loads what is in sight. Panels whose records are there already ask again only when forced. */
export async function loadShown(force = false) {
  if (site.isStarting) return;
  await Promise.all(panelsShown().map((panel) => loadPanel(panel, force)));
}

/** Clicks, and the arrow keys that a row of tabs answers to. */
function wire(name: RowName) {
  const row: Row = rows[name];
  const list = document.getElementById(`${row.id}-tabs`);
  list?.addEventListener('click', ({ target }) => {
    const key = (target as Element).closest<HTMLElement>('[role="tab"]')?.dataset.key;
    if (key) void show(name, key);
  });
  list?.addEventListener('keydown', (event) => {
    const position = row.entries.findIndex(({ key }) => key === (event.target as HTMLElement).dataset.key);
    const last = row.entries.length - 1;
    const next = { ArrowRight: position + 1, ArrowLeft: position - 1, Home: 0, End: last }[event.key];
    if (next === undefined) return;
    event.preventDefault();
    const { key } = row.entries.at(next > last ? 0 : next)!;
    document.getElementById(`${row.id}-${key}`)?.focus();
    void show(name, key);
  });
}

export function initTabs() {
  wire('main');
  window.__BV_showTab = showTab;
}

export function initSafetySubTabs() {
  wire('safety');
  window.__BV_showSafetySubtab = showSafetySubtab;
}

export function initCommercialSubTabs() {
  wire('commercial');
  window.__BV_showCommercialSubtab = showCommercialSubtab;
}
