import { learnCompany } from '../../runtime/me.ts';
import { getStoredToken } from '../../runtime/session.ts';
import { apiData, reasonOf } from '../../runtime/request.ts';
import { safeArray } from '../../runtime/text.ts';
import { write } from '../../ui/by-id.ts';
import { type CompanySite, keepSites, storedSites } from '../../ui/device-sites.ts';
import { launchedSite } from '../library/here.ts';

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

async function keepCompanySites(): Promise<void> {
  const listing = apiData<{ sites?: unknown } | null>('/api/sites/list', {
    patience: 15_000,
    succeedsBy: 'no denial',
    otherwise: 'The backend gave no list.',
  });
  const [reply] = await Promise.all([listing, learnCompany()]);
  keepSites(safeArray<CompanySite>(reply?.sites));
}
