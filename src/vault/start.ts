import { companyIdOf, signedInUser } from '../runtime/me.ts';
import { wireActions } from '../ui/actions.ts';
import { byId, input } from '../ui/by-id.ts';
import { deleteSelected, downloadSelected, shareSelected } from './file-actions.ts';
import { actOnSelected, refreshFiles, renderTable, setModeChip, toggleRecycle } from './files.ts';
import { updatePreview } from './preview.ts';
import { createNewFolder, renderAllJobFoldersStructured, startTree } from './tree.ts';
import { triggerUpload } from './upload.ts';

let knowsUser = false;

async function fillCompany() {
  const companyId = companyIdOf(await signedInUser());
  input('companyId').value ||= companyId;
  if (!input('companyId').value) byId<HTMLDetailsElement>('filing').open = true;
  knowsUser = true;
  await refreshFiles();
}

wireActions(document.body, {
  refreshFiles: { run: refreshFiles },
  toggleRecycle: { run: toggleRecycle },
  triggerUpload: { run: triggerUpload },
  createNewFolder: { run: createNewFolder },
  showJobFolders: { run: renderAllJobFoldersStructured },
  downloadSelected: { run: () => actOnSelected(downloadSelected) },
  shareSelected: { run: () => actOnSelected(shareSelected) },
  deleteSelected: { run: () => actOnSelected(deleteSelected) },
});
input('search').addEventListener('input', renderTable);
// Beside one site's number stand no files of another.
for (const name of ['companyId', 'siteId', 'jobId', 'module', 'folderPath'])
  input(name).addEventListener('change', refreshFiles);
// The whole row answers to a press; its name is the button for those who use keys.
byId('files').addEventListener('click', ({ target }) => {
  if (!(target as Element).closest('button, .bv-menu'))
    (target as Element).closest('tr')?.querySelector<HTMLElement>('.chooses')?.click();
});
for (const change of ['online', 'offline']) addEventListener(change, setModeChip);

setModeChip();
renderTable();
void updatePreview();
startTree(() => knowsUser && refreshFiles());
void fillCompany();
