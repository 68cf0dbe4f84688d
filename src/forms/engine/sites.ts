import { learnCompany } from '../../runtime/me.ts';
import { getStoredToken } from '../../runtime/session.ts';
import { apiData, reasonOf } from '../../runtime/request.ts';
import { changeStoredList, readStoredRecords } from '../../runtime/stored.ts';
import { safeArray } from '../../runtime/text.ts';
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

const pickers = () => document.querySelectorAll<HTMLSelectElement>('select[data-sites]');

/** The device's sites at once, the company's when they have come. */
export function offerSites() {
  for (const picker of pickers()) loadSites(picker, picker.value || launched);
  return askForSites();
}

let haveCome = false;

/** Hardly a form can be submitted without its site. So an empty list says why, and a failed one is asked for again. */
export async function askForSites() {
  if (haveCome) return;
  const missing = await whyNoneCome();
  for (const picker of pickers()) {
    const wasEmpty = picker.length === 1;
    loadSites(picker);
    if (wasEmpty) write(`${picker.id}-hint`, picker.length === 1 ? missing : 'From your company’s site list.');
  }
}

async function whyNoneCome() {
  if (!getStoredToken()) return 'No sites yet. Sign in online to get them.';
  try {
    await keepCompanySites();
    haveCome = true;
    return 'Your company has no sites yet.';
  } catch (error) {
    return `The sites could not be loaded. "Sync" asks for them again. ${reasonOf(error)}`;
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
  const listing = apiData<{ sites?: unknown } | null>('/api/sites/list', {
    patience: 15_000,
    succeedsBy: 'no denial',
    otherwise: 'The backend gave no list.',
  });
  const [reply] = await Promise.all([listing, learnCompany()]);
  const stored = storedSites();
  const known = new Set(stored.map(({ name, id }) => String(name || id)));
  const added = safeArray<BackendSite>(reply?.sites)
    .map(({ id, site_id, site_name, name, lat, lng }) => ({ name: site_name || name, id: site_id ?? id, lat, lng }))
    .filter(({ name }) => name && !known.has(name));
  if (added.length > 0) changeStoredList(sitesKey, (known) => [...known, ...added]);
}
