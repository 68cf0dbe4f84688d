import type { Page } from '@playwright/test';
import { sitesOf } from '../../local/areas/sites/records.ts';
import type { Reach } from '../../local/store.ts';
import { smallPicture } from '../files.ts';

/** A site on which the demonstration has no records. Gives its job code. */
export const ownSite = (demo: Reach) =>
  sitesOf(demo).add({ ...sitesOf(demo).all()[0]!, site_id: 'T-1', site_name: 'Test Yard' }).site_id;

export const applySite = (page: Page, site: string) =>
  page.addInitScript((code) => localStorage.setItem('brontavel_site_id', code), site);

export const photo = smallPicture('edge.png');
