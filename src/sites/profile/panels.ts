import { html, render } from 'lit-html';

/**
 * How the contents of the site profile's tabs are loaded.
 *
 * The page itself holds an empty container for each panel: `<div data-panel="rams">`. A panel is a module
 * that is fetched when its tab is first shown. It exports `mount`, which draws the panel's frame into the
 * container (cards of the kit, with the ids that the address can scroll to) and returns its `load`.
 *
 * - `load()` is called each time the tab is shown and does nothing when the records are there already;
 *   `load(true)` always asks the backend. `recordList` gives both.
 * - Filters live in the page address (`address.ts`). `load` takes its filter from there and shows it in the
 *   panel's select; a change of the select writes the address with `setUrlState` and calls `load(true)`.
 *   Tiles and links write the address too and then call `load(true)`, so a panel needs nothing else to follow them.
 * - After a change that others show too: `refreshDashboard()` (`dashboard.ts`) and `refreshActivity()`. They never throw.
 */
export interface Panel {
  load(force?: boolean): Promise<void>;
}

export interface PanelModule {
  mount(container: HTMLElement): Panel;
}

export type PanelName =
  | 'recent'
  | 'operatives'
  | 'inductions'
  | 'visitors'
  | 'rams'
  | 'toolbox'
  | 'permits'
  | 'incidents'
  | 'alerts'
  | 'plant'
  | 'subcontractors'
  | 'earlyWarnings'
  | 'technicalQueries'
  | 'activity';

const modules: Record<PanelName, () => Promise<PanelModule>> = {
  recent: () => import('./activity.ts'),
  activity: () => import('./activity.ts'),
  operatives: () => import('./operatives.ts'),
  subcontractors: () => import('./subcontractors.ts'),
  inductions: () => import('./inductions.ts'),
  visitors: () => import('./visitors.ts'),
  rams: () => import('../registers/rams.ts'),
  toolbox: () => import('../registers/toolbox.ts'),
  permits: () => import('../registers/permits.ts'),
  incidents: () => import('../registers/incidents.ts'),
  alerts: () => import('../registers/alerts.ts'),
  plant: () => import('../registers/plant.ts'),
  earlyWarnings: () => import('./reports.ts'),
  technicalQueries: () => import('./reports.ts'),
};

const mounted = new Map<PanelName, Promise<Panel>>();
const outdated = new Set<PanelName>();

const containerOf = (name: PanelName) => document.querySelector<HTMLElement>(`[data-panel="${name}"]`);

/** Draws the panel if it is not there yet, and loads its records. Never throws: a panel shows its own failures. */
export async function loadPanel(name: PanelName, force = false) {
  const container = containerOf(name);
  if (!container) return;
  let panel = mounted.get(name);
  if (!panel) {
    panel = modules[name]().then(({ mount }) => {
      container.replaceChildren();
      return mount(container);
    });
    mounted.set(name, panel);
  }
  try {
    const { load } = await panel;
    const isOutdated = outdated.delete(name);
    await load(force || isOutdated);
  } catch (error) {
    console.error(error);
    mounted.delete(name);
    showMissingModule(name, container);
  }
}

/** The panel's script did not arrive, as happens on a weak signal. */
function showMissingModule(name: PanelName, container: HTMLElement) {
  container.replaceChildren();
  const frame = document.createElement('div');
  container.append(frame);
  render(
    html`<div class="bv-note bad" role="alert">
      Failed to load. Check your signal.
      <button class="bv-btn" @click=${() => loadPanel(name, true)}>Try again</button>
    </div>`,
    frame,
  );
}

const isShown = (name: PanelName) => Boolean(containerOf(name)?.getClientRects().length);

/** Loads the panel anew: now when it is in sight, else when it is next shown. */
async function refreshPanel(name: PanelName) {
  outdated.add(name);
  if (isShown(name)) await loadPanel(name);
}

export const refreshActivity = async () => void (await Promise.all([refreshPanel('recent'), refreshPanel('activity')]));
