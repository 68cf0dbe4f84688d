import type { SiteRecord } from '../record.ts';
import type { SitesMap } from './map.ts';

export const page = {
  companyId: '',
  sites: [] as SiteRecord[],
  selectedId: '',
  map: undefined as SitesMap | undefined,
};

export const selectedSite = () => page.sites.find(({ id }) => String(id) === page.selectedId);

export const byId = <T extends HTMLElement = HTMLElement>(id: string) => document.getElementById(id) as T;
export const input = (id: string) => byId<HTMLInputElement>(id);
export const reasonOf = (error: unknown) => (error instanceof Error ? error.message : String(error));
