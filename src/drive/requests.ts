import {
  apiData,
  ApiError,
  type ApiOptions,
  type JudgedOptions,
  refusalText,
  type RefusalWords,
  withQuery,
} from '../runtime/request.ts';
import { asRecord, safeArray } from '../runtime/text.ts';
import { downloadFile } from '../ui/files.ts';
import { once, wasUnanswered } from '../ui/unanswered.ts';
import {
  cleanFolder,
  type DriveLinksResult,
  type DriveListing,
  type DriveSyncStatus,
  nameOfPath,
  patienceFor,
} from './records.ts';

/** Where in the drive. What is left out is not sent: the backend then takes the user's company, and its top folder. */
export interface DrivePlace {
  company_id?: string;
  site_id?: string;
  site_name?: string;
  relative_folder?: string;
}

let onUnauthorized = () => {};

/** For a page that does more than tell of it when the user turns out to be signed out. */
export const whenUnauthorized = (react: () => void) => void (onUnauthorized = react);

function noticeUnauthorized(error: unknown): never {
  if (error instanceof ApiError && error.status === 401) onUnauthorized();
  throw error;
}

const ask = <Reply>(name: string, options: JudgedOptions & RefusalWords = {}) =>
  apiData<Reply>(`/api/storage/${name}`, { succeedsBy: 'ok', errorFields: ['error', 'detail'], ...options }).catch(
    noticeUnauthorized,
  );

export const isDenied = (error: unknown) => error instanceof ApiError && error.status === 403;

const filled = (fields: object) => Object.fromEntries(Object.entries(fields).filter(([, value]) => value));
const placeFields = (place: DrivePlace) => filled({ ...place, relative_folder: cleanFolder(place.relative_folder) });

export const isStorageOnline = () =>
  ask('ping').then(
    () => true,
    () => false,
  );

/** A refusal throws: it is never an empty folder. */
export async function listFolder(place: DrivePlace, words: RefusalWords = {}): Promise<DriveListing> {
  const reply = asRecord(await ask('list', { query: placeFields(place), succeedsBy: 'no denial', ...words }));
  if (!reply.ok && !reply.folders && !reply.files) throw new ApiError(refusalText(reply, 200, words), 200, reply);
  return { root: reply.root as string | undefined, folders: safeArray(reply.folders), files: safeArray(reply.files) };
}

export const syncStatusOf = (path: string) => ask<DriveSyncStatus>('sync-status', { query: { path } });

/** For `openFile` and `fetchFile`: a plain link would go without the token. */
export const storageDownloadUrl = (path: string) => withQuery('/api/storage/download', { path });

export const downloadByPath = (path: string) =>
  downloadFile(storageDownloadUrl(path), nameOfPath(path) || 'download')
    .catch(noticeUnauthorized)
    .catch((error: unknown) => {
      if (!(error instanceof ApiError) || error.status < 300) throw error;
      throw new Error(isDenied(error) ? 'Access denied' : `Download failed (${error.status})`);
    });

export const recycleFile = (path: string) =>
  ask<{ moved_to?: string }>('delete', { method: 'DELETE', body: { path }, otherwise: 'Delete failed' });

export interface Filing extends DrivePlace {
  /** The backend chooses the folder by it. */
  doc_type?: string;
  title?: string;
}

/** A file that is picked again for the same site counts as the same. */
const keyOf = ({ name, size }: File, { site_id }: Filing) => [name, size, site_id];

export const mayBeStored = (file: File, filing: Filing) => wasUnanswered('/api/storage/upload', keyOf(file, filing));

/** `isAgreed` when somebody has said already that it may go again. */
export function uploadFile(file: File, filing: Filing, via?: ApiOptions['via'], isAgreed = false) {
  if (file.size === 0) throw new Error('This file is empty.');
  const body = new FormData();
  body.set('file', file);
  const fields = placeFields({ ...filing, relative_folder: filing.doc_type ? '' : filing.relative_folder });
  if (filing.company_id !== undefined) fields.company_id = filing.company_id;
  for (const [name, value] of Object.entries(fields)) body.set(name, String(value));
  const through = once({ about: file.name, key: keyOf(file, filing), isAgreed });
  const options = { method: 'POST', body, via, through, patience: patienceFor(file), otherwise: 'Upload failed' };
  return ask<{ gcs_url?: string }>('upload', options);
}

export interface TextDocument extends Omit<Filing, 'relative_folder'> {
  content_type: 'txt';
  content: string;
}

export const saveDocument = (body: TextDocument) =>
  ask<{ path?: string; folder?: string }>('save-document', {
    method: 'POST',
    body,
    succeedsBy: 'no denial',
    through: once(),
  });

export const linksOf = (site: DrivePlace, path: string) =>
  ask<DriveLinksResult>('links', {
    method: 'POST',
    body: { ...site, path, max_files: 2500 },
    otherwise: 'Linking failed',
  });

/** These read a whole site, which takes longer than other requests. */
export const runSiteTool = (name: string, body: DrivePlace) =>
  ask<Record<string, unknown>>(name, { method: 'POST', body, patience: 300_000 });
