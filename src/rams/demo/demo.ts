import { wireActions } from '../../ui/actions.ts';
import { byId, input, write } from '../../ui/by-id.ts';
import { utcDay } from '../../ui/dates.ts';
import { askYesNo, tell } from '../../ui/dialogs.ts';
import {
  aiSuggestFromSite,
  aiSuggestFromWorkType,
  downloadAsHTML,
  forgetRams,
  generateAddendum,
  generateCPP,
  generateRAMS,
  openEditor,
  printDoc,
  refreshAddendumPicker,
  refreshCppSites,
  saveGenerated,
  showChecks,
} from './generators.ts';
import {
  deviceIsFull,
  forgetEverything,
  keepDefaultsAtFirst,
  keepTemplateTexts,
  templateTexts,
  whenVaultChanges,
} from './store.ts';

/** The demonstration's frame: five pages behind one address, and the buttons that lead into them. */

const pages: Record<string, [heading: string, subline: string, refresh?: () => unknown]> = {
  rams: [
    'AI RAMS Builder',
    'Drop drawings & contract docs into the vault, select a site, answer a few questions, and Brontavel generates full Risk Assessment + Method Statement pack.',
  ],
  addendum: [
    'Addendum to Existing RAMS',
    'Create controlled addendums when the design/method changes - versioned and auditable.',
    refreshAddendumPicker,
  ],
  cpp: [
    'Construction Phase Plan',
    'Build a CPP from your vault docs and project inputs - ISO and CDM aligned (demo).',
    refreshCppSites,
  ],
  vault: [
    'ISO Vault',
    'Secure folder system with versioning, permissions, approvals & audit logs (demo storage).',
    showVault,
  ],
  admin: [
    'Admin Panel (Templates & ISO)',
    'Edit templates, risk libraries, ISO folder presets, accreditation packs, and security settings (demo).',
    loadAdmin,
  ],
};

const entries = document.querySelectorAll<HTMLElement>('[data-section]');

function markCurrent(key: string) {
  for (const entry of entries) entry.setAttribute('aria-current', entry.dataset.section === key ? 'page' : 'false');
}

function showPage(wanted: string) {
  const key = Object.hasOwn(pages, wanted) ? wanted : 'rams';
  const [heading, subline, refresh] = pages[key]!;
  write('bvPageHeading', heading);
  write('bvPageSubtitle', subline);
  for (const name of Object.keys(pages)) byId(`${name}Page`).hidden = name !== key;
  markCurrent(key);
  scrollTo(0, 0);
  return refresh?.();
}

async function showVault() {
  (await import('./vault.ts')).showVault();
}

function loadAdmin() {
  for (const [id, text] of Object.entries(templateTexts())) input(id).value = text;
  write('adminStatus', 'Loaded.');
}

function saveAdmin() {
  const isKept = keepTemplateTexts({
    ppe: input('ppe').value,
    plant: input('plant').value,
    emergency: input('emergency').value,
  });
  write('adminStatus', isKept ? 'Saved.' : deviceIsFull);
}

/** The tree follows the preset whenever the vault is shown. */
const applyIsoPreset = () => tell('ISO preset applied (demo). Folder tree updated.');

async function resetDemo() {
  if (!(await askYesNo('Reset demo data (vault + templates)?', { verb: 'Reset', isDestructive: true }))) return;
  forgetEverything();
  loadAdmin();
  forgetRams();
}

const panels = () => import('./panels.ts');

const actions = {
  generateRAMS,
  generateAddendum,
  generateCPP,
  saveRams: () => saveGenerated('rams'),
  saveAddendum: () => saveGenerated('addendum'),
  saveCpp: () => saveGenerated('cpp'),
  printDoc,
  downloadAsHTML,
  openEditor,
  shareLink: async () => (await panels()).shareLink(),
  openAIAssistant: async () => (await panels()).openAIAssistant(),
  openSecurity: async () => (await panels()).openSecurity(),
  openUpload: async () => (await import('./intake.ts')).openUpload(),
  loadAdmin,
  saveAdmin,
  resetDemo,
  signOut: () => tell('Demo: sign out'),
};

/** Documents, dialogs, the vault and the sanitiser are fetched when first needed, and by then the signal may be gone. */
const telling = (action: () => unknown) => async () => {
  try {
    await action();
  } catch (error) {
    console.error(error);
    await tell('This could not be done. Check your signal, reload the page and try again.');
  }
};

wireActions(
  document.body,
  Object.fromEntries(Object.entries(actions).map(([name, action]) => [name, { run: telling(action) }])),
);
for (const entry of entries)
  entry.addEventListener(
    'click',
    telling(() => showPage(entry.dataset.section!)),
  );
byId('siteSelect').addEventListener('change', aiSuggestFromSite);
byId('workType').addEventListener('change', aiSuggestFromWorkType);
byId('isoPreset').addEventListener('change', applyIsoPreset);
whenVaultChanges(refreshAddendumPicker);

input('addDate').value = utcDay(new Date());
input('isoPreset').value = 'default';
keepDefaultsAtFirst();
markCurrent('rams');
loadAdmin();
aiSuggestFromSite();
showChecks(
  'Upload drawings and contract docs. Brontavel will flag missing permits, temporary works, lifting plans and confined space.',
);
refreshAddendumPicker();
refreshCppSites();
