import { learnCompany } from '../../runtime/me.ts';
import { getStoredToken } from '../../runtime/session.ts';
import { apiData, reasonOf } from '../../runtime/request.ts';
import { changeStoredList } from '../../runtime/stored.ts';
import { safeArray } from '../../runtime/text.ts';
import { write } from '../../ui/by-id.ts';
import { launchedSite, sitesKey, type StoredSite, storedSites } from '../library/here.ts';

/** The form begins with it, also after a reset. */
const launched = launchedSite();

/** Fills the picker in stored order. What is chosen already stays chosen, also under a new name. */
function loadSites(picker: HTMLSelectElement, chosen = picker.value) {
  const chosenId = picker.selectedOptions[0]?.dataset.id;
  picker.length = 1;
  for (const { id, name } of storedSites()) {
    const option = new Option(name || 'Site', name, name !== '' && name === launched);
    option.dataset.id = id;
    picker.add(option);
  }
  const renamed = chosenId && [...picker.options].find(({ dataset }) => dataset.id === chosenId);
  picker.value = renamed ? renamed.value : chosen;
  if (picker.selectedIndex < 0) picker.selectedIndex = 0;
}

const pickers = () => document.querySelectorAll<HTMLSelectElement>('select[data-sites]');

/** The device's sites at once, the company's when they have come. */
export function offerSites() {
  for (const picker of pickers()) loadSites(picker, picker.value || launched);
  return askForSites();
}

/** Hardly a form can be submitted without its site. So an empty list says why, and "Sync" asks again. */
export async function askForSites() {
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

/** Brings the company's sites into the device's list, for this form and for the next one that opens offline. */
async function keepCompanySites(): Promise<void> {
  const listing = apiData<{ sites?: unknown } | null>('/api/sites/list', {
    patience: 15_000,
    succeedsBy: 'no denial',
    otherwise: 'The backend gave no list.',
  });
  const [reply] = await Promise.all([listing, learnCompany()]);
  const listed = safeArray<BackendSite>(reply?.sites)
    .map(({ id, site_id, site_name, name, lat, lng }) => ({ name: site_name || name, id: site_id ?? id, lat, lng }))
    .filter(({ name }) => name);
  // A site that was renamed takes the place of its former self. What only this device knows stays.
  const latestOf = (known: Partial<StoredSite>) =>
    listed.find(({ id }) => id && String(id) === String(known.id)) ??
    listed.find(({ name }) => name === known.name) ??
    known;
  if (listed.length > 0)
    changeStoredList<Partial<StoredSite>>(sitesKey, (known) => [...new Set([...known.map(latestOf), ...listed])]);
}
