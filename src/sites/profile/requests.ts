import { backendBase } from '../../runtime/base.ts';
import { apiData, type ApiOptions } from '../../runtime/request.ts';
import { asText } from '../../runtime/text.ts';
import { openFile } from '../../ui/files.ts';

/** The body of a successful reply. A refusal throws with the text to show. */
export async function askBackend<T = unknown>(path: string, options?: ApiOptions): Promise<T> {
  if (!backendBase()) throw new Error('API base is missing (runtime-config failing).');
  return apiData<T>(path, { ...options, errorFields: ['error'] });
}

/** Shows the stored document or record behind a register's entry in a new window. */
export async function openRecordRef(ref: unknown) {
  if (asText(ref))
    await openFile(`/api/records/get-ref?ref=${encodeURIComponent(asText(ref))}`, { what: 'record', mayBePage: true });
}
