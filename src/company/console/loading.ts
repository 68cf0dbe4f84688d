import { render } from 'lit-html';
import { ApiError, apiFetch, type ApiOptions, newestWins, reasonOf } from '../../runtime/request.ts';
import { asRecord, firstText } from '../../runtime/text.ts';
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

/** Loads panels into the area of that id. Of two that overlap, the one asked for last is shown. */
export function loaderFor(id: string) {
  const area = byId(id);
  const startLoad = newestWins();
  return async function load(panel: Panel) {
    const isNewest = startLoad();
    if (!panel.alert) render(loadingList('Loading...'), area);
    try {
      const reply = await ask(panel.path, panel.failure ?? 'Fetch failed');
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
