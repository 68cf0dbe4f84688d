/*
 * Serves job packs, which are worked out anew from the drive's files at each request and have no
 * records of their own. Signed-in readers list the packs and fetch files through `forReaders`. The
 * list gives staff the address of a viewer, and gives others a signed link whose grant names
 * company, site and job. `showFolder` answers that link from the grant alone, without a user.
 */
import { html } from 'hono/html';
import type { JobPack, JobPackFile } from '../../../src/drive/records.ts';
import { type Answering, area, type Asked, type AskedByUser, forAnyone, forUsers, found, isStaff } from '../../area.ts';
import { minutes, signedAddresses } from '../../signed-addresses.ts';
import type { Reach } from '../../store.ts';
import { nameApart } from '../sites/records.ts';
import { insistOnDrivePermission } from './access.ts';
import { jobPacksFolder } from './folders.ts';
import { driveFiles, fileAt, pathsOf, sendFile } from './records.ts';

/** A job pack is a folder below a site's "Job Packs" in the drive. Operatives see these and nothing else of it. */

const folderLinks = signedAddresses<{ company: string; site: string; job: string }>('/api/highways/job-pack-folder');

const forReaders = (answer: Answering) =>
  forUsers((asked) => {
    // Users who are not staff pass without the drive permission. What limits them is that the
    // answers below draw on `packedFiles` alone.
    if (!isStaff(asked.user)) insistOnDrivePermission(asked);
    return answer(asked);
  });

function packedFiles(reach: Reach) {
  const pathOf = pathsOf(reach);
  return driveFiles(reach)
    .all()
    .flatMap((file) => {
      // "Job Packs/Column 14 lamp replacement/QA" gives that job and the folder "QA". A file
      // directly in the job's folder is shown under "General".
      const [top, job, ...below] = file.folder.split('/');
      if (!file.site || top !== jobPacksFolder || !job) return [];
      return { site: file.site, job, name: file.name, folder: below.join('/') || 'General', path: pathOf(file) };
    });
}

const filesOf = (reach: Reach, site: unknown, job: unknown): JobPackFile[] =>
  packedFiles(reach)
    .filter((file) => file.site === site && file.job === job)
    .map(({ name, folder, path }) => ({ name, folder, path }));

function listPacks(asked: AskedByUser): JobPack[] {
  // A job is one segment of a path and holds no slash, so the key stays unique even for a job code
  // such as "NO/7".
  const packs = Map.groupBy(packedFiles(asked), ({ site, job }) => `${site}/${job}`);
  return [...packs.values()].map((files) => {
    const { site, job } = files[0]!;
    // The folder must match exactly: a file in "RAMS/Old" does not make a pack complete.
    const has = (name: string) => files.some(({ folder }) => folder === name);
    return {
      job_name: job,
      site_name: nameApart(asked, site) || site,
      status: has('RAMS') && has('QA') ? 'Complete' : 'In progress',
      link: isStaff(asked.user)
        ? `${asked.origin}/subcontractor/job-pack-viewer?${new URLSearchParams({ site, job })}`
        : folderLinks.make(asked, { company: asked.company, site, job }, 12 * 60 * minutes),
    };
  });
}

/**
 * The wanted path must equal one in the given list, so a path elsewhere in the drive is not found,
 * even if a file lies there. A missing path matches nothing either.
 */
const sendOneOf = (reach: Reach, files: readonly JobPackFile[], wanted: string | null) =>
  sendFile(
    reach,
    fileAt(
      reach,
      found(
        files.find(({ path }) => path === wanted),
        'File',
      ).path,
    ),
  );

/** The viewer is for staff. Others get the folder as a cloud store would show it. */
async function showFolder(asked: Asked) {
  // Company, site and job come from the ticket. The query can only choose among the files of that
  // one job.
  const { company, site, job } = folderLinks.grantOf(asked);
  const reach = { store: asked.store, company };
  const files = filesOf(reach, site, job);
  const wanted = asked.query.get('path');
  if (wanted) return sendOneOf(reach, files, wanted);
  // The relative link keeps the address with its ticket, so a click comes back to `showFolder`
  // with `path` set. Hono's `html` escapes the names.
  const line = ({ name, folder, path }: JobPackFile) =>
    html`<p><a href="?path=${encodeURIComponent(path)}">${name}</a><br />${folder}</p>`;
  const page = await html`<!doctype html>
    <html lang="en-GB">
      <meta name="viewport" content="width=device-width, initial-scale=1" />
      <title>${job}</title>
      <body style="margin: 16px; font: 18px/1.6 system-ui">
        <h2>${job}</h2>
        ${files.map(line)}
      </body>
    </html>`;
  return new Response(String(page), { headers: { 'Content-Type': 'text/html; charset=utf-8' } });
}

export default area({
  routes: {
    'GET /api/highways/job-packs': forReaders(listPacks),
    'GET /api/highways/job-pack-files': forReaders((asked) =>
      filesOf(asked, asked.query.get('site'), asked.query.get('job')),
    ),
    'GET /api/highways/job-pack-file': forReaders((asked) =>
      sendOneOf(asked, packedFiles(asked), asked.query.get('path')),
    ),
    'GET /api/highways/job-pack-folder/:ticket': forAnyone(showFolder),
  },
});
