import { safeArray } from '../runtime/text.ts';

/** Folders made for a job number. They are known to this device only and never join the pack. */

export interface JobNumberFolder {
  path: string;
  siteId: string;
  jobNumber: string;
  name: string;
}

export interface JobFolderState {
  folders: JobNumberFolder[];
  sites: { id?: string; name?: string; siteNo?: string; tenderNo?: string }[];
}

export const jobFoldersKey = 'voziduvizo_demo_sites';

/** Undefined when the text cannot be read: it must not be written over then. */
export function stateIn(stored: string): JobFolderState | undefined {
  try {
    const state = JSON.parse(stored || '{}');
    const records = (list: unknown) => safeArray(list).filter(Boolean);
    return { ...state, folders: records(state.folders), sites: records(state.sites) };
  } catch {
    return undefined;
  }
}

export const asSubfolder = (name = '') => name.replace(/\s+/g, '_');

const siteOf = ({ sites }: JobFolderState, jobNumber: string) =>
  sites.find(({ siteNo, tenderNo }) => siteNo === jobNumber || tenderNo === jobNumber);

export function withFolder(state: JobFolderState, jobNumber: string, name: string): JobFolderState {
  const path = `AI-ROOT/${jobNumber}_${asSubfolder(name)}`;
  return {
    ...state,
    folders: [...state.folders, { path, siteId: siteOf(state, jobNumber)?.id ?? '', jobNumber, name }],
  };
}

/** The word, not the letters: "Delivery Notes" is no live site. */
const isLive = ({ path }: JobNumberFolder) => /(^|[^a-z])live([^a-z]|$)/i.test(path);

export function getAllJobsAndFoldersStructured(state: JobFolderState) {
  const byJobNumber = (folders: JobNumberFolder[]) =>
    [...new Set(folders.map(({ jobNumber }) => jobNumber))].map((jobNumber) => {
      const own = folders.filter((folder) => folder.jobNumber === jobNumber);
      return { jobNumber, label: own[0]!.name || siteOf(state, jobNumber)?.name || '', folders: own };
    });
  return {
    'Live sites': byJobNumber(state.folders.filter(isLive)),
    Tender: byJobNumber(state.folders.filter((folder) => !isLive(folder))),
  };
}
