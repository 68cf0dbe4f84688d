/*
 * Answers the drive's own requests: listing, uploading, saving, fetching, deleting and giving a
 * site its folders. A path or folder from a request is first turned into a place or a record by
 * the functions of `records.ts`, and the handlers work on that. Folders are not stored;
 * `foldersIn` derives them from the packs and the files. Most routes need drive access, while
 * saving and downloading are open to staff and decided by the folder.
 */
import type { DriveItem } from '../../../src/drive/records.ts';
import { asText } from '../../../src/runtime/text.ts';
import { area, type AskedByUser, forAnyone, forStaff, refuse } from '../../area.ts';
import { sitesOf } from '../sites/records.ts';
import { forDriveUsers, insistOnFolder, insistOnOwnCompany } from './access.ts';
import { seedDrive } from './demo-files.ts';
import { folderOfType, packFolders } from './folders.ts';
import {
  driveFiles,
  fileAt,
  fileDocument,
  folderPacks,
  isWithin,
  moveFile,
  pathsOf,
  type Place,
  placeOf,
  placeOfPath,
  sendFile,
  siteFolders,
  siteOfFolder,
} from './records.ts';

/**
 * An ordinary folder among the company's own: deleting a file is a move into it, and its bytes are
 * kept.
 */
const recycleBin = 'Recycle Bin';

/**
 * Numbers are compared by value, so "2.0 HEALTH & SAFETY" comes before "10.0 FINAL DOCUMENTATION".
 */
const inOrder = new Intl.Collator('en', { numeric: true });
const byName = (one: DriveItem, other: DriveItem) => inOrder.compare(one.name, other.name);

function list(asked: AskedByUser) {
  const place = placeOf(asked, asText(asked.query.get('site_id')), asked.query.get('relative_folder'));
  const pathOf = pathsOf(asked);
  const files = driveFiles(asked)
    .all(place)
    .map((file) => ({ name: file.name, path: pathOf(file), updated: file.updated, size: file.size }));
  const root = pathOf(place);
  const folders = [...foldersIn(asked, place)].map(([name, updated]) => ({ name, path: `${root}/${name}`, updated }));
  return { ok: true, root, folders: folders.sort(byName), files: files.sort(byName) };
}

/** A folder is there when a site's pack has it or a file lies below it. Each comes with its latest change. */
function foldersIn(asked: AskedByUser, place: Place) {
  const sites = siteFolders(asked);
  const packs = folderPacks(asked).all();
  // Pack folders carry an empty date, so the date of any file inside replaces it.
  const occupied = [
    ...packs.flatMap(({ site_id }) => packFolders.map((folder) => ({ site: site_id, folder, updated: '' }))),
    ...driveFiles(asked).all(),
  ];
  const latest = new Map<string, string>();
  const note = (name: string | undefined, updated: string) => {
    // The comparison must allow equality: a pack folder without files has an empty date, equal to
    // the starting value, and would otherwise not be listed.
    if (name && updated >= (latest.get(name) ?? '')) latest.set(name, updated);
  };
  for (const { site, folder, updated } of occupied) {
    if (site !== place.site) {
      // In the company's root each site with a pack or a file appears as one folder. In any other
      // place, files of other sites are passed over.
      if (!place.site && !place.folder) note(sites.get(site), updated);
    } else if (isWithin(folder, place.folder)) {
      // Seen from "DRAWINGS", a file in "DRAWINGS/Temporary works" leaves "/Temporary works",
      // whose first part that is not empty is the name. A file directly in the place leaves
      // nothing and adds no folder.
      note(folder.slice(place.folder.length).split('/').find(Boolean), updated);
    }
  }
  return latest;
}

async function upload(asked: AskedByUser) {
  const { file, title, site_id, doc_type, relative_folder } = asked.body;
  if (!(file instanceof File)) throw refuse(400, 'No file was sent');
  // The ending comes from the file that was sent, so the title "Plan" for "scan.pdf" is filed as
  // "Plan.pdf". If both a type and a folder are given, `fileDocument` goes by the type.
  const ending = /\.[^.]+$/.exec(file.name)?.[0] ?? '';
  const path = fileDocument(asked, {
    site: asText(site_id),
    docType: asText(doc_type),
    folder: asText(relative_folder),
    // A form cannot carry a quotation mark in a file's name, and sends this in its place.
    name: asText(title) ? withEnding(asText(title), ending) : file.name.replaceAll('%22', '"'),
    content: await file.bytes(),
  });
  return { ok: true, path };
}

/**
 * Case is ignored: "Plan.PDF" does not become "Plan.PDF.pdf". An empty ending leaves the title as
 * it is.
 */
const withEnding = (title: string, ending: string) =>
  title.toLowerCase().endsWith(ending.toLowerCase()) ? title : title + ending;

function saveDocument(asked: AskedByUser) {
  const { site_id, doc_type, title, content_type, content } = asked.body;
  insistOnOwnCompany(asked);
  // The right to the folder is checked before the content, so somebody without it is refused
  // whatever they send.
  insistOnFolder(asked, folderOfType(asText(doc_type)));
  if (typeof content !== 'string' || !content.trim()) throw refuse(400, 'The document is empty');
  const name = withEnding(asText(title) || 'Document', content_type === 'html' ? '.html' : '.txt');
  return { ok: true, path: fileDocument(asked, { site: asText(site_id), docType: asText(doc_type), name, content }) };
}

function download(asked: AskedByUser) {
  const path = asked.query.get('path');
  // Before the file is looked for: a refusal must not tell which names exist.
  insistOnFolder(asked, placeOfPath(asked, path).folder);
  return sendFile(asked, fileAt(asked, path));
}

function recycle(asked: AskedByUser) {
  const file = fileAt(asked, asked.body.path);
  // Without this a second deletion would nest the file in a bin within the bin.
  if (!file.site && isWithin(file.folder, recycleBin)) throw refuse(409, 'This file is in the recycle bin already');
  // The former site and folder stay in the new path, as in "Recycle Bin/2025-Mill/DRAWINGS". With
  // the site emptied, the file no longer counts among the site's files, for the tools and the
  // handover pack too.
  const folder = [recycleBin, siteFolders(asked).get(file.site), file.folder].filter(Boolean).join('/');
  return { ok: true, moved_to: moveFile(asked, file, { site: '', folder }) };
}

function keepFolderPack(asked: AskedByUser, mirrored: boolean) {
  const { site_id, site_name } = asked.body;
  if (!site_id || !site_name) throw refuse(400, 'A folder pack needs the site id and name');
  if (!sitesOf(asked).first({ site_id })) throw refuse(404, 'Site not found');
  const packs = folderPacks(asked);
  const existing = packs.first({ site_id });
  // A repeated request keeps one pack per site, and `mirrored` never goes back to false.
  if (existing) packs.change(existing.id, { mirrored: mirrored || existing.mirrored });
  else packs.add({ site_id, site_name, mirrored });
  adoptPreparedFiles(asked, site_id);
}

/** A folder that was named after a site before there was one would now be hidden behind the site's own. */
function adoptPreparedFiles(asked: AskedByUser, site: string) {
  const sites = siteFolders(asked);
  // Takes the company's own files whose first folder begins with this site's code. When several
  // codes fit, `siteOfFolder` decides, so another site's files are left alone.
  const prepared = driveFiles(asked).all(
    (file) => !file.site && siteOfFolder(sites, file.folder.split('/')[0]) === site,
  );
  // `placeOf` reads the first folder as the site and drops it: "2025-Mill/Plans" in the company's
  // folders becomes "Plans" of site 2025.
  for (const file of prepared) moveFile(asked, file, placeOf(asked, '', file.folder));
}

export default area({
  routes: {
    // There is no cloud behind the stand-in, and it says so.
    'GET /api/storage/ping': forAnyone(() => ({ ok: true, gcs_enabled: false, root: '/storage' })),
    'GET /api/storage/sync-status': forDriveUsers((asked) => {
      // Called only for its refusal: a wrong or unknown path must fail here as it does elsewhere.
      fileAt(asked, asked.query.get('path'));
      return { ok: true, gcs_enabled: false };
    }),
    'GET /api/storage/list': forDriveUsers(list),
    'POST /api/storage/upload': forDriveUsers(upload),
    'DELETE /api/storage/delete': forDriveUsers(recycle),
    'POST /api/storage/save-document': forStaff(saveDocument),
    'GET /api/storage/download': forStaff(download),
    'POST /api/storage/create-site-folders': forStaff((asked) => keepFolderPack(asked, false)),
    'POST /api/storage/sync-site-tree': forStaff((asked) => keepFolderPack(asked, true)),
  },
  seed: seedDrive,
  after: ['sites/sites'],
});
