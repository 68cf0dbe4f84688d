import { companyIdOf, signedInUser } from '../runtime/me.ts';
import { apiData, ApiError, type JudgedOptions, reasonOf } from '../runtime/request.ts';
import { NotRepeated } from '../ui/sending.ts';
import { once } from '../ui/unanswered.ts';
import type { FinanceReplies } from './records.ts';

export const ownCompany = async () => companyIdOf(await signedInUser());

export const readFinance = async <Path extends keyof FinanceReplies>(path: Path) =>
  apiData<FinanceReplies[Path]>(`/api/finance/${path}`, { query: { company_id: await ownCompany() } });

export const postFinance = <Reply>(path: string, body: unknown) =>
  apiData<Reply & { message?: string }>(`/api/finance/${path}`, { method: 'POST', body, through: once() });

/** A refusal is told as "Error: …"; a failure without the backend's word begins with `failure`. */
export async function askMcr<Reply>(path: string, failure: string, options: JudgedOptions): Promise<Reply> {
  try {
    return await apiData<Reply>(`/api/mcr/${path}`, { succeedsBy: 'success', ...options });
  } catch (error) {
    if (error instanceof NotRepeated) throw error;
    const isRefusal = error instanceof ApiError && !('raw' in error.data);
    throw new Error(`${isRefusal ? 'Error' : failure}: ${reasonOf(error)}`);
  }
}
