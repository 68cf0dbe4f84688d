import { html, render } from 'lit-html';
import { type Panel, type PanelModule, whenActivityChanges } from './panel.ts';

const modules = {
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
} satisfies Record<string, () => Promise<PanelModule>>;
export type PanelName = keyof typeof modules;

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

whenActivityChanges(() => {
  void refreshPanel('recent');
  void refreshPanel('activity');
});
