import { patienceFor } from '../drive/records.ts';
import { withProgress } from '../runtime/progress.ts';
import { apiData, type ApiOptions, apiResponse, type Query } from '../runtime/request.ts';
import { readStored } from '../runtime/stored.ts';
import { isWebAddress } from '../ui/new-tab.ts';
import { once } from '../ui/unanswered.ts';
import type { VaultFile, VaultUploadRequest } from './records.ts';

async function api<Reply>(path: string, options: ApiOptions = {}) {
  if (!readStored('firebaseIdToken')) throw new Error('Missing token. Sign in again: firebaseIdToken is not stored.');
  return apiData<Reply>(`/api/vault/${path}`, { succeedsBy: 'no denial', ...options });
}

function checked(address: unknown) {
  if (!isWebAddress(address)) throw new Error('The backend gave no usable address.');
  return address;
}

export async function listFiles(query: Query) {
  const files = await api<VaultFile[]>('files', { query });
  if (!Array.isArray(files)) throw new Error('The backend gave no list of files.');
  return files;
}

export async function requestUpload(body: VaultUploadRequest) {
  const ticket = await api<{ uploadUrl?: string; storageKey: string }>('request-upload', { method: 'POST', body });
  return { ...ticket, uploadUrl: checked(ticket.uploadUrl) };
}

/** The address carries its own permission and belongs to somebody else's store, which must never see the user's token. */
export async function storeBytes(uploadUrl: string, file: File, mimeType: string, report: (share: number) => void) {
  const { ok, status } = await apiResponse(uploadUrl, {
    method: 'PUT',
    body: file,
    headers: { 'Content-Type': mimeType },
    token: null,
    credentials: 'omit',
    patience: patienceFor(file),
    via: withProgress(report),
  });
  if (!ok) throw new Error(`Upload failed: ${status}`);
}

export const completeUpload = (body: VaultUploadRequest & { storageKey: string; sizeBytes: number }) =>
  api('complete-upload', {
    method: 'POST',
    body,
    // Not by all that is sent: each attempt has a storage key of its own.
    through: once({
      about: body.filename,
      key: [body.filename, body.sizeBytes, body.siteId, body.jobId, body.folderPath],
    }),
  });

const pathOf = ({ id }: VaultFile) => `file/${encodeURIComponent(id)}`;

export const downloadAddressOf = async (file: VaultFile) =>
  checked((await api<{ downloadUrl?: string }>(`${pathOf(file)}/download-url`)).downloadUrl);

export const recycle = (file: VaultFile) => api(pathOf(file), { method: 'DELETE' });
export const restore = (file: VaultFile) => api(`${pathOf(file)}/restore`, { method: 'POST', isDecision: true });

export const share = async ({ id }: VaultFile, expiresDays: number) =>
  checked((await api<{ shareUrl?: string }>('share', { method: 'POST', body: { fileId: id, expiresDays } })).shareUrl);
