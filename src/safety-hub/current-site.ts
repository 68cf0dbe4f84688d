import { readStored } from '../runtime/stored.ts';

/** The shells' site bar writes it, and each module reads it when it loads. */
export const currentSiteKey = 'brontavel_site_id';

export const currentSite = () => readStored(currentSiteKey);
