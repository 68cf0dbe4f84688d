/*
 * Keeps the company and site that the drive works in, and the site chooser that changes them.
 * initMe fills both from the signed-in user; after that a choice passes through
 * applySiteSelection, which copies it from the select into the shared context and redraws the
 * scope line. Other modules get copies of that context and report back through noteListed which
 * site the listing on screen belongs to.
 */
import { companyIdOf, type MeRecord, signedInUser } from '../runtime/me.ts';
import { asText, firstText, safeArray } from '../runtime/text.ts';
import { byId, input, write } from '../ui/by-id.ts';
import { offerSites } from '../ui/site-chooser.ts';
import { currentFolder, linked } from './browser.ts';
import { say } from './message.ts';
import { type DriveScope, withinSite } from './records.ts';
import type { DrivePlace } from './requests.ts';

/** Whose files the drive shows: the signed-in user's company, or one of that user's sites. Never what a link claims. */

const KESTRELBOX_CTX: DriveScope = { companyId: '', siteId: '', siteName: '' };
const siteList = byId<HTMLSelectElement>('site');
let sites: ReturnType<typeof sitesOf> = [];
/**
 * Undefined until a first listing is reported; an empty string means that the whole company was
 * listed.
 */
let listedSite: string | undefined;

/**
 * A copy, so that a request under way keeps the scope it began with when another site is chosen.
 */
export const currentSiteScope = (): DriveScope => ({ ...KESTRELBOX_CTX });
export const currentCompanyId = () => KESTRELBOX_CTX.companyId;
export const placeOf = ({ siteId, siteName }: DriveScope): DrivePlace => ({ site_id: siteId, site_name: siteName });

/** Says so when it is too early to send anything. */
export function isConnected() {
  if (!currentCompanyId()) say('Connecting… try again in a moment', 'bad');
  return Boolean(currentCompanyId());
}

/**
 * Entries without a site_id are dropped, since an empty value in the chooser stands for the whole
 * company. The separate id serves to find the user's active site.
 */
const sitesOf = (me: MeRecord | null) =>
  safeArray<NonNullable<MeRecord['sites']>[number]>(me?.sites)
    .map((site) => ({
      id: firstText(site.id, site.site_pk, site.sitePk),
      site_id: asText(site.site_id),
      site_name: firstText(site.site_name, site.siteName),
    }))
    .filter(({ site_id }) => site_id);

export const labelOf = ({ siteId, siteName }: Omit<DriveScope, 'companyId'>) =>
  siteName ? `${siteId} — ${siteName}` : siteId;

export async function initMe() {
  const me = await signedInUser();
  KESTRELBOX_CTX.companyId = input('company').value = companyIdOf(me);
  sites = sitesOf(me);
  // The options must exist before chooseSite runs, because a select takes no value that it has no
  // option for.
  offerSites(siteList, sites, {
    none: 'All company files',
    value: ({ site_id }) => site_id,
    label: ({ site_id: siteId, site_name: siteName }) => labelOf({ siteId, siteName }),
  });
  siteList.disabled = sites.length === 0;
  byId('noSites').hidden = sites.length > 0;

  const active = firstText(me?.active_site_id, me?.active_site_pk, me?.activeSiteId);
  const linkedSite = sites.find(({ site_id }) => site_id === linked('site_id'));
  if (me && linked('site_id') && !linkedSite) return refuseLinkedSite();
  // A linked site goes before the active one. The test of active keeps an empty id from matching a
  // site that has none.
  chooseSite((linkedSite ?? sites.find(({ id }) => active && id === active))?.site_id ?? '');
}

/** Its folder must not be looked for in another place: what is meant for the site would be filed there. */
function refuseLinkedSite() {
  write('notYours', `Site ${linked('site_id')} is not one of your sites.`);
  byId('notYours').hidden = false;
  input('currentFolder').value = '';
  chooseSite('');
}

/**
 * Setting the value from script fires no change event, so followChoice does not run and the
 * selection has to be applied here.
 */
export function chooseSite(siteId: string) {
  siteList.value = siteId;
  applySiteSelection();
}

function applySiteSelection() {
  // Read back from the select, not from the caller: an id without an option comes out empty and so
  // means the company.
  KESTRELBOX_CTX.siteId = siteList.value;
  KESTRELBOX_CTX.siteName = sites.find(({ site_id }) => site_id === siteList.value)?.site_name ?? '';
  renderScope();
}

export function noteListed({ siteId }: DriveScope) {
  listedSite = siteId;
  renderScope();
}

function renderScope() {
  const { companyId, siteId, siteName } = KESTRELBOX_CTX;
  const scope = siteId ? `Site (${labelOf({ siteId, siteName })})` : 'Company';
  write('scope', `Scope: ${companyId ? scope : 'Loading…'}`);
  // Shows the notice while the listing on screen belongs to another site than the one chosen.
  byId('notListed').hidden = listedSite === undefined || listedSite === siteId;
}

/**
 * The folder as it stood in the company's view and as it was cut for a site, so that going back
 * can restore it.
 */
let shortened: { from: string; to: string } | undefined;

/** Seen from the company a folder begins with its site's, which must not be looked for inside a site. */
function followChoice() {
  byId('notYours').hidden = true;
  const folder = currentFolder();
  // The context still holds the former choice here, which is why applySiteSelection comes last.
  // Leaving the company with "2001-Survey/Plans" puts "Plans" in the box when 2001 is the site
  // named Survey. Returning to the company restores the long form, unless the box has been changed
  // since.
  if (!KESTRELBOX_CTX.siteId) {
    const seenFromSites = sites.map((site) => withinSite(folder, { siteId: site.site_id, siteName: site.site_name }));
    shortened = { from: folder, to: seenFromSites.find((seen) => seen !== folder) ?? folder };
    input('currentFolder').value = shortened.to;
  } else if (!siteList.value && folder === shortened?.to) input('currentFolder').value = shortened.from;
  applySiteSelection();
}

siteList.addEventListener('change', followChoice);
