import { html, nothing, render } from 'lit-html';
import { styleMap } from 'lit-html/directives/style-map.js';
import { changeStoredList, readStored, readStoredRecords, writeStored } from '../runtime/stored.ts';
import { byId, input, write } from '../ui/by-id.ts';
import { askYesNo, tell } from '../ui/dialogs.ts';
import { menu } from '../ui/menu.ts';
import { asSubfolder, getAllJobsAndFoldersStructured, jobFoldersKey, stateIn, withFolder } from './job-folders.ts';
import { questions } from './message.ts';
import { coloursOf, packFrom, type VaultFolder } from './pack.ts';

/** The folder tree. What is selected in it is what the list shows and where uploads go. */

const packKey = 'vaultFolders';
const notStored = 'Not saved: this device has no room left.';
const loadFolders = () => packFrom(readStoredRecords<VaultFolder>(packKey));

let SITE_PACK = loadFolders();
let activeMain = '';
let activeSub: string | undefined;
let onSelection = () => {};

export const selectedMainFolder = () => activeMain;
const inferIsoFromMain = (main: string) => SITE_PACK.find(({ id }) => id === main)?.iso ?? '';

export function startTree(refreshFiles: () => void) {
  onSelection = refreshFiles;
  selectFirst();
}

const selectFirst = () => select(SITE_PACK[0]?.id ?? '');

function select(main: string, sub?: string) {
  [activeMain, activeSub] = [main, sub];
  buildTree();
  applyFolderSelection();
}

function applyFolderSelection() {
  const path = activeSub ? `${activeMain}/${activeSub}` : activeMain;
  input('folderPath').value = path;
  input('isoCategory').value = inferIsoFromMain(activeMain);
  onSelection();
}

/** On a phone the tree stands above the files, and makes room for them once the choice is complete. */
function selectLast(main: string, sub: string) {
  select(main, sub);
  if (!matchMedia('(max-width: 980px)').matches) return;
  byId<HTMLDetailsElement>('pack').open = false;
  byId('pack').querySelector('summary')!.focus();
}

function buildTree() {
  write('folderCount', SITE_PACK.length);
  render(
    html`<ul role="list">
      ${SITE_PACK.map(mainFolder)}
    </ul>`,
    byId('tree'),
  );
  buildBreadcrumbs();
}

function mainFolder(folder: VaultFolder) {
  const { id, icon, iso, sub } = folder;
  const isActive = id === activeMain;
  const subfolder = (title: string) =>
    html`<li>
      <button
        type="button"
        class="bv-textButton"
        aria-current=${title === activeSub ? 'true' : nothing}
        @click=${() => selectLast(id, title)}
      >
        ${title}
      </button>
    </li>`;
  return html`<li>
    <div class="main ${isActive ? 'active' : ''}" @contextmenu=${openFolderMenu}>
      <button type="button" class="bv-textButton" aria-expanded=${isActive} @click=${() => select(id)}>
        <span class="icon" style=${styleMap(coloursOf(folder))} aria-hidden="true">${icon}</span>
        <span class="title"><b>${id}</b><span class="bv-meta">${iso || 'General'}</span></span>
        <span aria-hidden="true">${isActive ? '−' : '+'}</span>
      </button>
      ${menu(`Folder menu: ${id}`, [
        { label: 'Change Color', run: () => changeColours(folder) },
        { label: 'Rename', run: () => rename(folder) },
        { label: 'Properties', run: async () => (await questions())?.openPropsModal(folder) },
        { label: 'Delete', isDestructive: true, run: () => deleteFolder(folder) },
      ])}
    </div>
    ${
      isActive
        ? html`<ul class="sub" role="list">
            ${sub.map(subfolder)}
          </ul>`
        : nothing
    }
  </li>`;
}

function openFolderMenu(event: Event) {
  event.preventDefault();
  (event.currentTarget as Element).querySelector<HTMLElement>('.bv-menu > [aria-expanded="false"]')?.click();
}

function buildBreadcrumbs() {
  const crumb = (title: string, choose: () => unknown, isLast = false) =>
    html`<button type="button" aria-current=${isLast ? 'location' : nothing} @click=${choose}>${title}</button>`;
  render(
    [
      crumb('Site Pack', () => SITE_PACK.length > 0 && selectFirst()),
      activeMain && crumb(activeMain, () => select(activeMain), !activeSub),
      activeSub && crumb(activeSub, () => select(activeMain, activeSub), true),
    ],
    byId('crumbs'),
  );
}

/** Puts the changed folder, or none, in the place of that one. The selection follows it. */
function persistFolders(folder: VaultFolder, changed?: VaultFolder) {
  const { id } = folder;
  const alike = (pack: VaultFolder[]) => pack.filter((other) => other.id === id);
  // An older pack may hold two folders of one title.
  const place = alike(SITE_PACK).indexOf(folder);
  let pack = SITE_PACK;
  function replace(stored: VaultFolder[]) {
    const folders = packFrom(stored);
    const meant = alike(folders)[place];
    return (pack = folders.flatMap((other) => (other === meant ? (changed ?? []) : other)));
  }
  if (!changeStoredList(packKey, replace)) return void tell(notStored);
  SITE_PACK = packFrom(pack);
  if (id !== activeMain || changed?.id === id) buildTree();
  else if (changed) select(changed.id, activeSub);
  else selectFirst();
}

async function changeColours(folder: VaultFolder) {
  const colours = await (await questions())?.askColours(folder);
  if (colours) persistFolders(folder, { ...folder, ...colours });
}

async function rename(folder: VaultFolder) {
  const id = await (await questions())?.askName(folder, SITE_PACK);
  if (id) persistFolders(folder, { ...folder, id });
}

async function deleteFolder(folder: VaultFolder) {
  if (await askYesNo('Delete this folder?', { about: folder.id, verb: 'Delete folder', isDestructive: true }))
    persistFolders(folder);
}

const readJobFolders = () => stateIn(readStored(jobFoldersKey));

export async function createNewFolder() {
  const known = readJobFolders();
  if (!known) return tell('The job folders stored on this device cannot be read, so none can be added.');
  const answers = await (await questions())?.askJobFolder(known.folders[0]?.jobNumber || 'BV-00001');
  if (!answers) return;
  const [jobNumber, name] = [answers.jobNumber.trim(), answers.name.trim()];
  const state = withFolder(readJobFolders() ?? known, jobNumber, name);
  if (!writeStored(jobFoldersKey, JSON.stringify(state))) return tell(notStored);
  SITE_PACK = loadFolders();
  selectLast(jobNumber, asSubfolder(name));
}

export function renderAllJobFoldersStructured() {
  const groups = getAllJobsAndFoldersStructured(readJobFolders() ?? { folders: [], sites: [] });
  const job = ({ jobNumber, label, folders }: (typeof groups.Tender)[number]) =>
    html`<p><b>${jobNumber}</b> ${label}</p>
      <ul class="sub" role="list">
        ${folders.map(
          ({ path, name }) =>
            html`<li>
              <button type="button" class="bv-textButton" @click=${() => selectLast(jobNumber, asSubfolder(name))}>
                ${path}
              </button>
            </li>`,
        )}
      </ul>`;
  render(
    html`<div class="jobNumbers">
      <h3>Job numbers</h3>
      ${Object.entries(groups).map(
        ([title, jobs]) =>
          html`<section aria-label=${title}>
            <h4>${title}</h4>
            ${jobs.length > 0 ? jobs.map(job) : html`<p class="bv-meta">None yet.</p>`}
          </section>`,
      )}
      <button type="button" class="bv-btn small" @click=${buildTree}>Back to the pack</button>
    </div>`,
    byId('tree'),
  );
}
