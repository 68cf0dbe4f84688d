import { byId } from '../ui/by-id.ts';
import { setPanelToast, showProgress } from '../ui/message-line.ts';

/** The message line keeps its text until the next one. */
export const setMsg = (text: string, id = 'message') => showProgress(id, text);

export function showFailure(text: string, id = 'message') {
  setPanelToast(id, text, false);
  byId(id).scrollIntoView({ block: 'nearest' });
}

/** The vault's forms are seldom used, and come when one is. Nothing, and the user is told, when they do not arrive. */
export const questions = () =>
  import('./questions.ts').catch(
    () => void showFailure('This part of the page did not arrive. Check your signal, then reload.'),
  );
