import { byId, write } from '../../ui/by-id.ts';
import { currentSite, nameSite } from '../../ui/hub-site.ts';

/** Reads the hub's site anew and names it on the page. */
export function showCurrentSite() {
  const site = currentSite();
  nameSite(site);
  write('siteId', site || '—');
  write('setSite', site ? 'Change it in the Safety Hub' : 'Set one in the Safety Hub');
  byId('setSite').hidden = window !== top;
  return site;
}
