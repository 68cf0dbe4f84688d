import {
  ApiError,
  apiResponse,
  type ApiOptions,
  isMarkup,
  readJsonSafe,
  reasonOf,
  type RefusalWords,
  refusalText,
  tellPlainly,
} from '../runtime/request.ts';
import { saveFile } from './save-file.ts';

/** Files that the backend gives to signed-in people only, so that a plain link cannot fetch them. */

interface FileOptions extends ApiOptions, RefusalWords {
  /** For an address at which the backend itself may answer with a web page. */
  mayBePage?: boolean;
}

/** The file under the name that the backend gave it. A refusal throws: an error is never taken for the file. */
export async function fetchFile(path: string, options: FileOptions = {}): Promise<File> {
  const reply = await apiResponse(path, { patience: 600_000, ...options });
  if (!reply.ok) {
    const data = await readJsonSafe(reply);
    throw new ApiError(refusalText(data, reply.status, options), reply.status, data);
  }
  const type = (reply.headers.get('Content-Type') ?? '').split(';')[0]!.trim().toLowerCase();
  const name = nameIn(reply.headers.get('Content-Disposition') ?? '');
  const file = new File([await reply.blob().catch(tellPlainly)], name, { type });
  const mayBePage = options.mayBePage || [name, path].some(namesPage);
  // Some servers call every text a web page, a CSV too.
  const raw = type === 'text/html' && !mayBePage ? await file.text() : '';
  if (isMarkup(raw)) throw new ApiError(refusalText({ raw }, reply.status), reply.status, {});
  return file;
}

const namesPage = (name = '') => /\.s?html?$/i.test(name);

function nameIn(disposition: string) {
  const name = /filename\*=UTF-8''([^;]+)/i.exec(disposition)?.[1] ?? /filename="?([^";]+)/.exec(disposition)?.[1];
  try {
    return decodeURIComponent(name ?? 'download');
  } catch {
    return name!;
  }
}

export async function downloadFile(path: string, name?: string, options?: FileOptions) {
  const file = await fetchFile(path, { mayBePage: namesPage(name), ...options });
  saveFile(name ?? file.name, file);
}

/**
 * Shows a file in a window of its own, and says there when it could not be had. False in that case.
 * Call it while a press is being answered: later a browser opens no window, and the file is saved instead.
 */
export async function openFile(
  source: string | (() => Promise<Blob> | Blob),
  { what = 'file', ...options }: FileOptions & { what?: string } = {},
): Promise<boolean> {
  const view = window.open('', '_blank');
  const viewer = await import('./file-viewer.ts');
  viewer.showLoading(view);
  try {
    await viewer.showFile(await (typeof source === 'string' ? fetchFile(source, options) : source()), view);
    return true;
  } catch (error) {
    await viewer.showFailure(`The ${what} could not be opened: ${reasonOf(error)}`, view);
    return false;
  }
}
