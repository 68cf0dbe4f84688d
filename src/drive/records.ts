import { asText } from '../runtime/text.ts';

/**
 * A storage path begins at the storage root: the company, then a site's folder, then that site's folders.
 * A relative folder begins at the company's folder or, where a site is given, at the site's.
 */

export interface DriveItem {
  name: string;
  path: string;
  updated?: string;
  /** Files only. */
  size?: number;
}

export interface DriveListing {
  root?: string;
  folders: DriveItem[];
  files: DriveItem[];
}

/** Without a site id it is the whole company. */
export interface DriveScope {
  companyId: string;
  siteId: string;
  siteName: string;
}

export interface DriveSyncStatus {
  ok?: boolean;
  gcs_enabled?: boolean;
  gcs_exists?: boolean;
}

export interface DriveLinksResult {
  related?: { path?: string; matches?: string[] }[];
  scanned?: number;
  wanted?: { date?: string; variation?: string; pod?: string };
}

/** Folders are typed and come in links: none may lead out of the place where it begins. */
const segmentsOf = (path: unknown) =>
  asText(path)
    .split(/[/\\]/)
    .filter((segment) => !['', '.', '..'].includes(segment.trim()));

export const cleanFolder = (folder: unknown) => segmentsOf(folder).join('/');
export const nameOfPath = (path: unknown) => segmentsOf(path).at(-1) ?? '';
export const folderOfPath = (path: unknown) => segmentsOf(path).slice(0, -1).join('/');

/** Each folder on the way to this one, itself included. */
export const crumbsOf = (folder: string) =>
  segmentsOf(folder).map((name, position, all) => ({ name, folder: all.slice(0, position + 1).join('/') }));

export function relativeFolderOf(path: string, scope: DriveScope): string {
  const segments = segmentsOf(path);
  if (segments[0]?.toLowerCase() === scope.companyId.toLowerCase()) segments.shift();
  return withinSite(segments.join('/'), scope);
}

type Site = Omit<DriveScope, 'companyId'>;

/** A slash in a site's number or name would begin another folder. */
const asFolderName = (text: string) => text.replace(/[/\\]/g, '-');

/** A folder of the company as it is seen from a site. One that lies outside the site stays as it is. */
export function withinSite(folder: string, site: Site): string {
  const [whole, within] = [cleanFolder(folder), withoutSiteFolder(folder, site)];
  // The site may have been renamed since the page learnt its name.
  const hasFormerName = site.siteId && within === whole && whole.startsWith(`${asFolderName(site.siteId)}-`);
  return hasFormerName ? segmentsOf(whole).slice(1).join('/') : within;
}

/**
 * Whoever types a folder of a site may begin with the site's own. Only its whole name counts: "2001-Survey" may be a
 * folder in the site 2001.
 */
export function withoutSiteFolder(folder: string, { siteId, siteName }: Site): string {
  const segments = segmentsOf(folder);
  const name = `${siteId}-${siteName}`;
  const siteFolder = [segmentsOf(name), [asFolderName(name)]].find((own) =>
    own.every((segment, position) => segments[position] === segment),
  );
  return segments.slice(siteId ? siteFolder?.length : 0).join('/');
}

/** In milliseconds: a large drawing may take its time, at 10 KB a second, without counting as lost. */
export const patienceFor = (file: { size: number }) => 300_000 + Math.ceil(file.size / 10);

export const extensionOf = (name: string) => name.split('.').at(-1)!.toLowerCase();

const fileTypes = {
  IMG: ['jpg', 'jpeg', 'png', 'gif', 'heic', 'webp'],
  PDF: ['pdf'],
  DOC: ['doc', 'docx'],
  XLS: ['xls', 'xlsx'],
  ZIP: ['zip', 'rar', '7z'],
  VID: ['mp4', 'mov', 'avi'],
};

export const getFileIcon = (name: string) =>
  Object.entries(fileTypes).find(([, extensions]) => extensions.includes(extensionOf(name)))?.[0] ?? 'FILE';

export interface JobPack {
  job_name: string;
  site_name: string;
  status: string;
  link: string;
}

export interface JobPackFile {
  name: string;
  folder: string;
  path: string;
}
