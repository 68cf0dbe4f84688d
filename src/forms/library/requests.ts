/*
 * Sends the library's requests to the backend and turns the replies into typed values. Scanning,
 * digitising and quick analysis go through `askService`, whose callers have to look at `success`
 * themselves. The readers of lists and submissions throw instead when a reply lacks its outer
 * shape. These checks are shallow: the entries of a list and the fields of a submission are taken
 * on trust from the backend.
 */
import { apiData, apiFetch, formWith, refusalText } from '../../runtime/request.ts';
import { getStoredToken } from '../../runtime/session.ts';
import { asRecord } from '../../runtime/text.ts';
import { patienceForAi } from '../../rams/records.ts';
import { fetchFile } from '../../ui/files.ts';
import type { QuickAnalyzeResult } from './assistant/records.ts';
import type { ComplianceDailyStat, OperativeCompliance } from './compliance/records.ts';
import type { DailyFormSubmission, MyFormItem, Place, SubmissionSignature } from './daily/records.ts';

export const companyLogo = () => fetchFile('/api/admin/settings/logo', { token: getStoredToken() });

interface Verdict {
  success?: boolean;
  error?: string;
}

/** These services say by `success` whether they could help, whatever the status. Only a reply that is none throws. */
async function askService<Reply>(path: string, body: unknown, patience?: number) {
  const { status, data } = await apiFetch<Verdict & Partial<Reply>>(path, { method: 'POST', body, patience });
  // `typeof null` is "object", so null needs its own test, and both tests must come before `in`,
  // which throws on anything that is not an object.
  if (typeof data !== 'object' || data === null || 'raw' in data)
    throw new Error(refusalText({}, status, { otherwise: `The answer could not be read (HTTP ${status}).` }));
  return data;
}

export const scanForm = (file: File, theme: string, category: string) =>
  askService<{ preview_url: string }>('/api/form-ocr/scan', formWith({ file, theme, category }));

export const digitiseForm = (file: File) => askService<{ form_html: string }>('/api/upload-form', formWith({ file }));

/**
 * Of the three services this one alone sets its own patience.
 */
export const quickAnalyze = (site_id: string, work_description: string) =>
  askService<{ data: QuickAnalyzeResult }>(
    '/api/form-recommendations/quick-analyze',
    { site_id, work_description },
    patienceForAi,
  );

const unexpected = () => new Error('The backend sent an answer that could not be read.');

/**
 * An empty array is a valid answer; anything but an array throws.
 */
function listIn<Entry>(reply: unknown): Entry[] {
  if (!Array.isArray(reply)) throw unexpected();
  return reply;
}

const ofSite = (path: string, site_id: string | number) => apiData(`/api/forms${path}`, { query: { site_id } });

export async function dailyStats(site: string) {
  const reply = asRecord(await ofSite('/dashboard/compliance', site));
  // A missing `daily_stats` is an error, but one that is null means no days yet. A day without a
  // date gets an empty text, so callers can treat `date` as a string.
  if (!('daily_stats' in reply)) throw unexpected();
  return listIn<ComplianceDailyStat>(reply.daily_stats ?? []).map((day) => ({ ...day, date: day.date ?? '' }));
}

export const operativeCompliance = async (site: string) =>
  listIn<OperativeCompliance>(await ofSite('/dashboard/operatives', site));

export const myForms = async (site: number) => listIn<MyFormItem>(await ofSite('/my-forms', site));

function submissionIn(reply: unknown) {
  if (!asRecord(reply).id) throw unexpected();
  return reply as DailyFormSubmission;
}

const submissionPath = (id: DailyFormSubmission['id']) => `/api/forms/submissions/${encodeURIComponent(id)}`;

export async function createSubmission(template_id: number | string, site_id: number, place: Place) {
  const body = { template_id, site_id, ...place };
  // Creating answers with the submission wrapped in `submission`, while loading answers with the
  // submission itself.
  return submissionIn(asRecord(await apiData('/api/forms/submissions/create', { method: 'POST', body })).submission);
}

export const loadSubmission = async (id: DailyFormSubmission['id']) => submissionIn(await apiData(submissionPath(id)));

/**
 * A failed warning is swallowed, so it cannot stop what the caller does next. A failed signature
 * does reach the caller.
 */
export const warnIncomplete = (id: DailyFormSubmission['id']) =>
  apiFetch(`${submissionPath(id)}/incomplete-warning`, { method: 'POST' }).catch(() => undefined);

export const signSubmission = (id: DailyFormSubmission['id'], body: SubmissionSignature) =>
  apiData(`${submissionPath(id)}/sign`, { method: 'POST', body });
