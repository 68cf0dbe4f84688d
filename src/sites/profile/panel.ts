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

const activityEvent = 'brontavel:site-activity';

/** The timelines show everybody's changes: in sight they load anew at once, else when they are next shown. */
export const refreshActivity = () => void dispatchEvent(new Event(activityEvent));
export const whenActivityChanges = (refresh: () => void) => addEventListener(activityEvent, refresh);
