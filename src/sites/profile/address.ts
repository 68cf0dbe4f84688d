/**
 * The page address holds what is open: tab, sub-tabs, filters and the place scrolled to.
 * It is the one place where they are kept, so a reload or a sent link shows the same view,
 * and a list cannot disagree with its filter.
 */

export const stateKeys = [
  'tab',
  'scroll',
  'safety_subtab',
  'comm_subtab',
  'rams_filter',
  'toolbox_filter',
  'permits_filter',
  'incidents_filter',
  'alerts_filter',
  'op_filter',
  'op_q',
  'visits_date',
  'visits_filter',
  'plant_filter',
] as const;

export type StateKey = (typeof stateKeys)[number];
export type SiteProfileUrlState = Record<StateKey, string>;

export function getUrlState(): SiteProfileUrlState {
  const query = new URLSearchParams(location.search);
  return Object.fromEntries(stateKeys.map((key) => [key, query.get(key)?.trim() ?? ''])) as SiteProfileUrlState;
}

/** Replaces the address without a step in the browser's history. An empty value removes its key. */
export function setUrlState(patch: Partial<Record<StateKey, string | null>>) {
  const query = new URLSearchParams(location.search);
  for (const [key, value] of Object.entries(patch)) {
    if (value?.trim()) query.set(key, value);
    else query.delete(key);
  }
  history.replaceState(history.state, '', `${location.pathname}?${query}`);
}

/** The filter that the address asks for, when the list has such a filter. */
export function filterInAddress(key: StateKey, filters: readonly string[]): string {
  const wanted = getUrlState()[key];
  return filters.includes(wanted) ? wanted : 'all';
}
