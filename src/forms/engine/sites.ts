import { learnCompany } from '../../runtime/me.ts';
import { getStoredToken } from '../../runtime/session.ts';
import { apiData } from '../../runtime/request.ts';
import { changeStoredList, readStoredRecords } from '../../runtime/stored.ts';
import { write } from '../../ui/by-id.ts';
import { launchedSite } from '../library/here.ts';

/** The device's own site list: the only one there is without a signal. */
interface StoredSiteEntry {
  name?: string;
  id?: string | number;
  lat?: number;
  lng?: number;
}

const sitesKey = 'sitesData';

/** The form begins with it, also after a reset. */
const launched = launchedSite();

const storedSites = () => readStoredRecords<StoredSiteEntry>(sitesKey);

/** Fills the picker in stored order. What is chosen already stays chosen. */
function loadSites(picker: HTMLSelectElement, chosen = picker.value) {
  picker.length = 1;
  for (const { name, id } of storedSites()) {
    const value = String(name || id || '');
    picker.add(new Option(value || 'Site', value, value !== '' && value === launched));
  }
  picker.value = chosen;
  if (picker.selectedIndex < 0) picker.selectedIndex = 0;
}

/** The device's sites at once, the company's when they have come. Only then is an empty list worth a word. */
export async function offerSites(pickers: NodeListOf<HTMLSelectElement>) {
  for (const picker of pickers) loadSites(picker, picker.value || launched);
  await keepCompanySites();
  for (const picker of pickers) {
    loadSites(picker);
    if (picker.length === 1) write(`${picker.id}-hint`, 'No sites yet. Sign in online to get them.');
  }
}

interface BackendSite {
  id?: number | string;
  site_id?: string;
  site_name?: string;
  name?: string;
  lat?: number;
  lng?: number;
}

/** Adds the company's sites to the device's list, for this form and for the next one that opens offline. */
async function keepCompanySites(): Promise<void> {
  if (!getStoredToken()) return;
  const listing = apiData<{ sites?: BackendSite[] }>('/api/sites/list', { patience: 15_000 }).catch(() => null);
  const [reply] = await Promise.all([listing, learnCompany()]);
  if (!Array.isArray(reply?.sites)) return;
  const stored = storedSites();
  const known = new Set(stored.map(({ name, id }) => String(name || id)));
  const added = reply.sites
    .map(({ id, site_id, site_name, name, lat, lng }) => ({ name: site_name || name, id: site_id ?? id, lat, lng }))
    .filter(({ name }) => name && !known.has(name));
  if (added.length > 0) changeStoredList(sitesKey, (known) => [...known, ...added]);
}
