/*
 * Tests the drive through its routes, as users of different rights and companies, and uses the
 * record functions to prepare files or look behind the answers. One backend serves the whole file,
 * so sites, files and permissions set by one test remain for the next. Tests that depend on
 * exactly which files a site holds therefore make a new site first.
 */
import { crc32, inflateRawSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { openBackend } from '../../backend.ts';
import { demoCompany, demoEmail } from '../../demo.ts';
import { userByEmail, users } from '../../people.ts';
import { issueToken } from '../../tokens.ts';
import { ramsFiles } from '../rams/records.ts';
import { sitesOf } from '../sites/records.ts';
import { folderOfType } from './folders.ts';
import { driveFiles, fileDocument } from './records.ts';

const backend = await openBackend({ quiet: true });
/**
 * The same store that the backend answers from, so what is filed directly here can be fetched
 * through the routes.
 */
const demo = { store: backend.store, company: demoCompany };
const [manager, stranger] = [demoEmail('site_manager'), 'manager@calder.example'];

const withoutDrive = demoEmail('qs');
// The list replaces the user's permissions as a whole. It runs before the first test, since the
// table below counts on it.
users(backend.store).change(userByEmail(backend.store, withoutDrive)!.id, { permissions: ['sites.view', 'qs.view'] });

async function ask(email: string, request: string, body?: object) {
  // Splits at the first space only. Storage paths hold spaces, as in "10.0 FINAL
  // DOCUMENTATION/Handover Pack", and the captured rest keeps them.
  const [method, path] = request.split(/ (.*)/);
  const headers = { Authorization: `Bearer ${issueToken(backend.store, userByEmail(backend.store, email)!)}` };
  // A form is passed as it is, so that `Request` can set the multipart boundary itself. Other
  // bodies go as JSON.
  return backend.fetch(
    new Request(`http://127.0.0.1/api/${path}`, {
      method,
      headers,
      ...(body && { body: body instanceof FormData ? body : JSON.stringify(body) }),
    }),
  );
}

async function newSite(site_name: string) {
  const { site } = await (await ask(manager, 'POST sites/create', { site_name, lat: 53, lng: -2 })).json();
  await ask(manager, 'POST storage/create-site-folders', site);
  return site as { id: number; site_id: string };
}

/**
 * Filed while the module loads, because the table of requests below is built then and needs the
 * path.
 */
const path = fileDocument(demo, { folder: 'Wages', name: 'May.txt', content: 'Private' });

// The statuses show the order of the checks. A path with ".." gets 400 before its company is
// compared, and somebody without the right to save gets 403 before the missing content is noticed.
// An operative gets 403 from the download meant for staff, but 404 from the job pack route, where
// a file outside any pack does not exist.
test.each([
  [stranger, `GET storage/download?path=${path}`, 403],
  [stranger, `GET storage/download?path=CALDER/../${path}`, 400],
  [stranger, 'GET storage/list?company_id=NORTHGATE', 403],
  [stranger, 'GET storage/list?site_id=NO-1001', 404],
  [stranger, 'GET vault/file/1/download-url', 404],
  [demoEmail('admin'), 'GET vault/files?companyId=CALDER', 403],
  [manager, 'GET storage/list?relative_folder=..\\CALDER', 400],
  [manager, 'GET storage/list?relative_folder=..%00/up', 400],
  [manager, 'GET storage/list?relative_folder=C:/Windows', 400],
  [withoutDrive, 'GET storage/list', 403],
  [withoutDrive, `GET storage/download?path=${path}`, 403],
  [withoutDrive, 'POST storage/save-document', 403],
  [demoEmail('operative'), `GET storage/download?path=${path}`, 403],
  [demoEmail('operative'), `GET highways/job-pack-file?path=${path}`, 404],
  [manager, 'GET vault/open/1-guessed', 404],
])('%s is refused %s', async (email, request, status) => {
  expect((await ask(email, request)).status).toBe(status);
});

test('a new site has the folders that other screens open, and keeps its files under a new name', async () => {
  const { id, site_id } = await newSite('Unit 4/5');
  const { folders } = await (await ask(manager, `GET storage/list?site_id=${site_id}`)).json();
  expect(folders.map(({ name }: { name: string }) => name)).toEqual(
    expect.arrayContaining(['2.0 HEALTH & SAFETY (ISO 45001)', 'Plant & Equipment', 'Inductions', 'DRAWINGS']),
  );
  // The slash in the title and the one in the site's name both become hyphens, so neither opens a
  // new folder.
  const talk = { site_id, doc_type: 'toolbox', title: '../Cables', content_type: 'txt', content: 'Scan first' };
  const { path } = await (await ask(manager, 'POST storage/save-document', talk)).json();
  expect(path).toBe(`NORTHGATE/${site_id}-Unit 4-5/2.0 HEALTH & SAFETY (ISO 45001)/Toolbox Talks/..-Cables.txt`);
  // The file's record holds the job code, not the site's name. The old path still says "Unit 4-5",
  // and the code at its start leads to the site.
  sitesOf(demo).change(id, { site_name: 'Unit 6' });
  expect(await (await ask(manager, `GET storage/download?path=${encodeURIComponent(path)}`)).text()).toBe('Scan first');
});

test('somebody who makes talks, and has no drive, files and fetches talks alone', async () => {
  const email = demoEmail('supervisor');
  users(backend.store).change(userByEmail(backend.store, email)!.id, { permissions: ['toolbox.view'] });
  // Half a surrogate pair cannot be encoded in an address and has to be replaced. The 100,000
  // characters of "long " must be cut to a name of 200 that still ends in ".txt".
  const talk = { doc_type: 'toolbox', title: `O'Neill \ud800${'long '.repeat(20_000)}`, content: 'Scan first' };
  const saved = await (await ask(email, 'POST storage/save-document', talk)).json();
  const fetched = await ask(email, `GET storage/download?path=${encodeURIComponent(saved.path)}`);
  // The limit of 400 leaves room for the encoding, which writes each space as three characters.
  expect(fetched.headers.get('Content-Disposition')).toMatch(/''O%27Neill%20-long.{0,400}\.txt$/);
  expect((await ask(email, 'POST storage/save-document', { ...talk, doc_type: 'invoice' })).status).toBe(403);
  expect((await ask(email, `GET storage/download?path=${path}`)).status).toBe(403);
});

test('a RAMS that is out for signing cannot be swapped through the drive', async () => {
  const rams = ramsFiles(demo).first({ isGenerated: false })!;
  const [, ...folders] = rams.path.split('/');
  const name = folders.pop()!;
  // Deleting moves the file to the recycle bin and so frees its path. The next step puts other
  // content at exactly that path.
  await ask(manager, 'DELETE storage/delete', { path: rams.path });
  expect(fileDocument(demo, { folder: folders.join('/'), name, content: 'Work live' })).toBe(rams.path);
  // The RAMS address must still give the first bytes, a PDF, and not the text that now lies at the
  // path.
  const shown = await backend.fetch(new Request(`http://127.0.0.1/uploads/rams/${rams.filename}`));
  expect(await shown.text()).toMatch(/^%PDF/);
});

test('a handover pack is a zip of the site, without the packs before it and what is none of the client’s business', async () => {
  const { site_id } = await newSite('Quay');
  // The name goes beyond ASCII, so the listing shows whether names are written as UTF-8.
  fileDocument(demo, { site: site_id, folder: 'Plans', name: 'Süd 🚧.txt', content: 'South side' });
  for (const docType of ['invoice', 'report'])
    fileDocument(demo, { site: site_id, docType, name: 'Margin', content: '9%' });
  // The first pack is made only so that the second has one to leave out.
  await ask(manager, 'POST storage/create-handover-pack', { site_id });
  const { zip_path } = await (await ask(manager, 'POST storage/create-handover-pack', { site_id })).json();
  const zip = Buffer.from(await (await ask(manager, `GET storage/download?path=${zip_path}`)).arrayBuffer());

  // The end record is the last 22 bytes when the zip has no comment, and the offset of the listing
  // stands 6 bytes before the end.
  const [end, listed] = [zip.subarray(-22), zip.subarray(zip.readUInt32LE(zip.length - 6), -22)];
  // One entry: the plan. The invoice, the report and the earlier pack are all left out.
  expect(end.readUInt16LE(10)).toBe(1);
  expect(listed.subarray(46).toString()).toBe('Plans/Süd 🚧.txt');
  // The local header is 30 bytes and then the name. The deflate stream marks its own end, so what
  // follows it need not be cut off.
  const content = inflateRawSync(zip.subarray(listed.readUInt32LE(42) + 30 + listed.readUInt16LE(28)));
  expect([content.toString(), crc32(content)]).toEqual(['South side', listed.readUInt32LE(16)]);
});

test('a RAMS that is attached in the register lies in the site’s folders', async () => {
  const { site_id } = await newSite('Pier');
  const { ref } = await (await ask(manager, 'POST rams/register/create', { site_id, title: 'Lifting' })).json();
  const form = new FormData();
  form.set('ref', ref);
  form.set('file', new File(['Lift by the north gate'], 'Lifting.txt'));
  expect((await ask(manager, 'POST rams/register/attach', form)).status).toBe(200);
  // Matching a list also checks its length: the attached file is the only one that the site has.
  expect(driveFiles(demo).all({ site: site_id })).toMatchObject([
    { name: 'Lifting.txt', folder: folderOfType('rams') },
  ]);
});

test('a path leads to its own site where one job number begins another, or holds a slash', async () => {
  // "2025" with "001-Yard" gives the folder "2025-001-Yard", which also begins with the code
  // "2025-001". Only the comparison with the whole folder name tells the two apart.
  const sites = { '2025': '001-Yard', '2025-001': 'Mill', 'NO/7': 'Quay' };
  const ids = Object.entries(sites).map(
    ([site_id, site_name]) => sitesOf(demo).add({ ...sitesOf(demo).all()[0]!, site_id, site_name }).id,
  );
  const paths = Object.keys(sites).map((site) => fileDocument(demo, { site, name: 'Plan.txt', content: site }));
  const contents = () =>
    Promise.all(paths.map(async (at) => (await ask(manager, `GET storage/download?path=${at}`)).text()));
  expect(await contents()).toEqual(Object.keys(sites));
  // Now "2025-001-Mill" is no site's current folder, and both codes fit its start. The longer one
  // must win, or the file would be sought under "2025".
  sitesOf(demo).change(ids[1]!, { site_name: 'Renamed' });
  expect(await contents()).toEqual(Object.keys(sites));
});
