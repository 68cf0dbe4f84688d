/** A row of tabs, as `components/Tabs.astro` draws it: each tab has a `data-key` and names its panel in `aria-controls`. */

const tabsOf = (row: HTMLElement) => [...row.querySelectorAll<HTMLElement>('[role="tab"]')];
const panelOf = (tab: HTMLElement) => document.getElementById(tab.getAttribute('aria-controls') ?? '');

/** Marks the tab and shows its panel. A key that an edited address made up leads to the first tab. Returns the key shown. */
export function showTab(row: HTMLElement, key: string): string {
  const tabs = tabsOf(row);
  const chosen = tabs.find((tab) => tab.dataset.key === key) ?? tabs[0]!;
  for (const tab of tabs) {
    tab.setAttribute('aria-selected', String(tab === chosen));
    tab.tabIndex = tab === chosen ? 0 : -1;
    const panel = panelOf(tab);
    // Tabs that filter one list share its panel.
    if (panel) panel.hidden = panel !== panelOf(chosen);
  }
  panelOf(chosen)?.setAttribute('aria-labelledby', chosen.id);
  bringIntoRow(chosen, row);
  return chosen.dataset.key ?? '';
}

/** The row may be wider than the screen. Only the row may move, not the page. */
function bringIntoRow(tab: HTMLElement, row: HTMLElement) {
  const [shown, wanted] = [row.getBoundingClientRect(), tab.getBoundingClientRect()];
  row.scrollLeft += wanted.left + wanted.width / 2 - shown.left - shown.width / 2;
}

/** Presses, and the keys that a row of tabs answers to. */
export function wireTabs(row: HTMLElement, onChosen: (key: string) => unknown = () => {}) {
  const choose = (tab?: HTMLElement | null) => tab && onChosen(showTab(row, tab.dataset.key ?? ''));
  row.addEventListener('click', ({ target }) => choose((target as Element).closest<HTMLElement>('[role="tab"]')));
  row.addEventListener('keydown', (event) => {
    const tabs = tabsOf(row).filter((tab) => tab.offsetParent);
    const position = tabs.findIndex((tab) => tab.getAttribute('aria-selected') === 'true');
    const next = { ArrowRight: position + 1, ArrowLeft: position - 1, Home: 0, End: -1 }[event.key];
    if (next === undefined) return;
    event.preventDefault();
    const tab = tabs.at(next % tabs.length);
    tab?.focus({ preventScroll: true });
    choose(tab);
  });
}
