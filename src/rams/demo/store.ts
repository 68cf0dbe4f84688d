import {
  changeStoredList,
  readStored,
  readStoredRecord,
  readStoredRecords,
  removeStored,
  writeStored,
} from '../../runtime/stored.ts';
import { newId } from '../../ui/new-id.ts';
import { forgetPicture, keepPicture } from '../../ui/picture-store.ts';
import { fileToDataURL } from '../../ui/pictures.ts';
import { ramsFolder } from './folders.ts';
import { ADMIN_DEFAULT, type TemplateTexts } from './rules.ts';

/** All that the demonstration keeps. None of it leaves the device. */

export interface DemoVaultItem {
  id: string;
  folderPath: string;
  type: 'file' | 'generated';
  name: string;
  createdAt: string;
  mime?: string;
  /** A reference into the picture store: one drawing would fill the local storage in which unsent inspections wait. */
  dataUrl?: string;
  docKind?: 'RAMS' | 'ADDENDUM' | 'CPP';
  contentHtml?: string;
  version?: string;
  siteId?: string;
}

type NewItem = Omit<DemoVaultItem, 'id' | 'createdAt'>;

const keys = { vault: 'bv_iso_vault_files_v1', folder: 'bv_iso_vault_active_folder', templates: 'bv_ai_rams_admin_v1' };

export const deviceIsFull =
  'Nothing was saved: this device has no room for it. Delete something from the vault and try again.';

export const loadVault = () => readStoredRecords<DemoVaultItem>(keys.vault) as DemoVaultItem[];
export const itemWithId = (id: string) => loadVault().find((item) => item.id === id);
export const itemsIn = (folder: string) => loadVault().filter(({ folderPath }) => folderPath === folder);
export const holdsSomething = (folder: string) => itemsIn(folder).length > 0;

const listeners: (() => void)[] = [];
export const whenVaultChanges = (redraw: () => void) => void listeners.push(redraw);
const tellOfChange = () => listeners.forEach((redraw) => redraw());

/** False when the device did not take the change; the vault is then as it was. */
function changeVault(change: (items: DemoVaultItem[]) => DemoVaultItem[]) {
  const isKept = changeStoredList(keys.vault, change);
  tellOfChange();
  return isKept;
}

export const addItems = (...added: NewItem[]) =>
  changeVault((items) => [
    ...items,
    ...added.map((item) => ({ id: newId('-'), ...item, createdAt: new Date().toISOString() })),
  ]);

/** Keeps all of the files or none, and throws what is to be told in that case. */
export async function addFiles(files: readonly File[], folderPath: string) {
  const kept: NewItem[] = [];
  const fail = (text: string) => () => Promise.reject(new Error(text));
  try {
    for (const file of files) {
      const content = await fileToDataURL(file).catch(fail(`Nothing was saved: ${file.name} could not be read.`));
      const dataUrl = await keepPicture(content).catch(fail(deviceIsFull));
      kept.push({ folderPath, type: 'file', name: file.name, mime: file.type, dataUrl });
    }
    if (!addItems(...kept)) throw new Error(deviceIsFull);
  } catch (error) {
    forgetFiles(kept);
    throw error;
  }
}

const forgetFiles = (items: readonly NewItem[]) => items.forEach(({ dataUrl }) => void forgetPicture(dataUrl));

export function deleteItem(item: DemoVaultItem) {
  if (changeVault((items) => items.filter(({ id }) => id !== item.id))) forgetFiles([item]);
}

export let activeFolder = readStored(keys.folder) || ramsFolder;

export function setActiveFolder(path: string) {
  activeFolder = path;
  writeStored(keys.folder, path);
  tellOfChange();
}

export function templateTexts(): TemplateTexts {
  const stored = readStoredRecord<TemplateTexts>(keys.templates);
  const text = (name: keyof TemplateTexts) => String(stored[name] ?? ADMIN_DEFAULT[name]);
  return { ppe: text('ppe'), plant: text('plant'), emergency: text('emergency') };
}

export const keepTemplateTexts = (texts: TemplateTexts) => writeStored(keys.templates, JSON.stringify(texts));

export function keepDefaultsAtFirst() {
  if (!readStored(keys.templates)) keepTemplateTexts(ADMIN_DEFAULT);
}

export function forgetEverything() {
  forgetFiles(loadVault());
  for (const key of Object.values(keys)) removeStored(key);
  activeFolder = ramsFolder;
  tellOfChange();
}
