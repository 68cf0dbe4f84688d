import type { VaultFile, VaultUploadRequest } from '../../../src/vault/records.ts';
import { kind } from '../../store.ts';

export interface KeptVaultFile extends Omit<VaultFile, 'id'>, Pick<VaultUploadRequest, 'siteId' | 'jobId' | 'module'> {
  /** The number of its bytes in `store.bytes`. */
  content: number;
}

export const vaultFiles = kind<KeptVaultFile>('vault-files');

/** An upload that has been asked for and not completed. Its number is the storage key. */
export const vaultUploads = kind<{ content?: number; size?: number }>('vault-uploads');
