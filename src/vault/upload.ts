import { cleanFolder } from '../drive/records.ts';
import { reasonOf } from '../runtime/request.ts';
import { whileBusy } from '../ui/busy.ts';
import { byId, input, typed } from '../ui/by-id.ts';
import { chooseFiles } from '../ui/choose-files.ts';
import { markInvalid } from '../ui/field-error.ts';
import { setPanelToast } from '../ui/message-line.ts';
import { holdPageWhile } from '../ui/unsent.ts';
import { refreshFiles } from './files.ts';
import { setMsg, showFailure } from './message.ts';
import type { VaultUploadRequest } from './records.ts';
import { completeUpload, requestUpload, storeBytes } from './requests.ts';
import { selectedMainFolder } from './tree.ts';

const button = byId<HTMLButtonElement>('upload');
const progress = byId<HTMLProgressElement>('progress');
/** A line of its own: browsing on during an upload must not wipe what became of it. */
const line = 'uploadMessage';

holdPageWhile(() => button.disabled);

export async function triggerUpload() {
  if (!typed('companyId')) {
    byId<HTMLDetailsElement>('filing').open = true;
    return markInvalid(input('companyId'), 'Company ID required');
  }
  const [file] = await chooseFiles();
  if (file) await whileBusy(button, 'Upload', () => upload(file));
}

const requestFor = ({ name, type }: File): VaultUploadRequest => ({
  companyId: typed('companyId'),
  siteId: typed('siteId') || null,
  jobId: typed('jobId') || null,
  folderPath: cleanFolder(typed('folderPath') || selectedMainFolder()),
  filename: name,
  mimeType: type || 'application/octet-stream',
  module: typed('module') || 'highways',
  isoCategory: typed('isoCategory') || null,
  docType: typed('docType') || null,
  status: typed('status') || 'Draft',
});

async function upload(file: File) {
  const request = requestFor(file);
  try {
    if (file.size === 0) throw new Error('This file is empty.');
    setMsg('Preparing upload...', line);
    const { uploadUrl, storageKey } = await requestUpload(request);
    setMsg('Uploading file...', line);
    Object.assign(progress, { hidden: false, value: 0 });
    await storeBytes(uploadUrl, file, request.mimeType, (share) => (progress.value = share));
    setMsg('Finalising...', line);
    await completeUpload({ ...request, storageKey, sizeBytes: file.size });
    setPanelToast(line, 'Uploaded OK');
    void refreshFiles();
  } catch (error) {
    showFailure(`Upload error: ${reasonOf(error)}`, line);
  }
  progress.hidden = true;
}
