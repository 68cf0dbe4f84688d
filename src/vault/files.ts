import { html, nothing, render } from 'lit-html';
import { cleanFolder } from '../drive/records.ts';
import { reasonOf } from '../runtime/request.ts';
import { badge } from '../ui/badge.ts';
import { byId, typed, write } from '../ui/by-id.ts';
import { fmtIso } from '../ui/dates.ts';
import { tell } from '../ui/dialogs.ts';
import { formatBytes } from '../ui/formats.ts';
import { emptyList, listContents, loadingList } from '../ui/list-card.ts';
import { menu } from '../ui/menu.ts';
import { showBadge } from '../ui/message-line.ts';
import { type ListState, recordList } from '../ui/record-list.ts';
import { recordTable } from '../ui/table.ts';
import { deleteSelected, downloadSelected, type FileAction, restoreSelected, shareSelected } from './file-actions.ts';
import { setMsg, showFailure } from './message.ts';
import { updatePreview } from './preview.ts';
import type { VaultFile } from './records.ts';
import { listFiles } from './requests.ts';

let list: ListState<VaultFile[] | 'no company'> | undefined;
let selected: VaultFile | undefined;
let showDeleted = false;
let isActing = false;

const query = () => ({
  companyId: typed('companyId'),
  siteId: typed('siteId'),
  jobId: typed('jobId'),
  module: typed('module'),
  includeDeleted: showDeleted,
  folderPath: cleanFolder(typed('folderPath')) || undefined,
});

const load = recordList(
  async () => (typed('companyId') ? listFiles(query()) : ('no company' as const)),
  (state) => {
    list = state.is === 'failed' ? { ...state, reason: `Error: ${state.reason}` } : state;
    // Download, Share and Delete must never act on a file that is no longer in sight.
    if (selected && !filesShown().some(({ id }) => id === selected?.id)) selectFile(undefined);
    renderTable();
  },
  () => JSON.stringify(query()),
);

function filesShown() {
  const files = list?.is === 'loaded' ? list.reply : list?.is === 'loading' ? list.earlier : undefined;
  return Array.isArray(files) ? files : [];
}

export function refreshFiles() {
  setModeChip();
  setMsg('');
  write('showing', `Showing: ${query().folderPath ?? 'all folders'}`);
  return load(true);
}

export function setModeChip() {
  const [text, tone] = !navigator.onLine
    ? ['Offline', 'warn']
    : showDeleted
      ? ['Recycle Bin', 'bad']
      : ['Live', 'blue'];
  showBadge('mode', text, tone);
}

export function toggleRecycle() {
  showDeleted = !showDeleted;
  byId('recycleBin').setAttribute('aria-pressed', String(showDeleted));
  return refreshFiles();
}

export function renderTable() {
  const search = typed('search').toLowerCase();
  const files = filesShown().filter(({ filename }) => (filename ?? '').toLowerCase().includes(search));
  write('fileCount', list?.is === 'failed' ? '-' : files.length);
  const rows = (reply: unknown) => {
    if (reply === 'no company') return emptyList('Enter Company ID then Refresh.');
    return files.length > 0 ? fileTable(files) : emptyList('No files found in this folder.');
  };
  render(list ? listContents(list, rows, refreshFiles) : loadingList('Loading...'), byId('files'));
}

function selectFile(file: VaultFile | undefined) {
  selected = file;
  renderTable();
  void updatePreview(file);
}

function preview(file: VaultFile) {
  selectFile(file);
  byId('previewPanel').scrollIntoView({ block: 'nearest' });
}

export async function actOnSelected(action: FileAction, failure = 'Error: ') {
  const file = selected;
  if (!file) return tell('Select a file first');
  if (isActing) return;
  isActing = true;
  try {
    if (!(await action(file))) return;
    if (action === deleteSelected && selected === file) selectFile(undefined);
    void refreshFiles();
  } catch (error) {
    showFailure(failure + reasonOf(error));
  } finally {
    isActing = false;
  }
}

function fileMenu(file: VaultFile) {
  const menuAction = (action: FileAction) => () => {
    if (selected?.id !== file.id) selectFile(file);
    return actOnSelected(action, 'Menu action error: ');
  };
  return menu(`More for ${file.filename ?? 'the file'}`, [
    { label: 'Preview', run: () => preview(file) },
    { label: 'Download', run: menuAction(downloadSelected) },
    { label: 'Share link', run: menuAction(shareSelected) },
    { label: 'Restore', run: menuAction(restoreSelected) },
    { label: 'Delete', isDestructive: true, run: menuAction(deleteSelected) },
  ]);
}

const withBreaks = (path: string) =>
  path.split('/').map((segment, position) => (position > 0 ? html`/<wbr />${segment}` : segment));

const fileTable = (files: VaultFile[]) =>
  recordTable({
    label: 'Files',
    rows: files,
    key: ({ id }) => id,
    rowClass: ({ id }) => (id === selected?.id ? 'selected' : ''),
    columns: [
      {
        heading: 'File',
        cell: (file) =>
          html`<button
              type="button"
              class="bv-textButton chooses"
              aria-pressed=${file.id === selected?.id}
              @click=${() => preview(file)}
            >
              ${file.filename}
            </button>
            ${file.isDeleted ? badge('DELETED', 'bad') : nothing}
            <div class="bv-meta">${formatBytes(file.sizeBytes)}</div>`,
      },
      { heading: 'Folder', cell: ({ folderPath }) => withBreaks(folderPath || '-') },
      { heading: 'ISO', is: 'status', cell: ({ isoCategory }) => (isoCategory ? badge(isoCategory, 'blue') : '-') },
      { heading: 'Type', cell: ({ docType }) => docType || '-' },
      { heading: 'Status', cell: ({ status }) => status || '-' },
      { heading: 'Updated', cell: ({ updatedAt }) => fmtIso(updatedAt) },
      { heading: 'Actions', is: 'actions', cell: fileMenu },
    ],
  });
