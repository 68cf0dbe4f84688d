import type { SiteRecord } from '../records.ts';
import type { HubMap } from './map.ts';

/** What the parts of the sites hub have in common. */
export const hub = {
  companyId: '',
  /** The last list from the backend, unfiltered. */
  sites: [] as SiteRecord[],
  /** The selected site's id as text: a selection outlives every reload of the list. */
  selectedSiteId: '',
  /** The selected site's pin and ring fence are being changed on the map. */
  isEditing: false,
  /** Missing until the map's script has come, and for good when it has not. */
  map: undefined as HubMap | undefined,
};

export const isSelected = (site: SiteRecord) => String(site.id) === hub.selectedSiteId;
export const selectedSite = () => hub.sites.find(isSelected);
