import { asText } from '../../../src/runtime/text.ts';
import { previewOf } from '../../../src/vault/records.ts';
import {
  type Answering,
  area,
  type Asked,
  type AskedByUser,
  type Demo,
  forAnyone,
  forStaff,
  found,
  refuse,
} from '../../area.ts';
import { minutes, signedAddresses } from '../../signed-addresses.ts';
import { insistOnOwnCompany } from '../drive/access.ts';
import { demoPaper } from '../drive/demo-files.ts';
import { asFileName, isWithin, sendFile, strictSegments } from '../drive/records.ts';
import { vaultFiles, vaultUploads } from './records.ts';

/** The vault, and the store behind its signed addresses. */

const uploadAddresses = signedAddresses<{ company: string; id: number }>('/api/vault/bytes');
const readingAddresses = signedAddresses<{ company: string; id: number; isShared?: boolean }>('/api/vault/open');

const forOwnCompany = (answer: Answering) =>
  forStaff((asked) => {
    insistOnOwnCompany(asked);
    return answer(asked);
  });

const folderIn = (path: unknown) => strictSegments(path).join('/');
const fileAsked = (asked: AskedByUser, id = asked.params.id!) => found(vaultFiles(asked).get(id), 'File');

function listFiles(asked: AskedByUser) {
  const { query } = asked;
  const folder = folderIn(query.get('folderPath'));
  const narrowed = (['siteId', 'jobId', 'module'] as const).filter((field) => query.get(field));
  return vaultFiles(asked)
    .all((file) => isWithin(file.folderPath, folder) && narrowed.every((field) => file[field] === query.get(field)))
    .filter(({ isDeleted }) => !isDeleted || query.get('includeDeleted') === 'true')
    .map((file) => ({ ...file, content: undefined }))
    .reverse();
}

function filingIn(body: Record<string, unknown>) {
  if (!asText(body.filename)) throw refuse(400, 'A file name is needed');
  const optional = (field: string) => asText(body[field]) || null;
  return {
    filename: asFileName(asText(body.filename)),
    folderPath: folderIn(body.folderPath),
    siteId: optional('siteId'),
    jobId: optional('jobId'),
    module: optional('module') ?? 'highways',
    isoCategory: optional('isoCategory'),
    docType: optional('docType'),
    status: optional('status') ?? 'Draft',
  };
}

function requestUpload(asked: AskedByUser) {
  filingIn(asked.body);
  const { id } = vaultUploads(asked).add({});
  return {
    storageKey: String(id),
    uploadUrl: uploadAddresses.make(asked, { company: asked.company, id }, 180 * minutes),
  };
}

async function takeBytes(asked: Asked) {
  // As a cloud store does: a token that has come here by mistake must not go unnoticed.
  if (asked.request.headers.has('Authorization')) throw refuse(400, 'A signed address takes no token');
  const { company, id } = uploadAddresses.grantOf(asked);
  const bytes = await (asked.body as Blob).bytes();
  const uploads = vaultUploads({ store: asked.store, company });
  found(uploads.get(id), 'Upload');
  uploads.change(id, { content: asked.store.bytes.keep(bytes), size: bytes.length });
}

function completeUpload(asked: AskedByUser) {
  const { id, content, size } = found(vaultUploads(asked).get(asked.body.storageKey), 'Upload');
  if (!content || size === undefined || size !== asked.body.sizeBytes)
    throw refuse(409, 'The file has not arrived whole');
  const updatedAt = new Date().toISOString();
  vaultFiles(asked).add({ ...filingIn(asked.body), content, sizeBytes: size, updatedAt, isDeleted: false });
  vaultUploads(asked).remove(id);
}

function sendBytes(asked: Asked) {
  const { company, id, isShared } = readingAddresses.grantOf(asked);
  const { filename, content, isDeleted } = found(vaultFiles({ store: asked.store, company }).get(id), 'File');
  if (isShared && isDeleted) throw refuse(410, 'This file has been deleted');
  const answer = sendFile(asked, { name: filename, content });
  const disposition = answer.headers.get('Content-Disposition')!;
  if (previewOf(filename)) answer.headers.set('Content-Disposition', disposition.replace('attachment', 'inline'));
  return answer;
}

const longestShare = 3650;

function share(asked: AskedByUser) {
  const { fileId, expiresDays } = asked.body;
  const { id, isDeleted } = fileAsked(asked, String(fileId));
  if (isDeleted) throw refuse(409, 'Restore the file before you share it');
  if (!Number.isInteger(expiresDays) || expiresDays < 1)
    throw refuse(400, 'A link needs a whole number of days above 0');
  if (expiresDays > longestShare) throw refuse(400, `A link lasts ${longestShare} days at most`);
  const grant = { company: asked.company, id, isShared: true };
  return { shareUrl: readingAddresses.make(asked, grant, expiresDays * 24 * 60 * minutes) };
}

const markDeleted = (isDeleted: boolean) =>
  forStaff(
    (asked) => void vaultFiles(asked).change(fileAsked(asked).id, { isDeleted, updatedAt: new Date().toISOString() }),
  );

function seed(demo: Demo) {
  const [administration, safety] = ['1.0 SITE ADMINISTRATION', '2.0 HEALTH & SAFETY (ISO 45001)'];
  const papers = [
    ['Traffic management plan.pdf', `${administration}/Site Setup`, 'ADMIN', 'DRAWING', 'Issued'],
    ['Street works permit.pdf', `${administration}/Permits & Licences`, 'ADMIN', 'PERMIT', 'Signed'],
    ['Lamp replacement RAMS.pdf', `${safety}/RAMS`, 'ISO_45001', 'RAMS', 'Signed'],
  ] as const;
  for (const [position, [filename, folderPath, isoCategory, docType, status]] of papers.entries()) {
    const bytes = demoPaper(filename);
    const filing = filingIn({ filename, folderPath, isoCategory, docType, status });
    const kept = { content: demo.store.bytes.keep(bytes), sizeBytes: bytes.length };
    vaultFiles(demo).add({ ...filing, ...kept, updatedAt: demo.inDays(position - 9), isDeleted: false });
  }
}

export default area({
  routes: {
    'GET /api/vault/files': forOwnCompany(listFiles),
    'POST /api/vault/request-upload': forOwnCompany(requestUpload),
    'PUT /api/vault/bytes/:ticket': { access: 'anyone', takesBytes: true, answer: takeBytes },
    'POST /api/vault/complete-upload': forOwnCompany(completeUpload),
    'GET /api/vault/file/:id/download-url': forStaff((asked) => ({
      downloadUrl: readingAddresses.make(asked, { company: asked.company, id: fileAsked(asked).id }, 15 * minutes),
    })),
    'GET /api/vault/open/:ticket': forAnyone(sendBytes),
    'DELETE /api/vault/file/:id': markDeleted(true),
    'POST /api/vault/file/:id/restore': markDeleted(false),
    'POST /api/vault/share': forStaff(share),
  },
  seed,
});
