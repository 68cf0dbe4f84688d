import { inAddress } from '../runtime/page.ts';
import { readStored } from '../runtime/stored.ts';

/** The site of the safety hub: its header names the one that the module in its frame works on. */

/** All windows share it, and only "Apply" and "Clear" in the hub's header change it. */
export const currentSiteKey = 'brontavel_site_id';

/** What a module begins with. A link may name another site than the applied one. */
export const currentSite = () => inAddress('site_id') || readStored(currentSiteKey);

/** What a module says whose site can become another than the one that it began with. */
export const nameSite = (site: string) => void (document.documentElement.dataset.site = site);
