import { byId } from '../ui/by-id.ts';
import { setPanelToast, showProgress } from '../ui/message-line.ts';

/** The message line keeps its text until the next one. */
export const setMsg = (text: string, id = 'message') => showProgress(id, text);

export function showFailure(text: string, id = 'message') {
  setPanelToast(id, text, false);
  byId(id).scrollIntoView({ block: 'nearest' });
}
