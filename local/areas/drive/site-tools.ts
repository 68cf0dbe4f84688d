/*
 * Works on the files of one site: sorts them into folders, audits them, counts expiring cards,
 * packs a handover zip and finds related papers. Each tool begins with `siteAsked`, which settles
 * the site and the files to look at. The two that move files pass over what `isSettled` covers.
 * Audit reports and handover packs are filed in the same drive, so later runs meet them among the
 * site's files.
 */
import { asText, safeNumber } from '../../../src/runtime/text.ts';
import { area, type AskedByUser, refuse } from '../../area.ts';
import { localDayOf, localToday, oneDay, today } from '../../days.ts';
import { siteNamed } from '../sites/records.ts';
import { crewOf } from '../sites/visits.ts';
import { cardsInUse, currentCards, endOf, withHolders } from '../training/records.ts';
import { forDriveUsers } from './access.ts';
import {
  commercialFolder,
  folderByName,
  folderByWords,
  folderOfType,
  jobPacksFolder,
  keyFolders,
  packFolders,
  ramsUploadsFolder,
} from './folders.ts';
import { driveFiles, fileAt, fileDocument, isWithin, moveFile, pathsOf, placeOf } from './records.ts';
import { makeZip } from './zip.ts';

/** The tools that work on a whole site. The stand-in reads no file: it goes by the words and dates in their names. */

function siteAsked(asked: AskedByUser) {
  // An unknown job code is refused inside `placeOf`. An empty one would mean the company's own
  // folders, so it is turned away on the next line.
  const { site } = placeOf(asked, asText(asked.body.site_id), '');
  if (!site) throw refuse(400, 'A site is needed');
  // A limit of 0 becomes undefined, and `slice` then keeps all files. The limit applies before a
  // tool filters, so it bounds the files looked at and not those changed.
  const most = safeNumber(asked.body.max_files) || undefined;
  return { site, files: driveFiles(asked).all({ site }).slice(0, most) };
}

/** What the tools made themselves, and what people bundled for a job or sent for review, is where it belongs. */
const isSettled = (folder: string) =>
  [folderOfType('handover'), folderOfType('report'), jobPacksFolder, ramsUploadsFolder].some((outer) =>
    isWithin(folder, outer),
  );

function organise(asked: AskedByUser) {
  const { site, files } = siteAsked(asked);
  const source = placeOf(asked, site, asked.body.source_relative_folder).folder;
  const counts = { moved: 0, unknown_count: 0, failed: 0 };
  // Only files directly in the source folder are taken, not those in folders below it. An empty
  // source is the site's root.
  for (const file of files.filter(({ folder }) => folder === source && !isSettled(folder))) {
    const isFiled = packFolders.some((outer) => isWithin(file.folder, outer));
    // Inside a pack folder only words in the name can move a file, so a picture lying in
    // "DRAWINGS" stays there. Outside the pack its ending is enough to send it to "Photos".
    const folder = isFiled ? (folderByWords(file.name) ?? file.folder) : folderByName(file.name);
    if (!folder) counts.unknown_count++;
    // A file deeper inside its right folder stays too: a drawing in "DRAWINGS/Temporary works" is
    // not pulled up to "DRAWINGS".
    if (!folder || isWithin(file.folder, folder)) continue;
    if (!asked.body.dry_run) moveFile(asked, file, { site, folder });
    counts.moved++;
  }
  return { ok: true, ...counts };
}

function isoAudit(asked: AskedByUser) {
  const { files } = siteAsked(asked);
  // A file anywhere below a key folder satisfies it. A folder that the site has but that holds no
  // file counts as missing.
  return { ok: true, missing: keyFolders.filter((key) => !files.some(({ folder }) => isWithin(folder, key))) };
}

function auditFiling(asked: AskedByUser) {
  const { site, files } = siteAsked(asked);
  const pathOf = pathsOf(asked);
  // Unlike `organise` this looks through all the site's folders and goes by words alone, never by
  // a picture's ending.
  const planned = files.flatMap((file) => {
    const folder = folderByWords(file.name);
    if (!folder || isSettled(file.folder) || isWithin(file.folder, folder)) return [];
    const place = { site, folder };
    // `from` is written before the move changes the place. Without `apply` the new path is only
    // worked out, with the name unchanged; a real move may add " (2)" where the name is taken.
    return { from: pathOf(file), to: asked.body.apply ? moveFile(asked, file, place) : pathOf({ ...file, ...place }) };
  });
  const moved = asked.body.apply ? planned : [];
  const content = [
    `Filing audit of ${site}, ${today()}`,
    'Made by the local stand-in from the words in file names. No AI was asked.',
    `${files.length} files looked at, ${planned.length} misfiled, ${moved.length} moved.`,
    ...planned.map(({ from, to }) => `\nFrom ${from}\nTo   ${to}`),
  ].join('\n');
  // The report is filed even when nothing is applied. A second one on the same day gets a numbered
  // name.
  const report_path = fileDocument(asked, { site, docType: 'report', name: `Filing audit ${today()}.txt`, content });
  return { ok: true, planned, moved, errors: [], report_path };
}

const dayIn = (name: string) => /\d{4}-\d\d-\d\d/.exec(name)?.[0];

function trainingExpiry(asked: AskedByUser) {
  const { site } = siteAsked(asked);
  const crew = crewOf(asked, siteNamed(asked, site));
  const cards = currentCards(withHolders(asked, cardsInUse(asked)));
  // A card counts if it is booked to this site or its holder is in the site's crew, wherever the
  // card was entered.
  const days = cards
    .filter(({ site_id, operative_id }) => site_id === site || crew.some(({ id }) => id === operative_id))
    .map(endOf);
  // Days are compared as text, both ends included: a card that ends today is expiring, not yet
  // expired. Without `within_days` the window is 60 days.
  const soon = localDayOf(new Date(Date.now() + safeNumber(asked.body.within_days, 60) * oneDay));
  // Somebody in the crew without any current card adds one to the unknown count, beside the cards
  // that have no end.
  const withoutCard = crew.filter(({ id }) => !cards.some(({ operative_id }) => operative_id === id));
  return {
    ok: true,
    expired_count: days.filter((day) => day && day < localToday()).length,
    expiring_count: days.filter((day) => day >= localToday() && day <= soon).length,
    unknown_count: days.filter((day) => !day).length + withoutCard.length,
  };
}

/** The pack goes to the client: what the company earns, and what it reports to itself, stays at home. */
const isInternal = (folder: string) =>
  [commercialFolder, folderOfType('report')].some((outer) => isWithin(folder, outer));

function createHandoverPack(asked: AskedByUser) {
  const { site, files } = siteAsked(asked);
  const packName = asText(asked.body.pack_name) || 'Handover_Pack';
  // Earlier packs are left out by the start of their name, or each pack would carry those before
  // it. One made under a different `pack_name` does go in.
  const entries = files
    .filter(
      ({ folder, name }) => !isInternal(folder) && !(folder === folderOfType('handover') && name.startsWith(packName)),
    )
    .map(({ folder, name, content, updated }) => ({
      path: folder ? `${folder}/${name}` : name,
      content: asked.store.bytes.read(content),
      changed: new Date(updated),
    }));
  const name = `${packName}_${site}_${today()}.zip`;
  return { ok: true, zip_path: fileDocument(asked, { site, docType: 'handover', name, content: makeZip(entries) }) };
}

/**
 * The letters must not follow another letter or digit, so "rev12" holds no variation. References
 * are compared as written except for case: "v012" equals "V012", but "VO12" does not.
 */
const referencesIn = (name: string) => ({
  date: dayIn(name),
  variation: /(?<![a-z0-9])VO?-?\d{2,}/i.exec(name)?.[0].toUpperCase(),
  pod: /(?<![a-z0-9])POD-?\d+/i.exec(name)?.[0].toUpperCase(),
});

function links(asked: AskedByUser) {
  const { files } = siteAsked(asked);
  const chosen = fileAt(asked, asked.body.path);
  const wanted = referencesIn(chosen.name);
  const pathOf = pathsOf(asked);
  const related = files.flatMap((file) => {
    const has = referencesIn(file.name);
    // The first check keeps two names that both lack a reference from matching. From the
    // demonstration papers, "Invoice 2291 V012 POD-4471.pdf" matches the delivery note by
    // variation and pod, and the variation paper by variation alone.
    const matches = (['date', 'variation', 'pod'] as const).filter((key) => wanted[key] && wanted[key] === has[key]);
    return file.id !== chosen.id && matches.length > 0 ? { path: pathOf(file), matches } : [];
  });
  return { ok: true, related, scanned: files.length, wanted };
}

export default area({
  routes: {
    'POST /api/storage/organize-iso': forDriveUsers(organise),
    'POST /api/storage/iso-audit': forDriveUsers(isoAudit),
    'POST /api/storage/ai-audit': forDriveUsers(auditFiling),
    'POST /api/storage/training-expiry': forDriveUsers(trainingExpiry),
    'POST /api/storage/create-handover-pack': forDriveUsers(createHandoverPack),
    'POST /api/storage/links': forDriveUsers(links),
  },
});
