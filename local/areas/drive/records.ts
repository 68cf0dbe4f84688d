import { extensionOf } from '../../../src/drive/records.ts';
import { fileAnswer, found, refuse } from '../../area.ts';
import { kind, type Reach, type Saved } from '../../store.ts';
import { sitesOf } from '../sites/records.ts';
import { type DocType, folderOfType } from './folders.ts';

/**
 * The drive's file store. Other areas file into it with `fileDocument`. Files move, and another may take their path: who
 * must hand out the same bytes later keeps their number.
 * A path is only ever compared with records and never reaches a disk, so none can lead outside.
 */

export interface DriveFile {
  /** The site's job code, or empty for the company's own folders. A site that is renamed keeps its files. */
  site: string;
  folder: string;
  name: string;
  size: number;
  updated: string;
  /** The number of its bytes in `store.bytes`. */
  content: number;
}

export const driveFiles = kind<DriveFile>('drive-files');

/** Which sites have been given their folders. */
export const folderPacks = kind<{ site_id: string; site_name: string; mirrored: boolean }>('folder_packs');

export interface Paper {
  /** The site's job code (`site_id`). Without one it goes into the company's own folders. */
  site?: string;
  /** Chooses the folder: "rams", "toolbox", "report", "video" … */
  docType?: DocType | (string & {});
  /** In place of a type: a folder below the site's or the company's. */
  folder?: string;
  /** With its ending. Nothing is ever overwritten: a second "Talk.txt" becomes "Talk (2).txt". */
  name: string;
  content: Uint8Array | string;
  updated?: string;
}

/** Files a document and gives its storage path, by which `/api/storage/download` hands it out. */
export function fileDocument(reach: Reach, paper: Paper): string {
  const { content, updated = new Date().toISOString() } = paper;
  const bytes = typeof content === 'string' ? Buffer.from(content) : content;
  const place = placeOf(reach, paper.site ?? '', paper.docType ? folderOfType(paper.docType) : (paper.folder ?? ''));
  if (place.folder.length > longestFolder) throw refuse(400, 'The folder’s path is too long');
  const name = freeName(reach, place, asFileName(paper.name));
  const file = { ...place, name, size: bytes.byteLength, updated, content: reach.store.bytes.keep(bytes) };
  return pathsOf(reach)(driveFiles(reach).add(file));
}

/** The file at a storage path. */
export function readDocument(reach: Reach, path: unknown) {
  const file = fileAt(reach, path);
  return { name: file.name, type: mediaTypeOf(file.name), content: reach.store.bytes.read(file.content) };
}

export const sendFile = ({ store }: Pick<Reach, 'store'>, { name, content }: Pick<DriveFile, 'name' | 'content'>) =>
  fileAnswer(store.bytes.read(content), mediaTypeOf(name), name);

export interface Place {
  site: string;
  folder: string;
}

const [longestName, longestFolder] = [200, 1000];

/** Paths become real ones where a handover pack is unpacked: there "..", "C:" or a null character would lead elsewhere. */
export function strictSegments(path: unknown): string[] {
  const segments = String(path ?? '').split(/[/\\]/);
  const leadsElsewhere = (segment: string) => /^([.\s]*\.[.\s]*|[a-z]:)$|[\p{Cc}\p{Cs}]/iu.test(segment);
  if (segments.some(leadsElsewhere)) throw refuse(400, 'Invalid path');
  return segments.filter((segment) => segment.trim());
}

const asSegment = (text: string) => text.replace(/[/\\\p{Cc}\p{Cs}]/gu, '-').trim();

/** Whatever a file was called, it gets a name under which it can be fetched and packed. */
export function asFileName(given: string) {
  const name = asSegment(given);
  if (/^([.\s]*|[a-z]:)$/i.test(name)) return 'document';
  const characters = [...name];
  // Its end stays, for that tells its type.
  characters.splice(longestName - 20, Math.max(0, characters.length - longestName));
  return characters.join('');
}

/** Each site's folder name, by its job code. */
export const siteFolders = (reach: Reach) =>
  new Map(
    sitesOf(reach)
      .all()
      .map(({ site_id, site_name }) => [site_id, asSegment(`${site_id}-${site_name}`)]),
  );

/** One job code may begin another. A site that was renamed is still found under its former name, by its code. */
export function siteOfFolder(sites: Map<string, string>, name = '') {
  const codes = [...sites.keys()].filter((code) => name.startsWith(`${asSegment(code)}-`));
  return codes.find((code) => sites.get(code) === name) ?? codes.sort((one, other) => other.length - one.length)[0];
}

/** A site's folder can be reached from the company's too: both ways lead to the same place. */
export function placeOf(reach: Reach, site: string, folder: unknown): Place {
  const segments = strictSegments(folder);
  const sites = siteFolders(reach);
  if (site) found(sites.get(site), 'Site');
  const entered = site ? undefined : siteOfFolder(sites, segments[0]);
  return { site: entered ?? site, folder: segments.slice(entered ? 1 : 0).join('/') };
}

/** Gives the function that writes storage paths: it looks the sites up once, however many files there are. */
export function pathsOf(reach: Reach) {
  const sites = siteFolders(reach);
  return ({ site, folder, name }: Place & { name?: string }) =>
    [reach.company, sites.get(site), folder, name].filter(Boolean).join('/');
}

export function placeOfPath(reach: Reach, path: unknown) {
  const [company, ...segments] = strictSegments(path);
  if (company !== reach.company) throw refuse(403, 'This belongs to another company');
  const name = segments.pop();
  return { ...placeOf(reach, '', segments.join('/')), name };
}

/** Another company's path is refused, an unknown one not found. */
export const fileAt = (reach: Reach, path: unknown) => found(driveFiles(reach).first(placeOfPath(reach, path)), 'File');

export const isWithin = (folder: string, outer: string) => !outer || `${folder}/`.startsWith(`${outer}/`);

function freeName(reach: Reach, { site, folder }: Place, name: string) {
  const neighbours = driveFiles(reach).all({ site, folder });
  const taken = new Set(neighbours.map((file) => file.name));
  let free = name;
  for (let copy = 2; taken.has(free); copy++) free = name.replace(/(\.[^.]*)?$/, ` (${copy})$1`);
  return free;
}

/** Gives the file's new storage path. */
export function moveFile(reach: Reach, file: Saved<DriveFile>, place: Place): string {
  return pathsOf(reach)(driveFiles(reach).change(file.id, { ...place, name: freeName(reach, place, file.name) })!);
}

const mediaTypes = new Map(
  Object.entries({
    pdf: 'application/pdf',
    png: 'image/png',
    jpg: 'image/jpeg',
    jpeg: 'image/jpeg',
    gif: 'image/gif',
    webp: 'image/webp',
    mp4: 'video/mp4',
    webm: 'video/webm',
    zip: 'application/zip',
    txt: 'text/plain; charset=utf-8',
    csv: 'text/csv; charset=utf-8',
    html: 'text/html; charset=utf-8',
  }),
);

/** By the ending alone: what the sender claims a file to be decides nothing. */
const mediaTypeOf = (name: string) => mediaTypes.get(extensionOf(name)) ?? 'application/octet-stream';
