import { html, render } from 'lit-html';
import { apiData, withQuery } from '../runtime/request.ts';
import { asRecord, safeArray } from '../runtime/text.ts';
import { badge } from '../ui/badge.ts';
import { byId, write } from '../ui/by-id.ts';
import { downloadFile } from '../ui/files.ts';
import { emptyList, listContents } from '../ui/list-card.ts';
import { recordActions } from '../ui/menu.ts';
import { isWebAddress } from '../ui/new-tab.ts';
import { recordList } from '../ui/record-list.ts';
import { changeFrom } from '../ui/sending.ts';
import type { JobPack, JobPackFile } from './records.ts';

/** The folders of documents that the backend keeps for each highways job. */

async function askForList<Entry>(path: string): Promise<Entry[]> {
  const reply = await apiData(path, { succeedsBy: 'no denial' });
  if (!Array.isArray(reply)) throw new Error(String(asRecord(reply).error ?? 'The list could not be read.'));
  return safeArray(reply);
}

function showList<Entry>(path: string, whenEmpty: string, row: (entry: Entry) => unknown) {
  const rows = (entries: Entry[]) =>
    entries.length > 0
      ? html`<ul class="bv-list">
          ${entries.map(row)}
        </ul>`
      : emptyList(whenEmpty);
  const load = recordList(
    () => askForList<Entry>(path),
    (state) =>
      render(
        listContents(state, rows, () => load(true)),
        byId('list'),
      ),
  );
  byId('list').replaceChildren();
  void load();
}

export const loadJobPacks = () =>
  showList<JobPack>(
    '/api/highways/job-packs',
    'No job packs available.',
    ({ job_name, site_name, status, link }) =>
      html`<li>
        <div><b>${job_name}</b> ${badge(site_name, 'blue')} ${badge(status)}</div>
        ${recordActions(job_name, [isWebAddress(link) && { label: 'Open Folder', href: link, opensNewTab: true }])}
      </li>`,
  );

export function loadFiles() {
  const query = new URLSearchParams(location.search);
  const [site, job] = [query.get('site'), query.get('job')];
  if (!site || !job) {
    byId('list').replaceChildren();
    const allPacks = html`<a class="bv-btn" href="/subcontractor/job-packs">Choose a job pack</a>`;
    return void render(emptyList('This address names no job pack.', allPacks), byId('list'));
  }
  write('bvPageSubtitle', job);
  showList<JobPackFile>(
    withQuery('/api/highways/job-pack-files', { site, job }),
    'No files found in this job pack.',
    (file) =>
      html`<li>
        <div><b>${file.name}</b> ${badge(file.folder)}</div>
        ${recordActions(file.name, [{ label: 'Download', run: (button) => download(file, button) }])}
      </li>`,
  );
}

const download = ({ path, name }: JobPackFile, button: HTMLButtonElement) =>
  changeFrom(button, 'Download', 'Download failed: ', () =>
    downloadFile('/api/highways/job-pack-file', name, { query: { path } }),
  );
