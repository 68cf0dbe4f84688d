/*
 * Holds the older sites page's shared state and finds the selected site by id.
 */
import type { SiteRecord } from '../records.ts';
import type { SitesMap } from './map.ts';

export const page = {
  companyId: '',
  sites: [] as SiteRecord[],
  selectedId: '',
  map: undefined as SitesMap | undefined,
};

export const selectedSite = () => page.sites.find(({ id }) => String(id) === page.selectedId);
