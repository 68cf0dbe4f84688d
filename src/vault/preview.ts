import { html, render } from 'lit-html';
import { newestWins, reasonOf } from '../runtime/request.ts';
import { byId, write } from '../ui/by-id.ts';
import { fmtIso } from '../ui/dates.ts';
import { formatBytes } from '../ui/formats.ts';
import { emptyList, failedLoad, loadingList } from '../ui/list-card.ts';
import { previewOf, type VaultFile } from './records.ts';
import { downloadAddressOf } from './requests.ts';

const area = byId('preview');
const startPreview = newestWins();

export async function updatePreview(file?: VaultFile) {
  const isNewest = startPreview();
  write('selectionMark', file ? 'Selected' : 'None');
  write('previewName', file?.filename || '-');
  write('previewSize', file ? formatBytes(file.sizeBytes) : '-');
  write('previewFolder', file?.folderPath || '-');
  write('previewUpdated', fmtIso(file?.updatedAt));
  if (!file) return void render(emptyList('Select a file'), area);
  // Most phones show no PDF in a frame: it would stay blank, or start a download that nobody asked for.
  const canShow =
    previewOf(file.filename) === 'frame' ? navigator.pdfViewerEnabled !== false : previewOf(file.filename);
  if (!canShow) return void render(emptyList('Preview not available (download to view)'), area);

  render(loadingList(), area);
  const shown = await downloadAddressOf(file).then(
    (address) =>
      previewOf(file.filename) === 'frame'
        ? html`<iframe title="Preview of ${file.filename}" referrerpolicy="no-referrer" src=${address}></iframe>`
        : html`<img alt=${file.filename} referrerpolicy="no-referrer" src=${address} />`,
    (error) => failedLoad(`Preview error: ${reasonOf(error)}`, () => updatePreview(file)),
  );
  if (isNewest()) render(shown, area);
}
