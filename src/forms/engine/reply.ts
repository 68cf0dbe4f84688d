import { apiFetch, type ApiOptions } from '../../runtime/request.ts';

/** For replies that tell of success and refusal in their own fields, whatever their status. */
export async function replyTo(path: string, options?: ApiOptions) {
  const { data } = await apiFetch(path, options);
  if (data?.raw !== undefined) throw new Error('The reply is not readable');
  return data;
}
