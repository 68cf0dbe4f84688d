import { render } from 'lit-html';
import {
  ApiError,
  apiFetch,
  type ApiOptions,
  apiResponse,
  newestWins,
  reasonOf,
  tellPlainly,
} from '../../runtime/request.ts';
import { asRecord, firstText, parseJson } from '../../runtime/text.ts';
import { byId } from '../../ui/by-id.ts';
import { tell } from '../../ui/dialogs.ts';
import { failedLoad, loadingList } from '../../ui/list-card.ts';
import type { Fields, Panel } from './panels.ts';

/** The reply's fields. A refusal throws the console's own words for it, or with `tellsError` the backend's. */
export async function ask(
  path: string,
  failure: string,
  options: ApiOptions & { tellsError?: boolean } = {},
): Promise<Fields> {
  const { ok, status, data } = await apiFetch(path, options);
  const reply = asRecord(data);
  // Of a change only the status counts; a report's reply is read.
  const isUnreadable = 'raw' in reply && (!options.method || options.body instanceof FormData);
  if (ok && !isUnreadable) return reply;
  throw new ApiError(
    firstText((options.tellsError && reply.error) || '', failure.replace('{status}', String(status))),
    status,
    data,
  );
}

/** The reply as it came: members whose value is null are there too. */
export async function askExactly(path: string, failure: string): Promise<Fields> {
  const response = await apiResponse(path);
  const reply = parseJson(await response.text().catch(tellPlainly));
  if (response.ok && reply) return asRecord(reply);
  throw new ApiError(failure, response.status, reply);
}

/** Loads panels into the area of that id. Of two that overlap, the one asked for last is shown. */
export function loaderFor(id: string) {
  const area = byId(id);
  const startLoad = newestWins();
  return async function load(panel: Panel) {
    const isNewest = startLoad();
    if (!panel.alert) render(loadingList('Loading...'), area);
    try {
      const { path, failure = 'Fetch failed', isExact } = panel;
      const reply = await (isExact ? askExactly : ask)(path, failure);
      if (isNewest()) render(panel.view(reply), area);
    } catch (failure) {
      if (panel.alert) void tell(panel.alert + reasonOf(failure));
      else if (isNewest())
        render(
          failedLoad(`Error: ${reasonOf(failure)}`, () => load(panel)),
          area,
        );
    }
  };
}
