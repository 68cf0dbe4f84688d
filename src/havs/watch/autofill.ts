import { ApiError } from '../../runtime/request.ts';
import { readStored, writeStored } from '../../runtime/stored.ts';
import { asText } from '../../runtime/text.ts';
import { input } from '../../ui/by-id.ts';
import { askWhoIsCalling, havsData } from '../requests.ts';
import { show } from '../words.ts';
import { access, companyId, ingestKey, operativeEmail, siteReference } from './fields.ts';
import { log } from './log-panel.ts';

/** Fills in who is working and where. What somebody has typed, also while an answer was on its way, stays. */

const lastSiteStore = 'bv_lastSitePk';

export async function tryAutofillOperative() {
  // With an ingest key the phone is the crew's, and whoever signed in on it need not be the wearer.
  if (ingestKey() || (operativeEmail() && companyId())) return;
  try {
    const { email, company } = await askWhoIsCalling(access());
    if (email && !operativeEmail()) fill('operativeEmail', email, 'operative email');
    if (company && !companyId()) fill('companyId', company, 'company ID');
  } catch (error) {
    if (error instanceof ApiError && error.status === 401) log('Not logged in — operative autofill skipped');
  }
}

function fill(id: string, value: string, name: string) {
  input(id).value = value;
  log(`Auto-filled ${name}: ${value}`);
}

const showSite = () => show('siteBadge', `Site: ${siteReference() || '—'}`);

/** What the page itself put into the site field: the active site may be another by the next connect. */
let autofilledSite = '';

const isSiteTyped = () => !['', autofilledSite].includes(siteReference());

function rememberSite() {
  writeStored(lastSiteStore, siteReference());
  showSite();
}

export function siteWasTyped() {
  autofilledSite = '';
  rememberSite();
}

export async function tryAutofillSite() {
  if (isSiteTyped()) return showSite();
  const reply = await havsData<{ site_pk?: unknown }>('/api/sites/active', {}, access()).catch(() => undefined);
  if (isSiteTyped()) return;
  autofilledSite = input('sitePk').value = asText(reply?.site_pk) || siteReference() || readStored(lastSiteStore);
  rememberSite();
}
