import { apiFetch, type ApiOptions, apiResponse, isMarkup, formWith, tellPlainly } from '../../runtime/request.ts';
import { asRecord, firstText, parseJson } from '../../runtime/text.ts';
import type { CompanyDataExtract, CompanySetupData, InsuranceExtract } from '../records.ts';
import { ensureFirebaseIdTokenInteractive } from './token.ts';

async function posting(body: unknown): Promise<ApiOptions> {
  await ensureFirebaseIdTokenInteractive();
  return { method: 'POST', body, credentials: 'include' };
}

const post = async <Reply>(path: string, body: FormData) => apiFetch<Reply>(path, await posting(body));

/** `notice` says how the files were read, where the service has something to say about that. */
export const extractCompanyData = (files: File[]) =>
  post<Partial<CompanyDataExtract> & { notice?: string }>('/api/ai/extract-company-data', formWith({ files }));

export const extractInsurance = (file: File) =>
  post<InsuranceExtract & { notice?: string }>('/api/ai/ocr-extract', formWith({ file, document_type: 'insurance' }));

/** Gives the reason when the backend has not taken the set-up; throws when it could not be asked. */
export async function saveSetup(setup: CompanySetupData, logo?: File) {
  // Imported rows go back as they came, and their nulls were read as absent.
  const data = JSON.stringify(setup, (_, value) => value ?? null);
  const body = logo ? formWith({ logo, data }) : JSON.parse(data);
  const reply = await apiResponse('/api/onboarding/complete', await posting(body));
  const raw = await reply.text().catch(tellPlainly);
  const { success, error, message } = asRecord(parseJson(raw));
  const { status } = reply;
  if (!reply.ok)
    return {
      status,
      text: firstText(error, message, raw.slice(0, 240), `Could not save onboarding (HTTP ${status}).`),
    };
  return success === false || isMarkup(raw)
    ? { status, text: firstText(error, message, 'Could not save onboarding.') }
    : undefined;
}
