import { asText } from '../../../src/runtime/text.ts';
import type { SiteMeta, SiteRecord } from '../../../src/sites/records.ts';
import { type AskedByUser, found } from '../../area.ts';
import { companies } from '../../people.ts';
import { kind, type Reach, type Saved, type Store } from '../../store.ts';

export interface SavedSite extends Omit<SiteRecord, 'id'> {
  site_name: string;
  site_id: string;
  meta: SiteMeta;
  archived?: boolean;
  /** Forms that waited on a phone still have the name that the site had then. */
  former_names?: string[];
  assigned?: { contract_manager_uid: string | null; site_manager_uid: string | null };
}

export const sitesOf = kind<SavedSite>('sites');

/** The site that the path names. */
export const siteAsked = (asked: AskedByUser) => found(sitesOf(asked).get(asked.params.id!), 'Site');

/** A site in the shape that the platform's console reads. */
export const consoleSite = (store: Store, site: Saved<SavedSite>) => ({
  id: site.id,
  name: site.site_name,
  code: site.site_id,
  company_id: site.company_id,
  company_name: companies(store).first({ company_id: site.company_id })?.company_name,
  location: site.address,
});

export const withFormerName = (site: SavedSite, changes: Partial<SavedSite>): Partial<SavedSite> =>
  changes.site_name === undefined || changes.site_name === site.site_name
    ? changes
    : { ...changes, former_names: [...(site.former_names ?? []), site.site_name] };

export const currentSites = (reach: Reach) => sitesOf(reach).all(({ archived }) => !archived);

export const siteNamed = (reach: Reach, site_id: unknown) =>
  found(sitesOf(reach).first({ site_id: asText(site_id) }), 'Site');

/** What a message or a list across all sites calls one: by its number too, where another has the same name. */
export function nameApart(reach: Reach, site_id: string) {
  const name = sitesOf(reach).first({ site_id })?.site_name ?? '';
  return name && sitesOf(reach).all({ site_name: name }).length > 1 ? `${name} (${site_id})` : name;
}
