import { byId, write } from '../../ui/by-id.ts';
import { currentSite } from '../current-site.ts';

/** Reads the hub's site anew and names it on the page. */
export function showCurrentSite() {
  const site = currentSite();
  write('siteId', site || '—');
  byId('setSite').hidden = Boolean(site) || window !== top;
  return site;
}
