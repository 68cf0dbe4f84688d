/*
 * Sends an order's text, file or both to the backend and gives the job it suggests, or undefined
 * when the answer has none.
 */
import { apiData, formWith } from '../runtime/request.ts';
import type { JobSuggestion } from './records.ts';

export async function extractJob(orderText: string, orderFile?: File) {
  const body = formWith({ order_text: orderText || undefined, order_file: orderFile });
  const options = { method: 'POST', body, succeedsBy: 'no denial' } as const;
  return (await apiData<{ suggestion?: JobSuggestion } | null>('/api/highways/ai/extract-job', options))?.suggestion;
}
