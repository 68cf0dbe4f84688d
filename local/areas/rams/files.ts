/*
 * Stores RAMS as uploads or as generated text, and lets anybody who knows a file's name read and
 * sign it. Both ways of storing put a copy in the drive and a record in ramsFiles, whose filename
 * is the key to the public routes. Staff act within their own company, whereas a public request
 * finds the record across the whole store and then works on behalf of the company that owns it.
 * Signatures hang on the record's id, so the record has to exist first.
 */
import { fileNameFor, generatedEnding } from '../../../src/rams/records.ts';
import { asText } from '../../../src/runtime/text.ts';
import { area, type AskedByUser, type Demo, forAnyone, forStaff, found, refuse } from '../../area.ts';
import { asLines } from '../../paper.ts';
import { makePdf } from '../../pdf.ts';
import { randomHex } from '../../random.ts';
import { textIn } from '../../reading.ts';
import type { Reach, Store } from '../../store.ts';
import { letterheadOf } from '../company/records.ts';
import { ramsUploadsFolder } from '../drive/folders.ts';
import { fileAt, fileDocument, sendFile } from '../drive/records.ts';
import { sitesOf } from '../sites/records.ts';
import { ramsFiles, sheetSignatures } from './records.ts';
import { type Work, writeRams } from './writing.ts';

/** RAMS that were uploaded or generated as text, and the sign sheet that anybody with the link may sign. */

const unguessable = (name: string) => `${fileNameFor(name)}_${randomHex(8)}`;

/**
 * The record is added before the file is stored, because the folder is named after the record's
 * id. Until change fills them in, path is empty and content is missing.
 */
function keepUpload(reach: Reach, name: string, content: Uint8Array, site?: string) {
  // Only the last ending is split off, so that the random part goes in front of it: "plan.v2.pdf"
  // gives the stem "plan.v2" and the ending ".pdf". A name without an ending gets an empty one.
  const [, stem = '', ending = ''] = /^(.*?)(\.\w+)?$/s.exec(name) ?? [];
  const file = { filename: unguessable(stem) + ending, text: textIn(name, content), isGenerated: false };
  const { id } = ramsFiles(reach).add({ ...file, company_id: reach.company, path: '' });
  // The folder's name is where people learn the number that the review portal asks for.
  const path = fileDocument(reach, { site, folder: `${ramsUploadsFolder}/Asset ${id}`, name, content });
  // With the content number on the record, sharedContent can serve an upload without looking up
  // its path in the drive.
  return ramsFiles(reach).change(id, { path, content: fileAt(reach, path).content })!;
}

/**
 * The random part goes into the record's filename, not into the name of the drive copy. The demo
 * passes a fixed filename instead.
 */
function keepGenerated(reach: Reach, name: string, work: Work, filename = unguessable(name) + generatedEnding) {
  const text = asLines(writeRams(work), 'markdown', letterheadOf(reach));
  const path = fileDocument(reach, { docType: 'rams', name: fileNameFor(name) + generatedEnding, content: text });
  return ramsFiles(reach).add({ company_id: reach.company, filename, path, text, isGenerated: true });
}

async function upload(asked: AskedByUser) {
  const { file, site } = asked.body;
  if (!(file instanceof File) || file.size === 0) throw refuse(400, 'No file was sent');
  // The form may send a site's id or its name. If neither matches, the upload is still kept, but
  // without a site.
  const named = sitesOf(asked).first(({ site_id, site_name }) => [site_id, site_name].includes(asText(site)));
  // Reading the bytes has to be awaited, so it happens before together, whose callback is
  // synchronous.
  const bytes = await file.bytes();
  const { id, path, text } = asked.store.together(() => keepUpload(asked, file.name, bytes, named?.site_id));
  return { ok: true, asset_id: id, folder: path.slice(0, path.lastIndexOf('/')), extracted_text: text };
}

function list(asked: AskedByUser) {
  // The leading slash replaces the path and query of the request, so the links keep the origin
  // that the asker used.
  const folder = new URL('/uploads/rams/', asked.request.url);
  const files = ramsFiles(asked).all().reverse();
  return { ok: true, rams: files.map(({ filename }) => ({ filename, url: folder + encodeURIComponent(filename) })) };
}

function generate(asked: AskedByUser) {
  const { body } = asked;
  const filename = asText(body.filename);
  // A description wins over the file. The file is looked up only when the description is empty, so
  // an unknown filename does no harm beside a description.
  const scope = asText(body.project_desc) || found(ramsFiles(asked).first({ filename }), 'File').text;
  if (!scope) throw refuse(422, 'The stand-in found no text in this file. Describe the work instead.');
  const more = [
    { heading: 'Equipment', text: asText(body.equipment) },
    { heading: 'Personnel', text: asText(body.personnel) },
    { heading: 'Additional notes', text: asText(body.extra) },
  ];
  // Whoever gets the sign sheet's link must not learn the upload's address from it.
  const name = filename.replace(/_[\da-f]{16}(\.\w+)?$/, '');
  // For "Roof_0123456789abcdef.pdf" the name is "Roof", and keepGenerated gives the new sheet a
  // random part of its own.
  const { text } = keepGenerated(asked, name, { title: 'Risk Assessment and Method Statement', scope, more });
  return { ok: true, rams_text: text };
}

/**
 * A public request carries no company, so the search covers all of them and the owner is taken
 * from the record that was found.
 */
function sharedFile(store: Store, name: unknown) {
  const file = found(ramsFiles.everywhere(store).first({ filename: asText(name) }), 'RAMS');
  return { file, owner: { store, company: file.company_id } };
}

function sharedContent(store: Store, name: unknown) {
  const { file, owner } = sharedFile(store, name);
  // What people have signed stays as it was, whatever becomes of the copy in the drive.
  if (file.isGenerated) return new Response(file.text, { headers: { 'Content-Type': 'text/plain; charset=utf-8' } });
  // The path is followed only for a record that has no content number.
  return sendFile(owner, { name: file.filename, content: file.content ?? fileAt(owner, file.path).content });
}

const demoSheet = `Kerb_laying${generatedEnding}`;

function seed(demo: Demo) {
  const pdf = (title: string, ...paragraphs: string[]) =>
    keepUpload(demo, `${title}.pdf`, makePdf({ title, sections: [{ paragraphs }] }));
  pdf(
    'Roof repairs, Calder Roofing',
    'Method: reach the roof by ladder, strip the broken sheets and fix new ones.',
    'Hazards: falls, dust from cutting. Controls: take care.',
  );
  pdf(
    'Drainage run, Irwell Civils',
    'Sequence: scan, excavate, support, lay the pipe, backfill. Supervisor: J. Moss.',
    'Hazards: collapse of the trench. Controls: trench boxes, inspected before each shift.',
    'PPE: helmet, hi-vis, boots. Emergency: first aider on site. The team signs after the briefing.',
    'Construction (Design and Management) Regulations 2015.',
  );
  const work = { title: 'Kerb laying', trade: 'Highways', scope: 'Lift and relay 40 m of kerb beside live traffic.' };
  // The fixed filename must be the one in the greeting, or the link printed there would lead to no
  // sheet.
  const { id } = keepGenerated(demo, work.title, work, demoSheet);
  sheetSignatures(demo).add({ file_id: id, name: 'Ben Ashworth', signed_at: demo.inDays(-1) });
}

export default area({
  after: ['drive/storage'],
  routes: {
    'POST /api/rams/upload': forStaff(upload),
    'POST /api/rams/generate': forStaff(generate),
    'GET /api/rams/list': forStaff(list),
    'GET /uploads/rams/:name': forAnyone(({ store, params }) => sharedContent(store, params.name)),
    'GET /api/rams/signatures/:name': forAnyone(({ store, params }) => {
      // Whoever has the link sees the names alone. Ids and times of signing are left out.
      const { file, owner } = sharedFile(store, params.name);
      return {
        ok: true,
        signatures: sheetSignatures(owner)
          .all({ file_id: file.id })
          .map(({ name }) => ({ name })),
      };
    }),
    'POST /api/rams/sign': forAnyone(({ store, body }) => {
      // The file is looked up before the name is checked, so an unknown sheet is reported first.
      const { file, owner } = sharedFile(store, body.rams_file);
      const name = asText(body.name);
      if (!name) throw refuse(400, 'Please enter your name');
      sheetSignatures(owner).add({ file_id: file.id, name, signed_at: new Date().toISOString() });
    }),
  },
  seed,
  greeting: (_, address) => `RAMS to review: assets 1 and 2. A sign sheet: ${address}/rams-sign?rams=${demoSheet}`,
});
