import { getFileIcon } from '../../../src/drive/records.ts';

/** The folders that every site begins with, and which paper belongs in which. */

const administration = '1.0 SITE ADMINISTRATION';
const safety = '2.0 HEALTH & SAFETY (ISO 45001)';
const quality = '3.0 QUALITY ASSURANCE (ISO 9001)';
const commercial = '9.0 COMMERCIAL & CONTRACTUAL';

interface Home {
  folder: string;
  /** Words in a file's name that tell its type. */
  words?: RegExp;
  /** An auditor expects to find something here. */
  isKey?: boolean;
}

const homes = {
  toolbox: { folder: `${safety}/Toolbox Talks`, words: /\b(toolbox|tbt)\b/, isKey: true },
  rams: { folder: `${safety}/RAMS`, words: /\b(rams|method statement|risk assessment)\b/, isKey: true },
  permit: { folder: `${safety}/Permits`, words: /\bpermits?\b/, isKey: true },
  incident: { folder: `${safety}/Incidents`, words: /\b(incident|accident|near miss)\b/ },
  itp: { folder: `${quality}/ITPs`, words: /\bitp\b/, isKey: true },
  ncr: { folder: `${quality}/NCRs`, words: /\bncr\b/ },
  plant: { folder: 'Plant & Equipment', words: /\b(loler|puwer)\b/, isKey: true },
  inspection: { folder: `${safety}/Inspections`, words: /\binspections?\b/, isKey: true },
  training: { folder: `${administration}/Competence`, words: /\b(cscs|cpcs|smsts|first aid|training)\b/, isKey: true },
  report: { folder: `${administration}/Reports`, words: /\bmonthly report\b/ },
  induction: { folder: 'Inductions', words: /\binductions?\b/, isKey: true },
  invoice: { folder: `${commercial}/Invoices`, words: /\binvoice\b/ },
  delivery: { folder: `${commercial}/Delivery Notes`, words: /\b(delivery|pod)\b/ },
  variation: { folder: `${commercial}/Variations`, words: /\bvariation\b/ },
  drawing: { folder: 'DRAWINGS', words: /\b(drawing|dwg)\b/, isKey: true },
  handover: { folder: '10.0 FINAL DOCUMENTATION/Handover Pack' },
  photo: { folder: 'Photos' },
  video: { folder: 'Videos' },
} satisfies Record<string, Home>;

export type DocType = keyof typeof homes;

const allHomes: Home[] = Object.values(homes);

export const packFolders = allHomes.map(({ folder }) => folder);
export const keyFolders = allHomes.filter(({ isKey }) => isKey).map(({ folder }) => folder);
/** Prices, margins and claims. */
export const commercialFolder = commercial;
export const jobPacksFolder = 'Job Packs';
export const ramsUploadsFolder = 'RAMS uploads';

const inWords = (name: string) => name.toLowerCase().replace(/[^a-z0-9]+/g, ' ');

export const folderByWords = (name: string) => allHomes.find(({ words }) => words?.test(inWords(name)))?.folder;

/** For a file that lies in no folder of the pack, a picture's ending is telling enough. */
export const folderByName = (name: string) =>
  folderByWords(name) ?? (getFileIcon(name) === 'IMG' ? homes.photo.folder : undefined);

/** People type the document type, so any text may come. */
export function folderOfType(docType: string): string {
  const key = docType.trim().toLowerCase();
  return Object.hasOwn(homes, key) ? homes[key as DocType].folder : (folderByWords(key) ?? 'Unsorted');
}
