import { ApiError } from '../runtime/request.ts';
import { askYesNo } from '../ui/dialogs.ts';

/** A gateway's error says as little about the backend's work as a lost connection does. */
export const mayHaveArrived = (error: unknown) => !(error instanceof ApiError) || error.status >= 502;

/**
 * Claims and ledger entries carry no key by which the backend could know one that comes twice.
 * So whatever went out without an answer goes again only after `question`. False when that was declined.
 */
export function askingBeforeRepeat(question: string) {
  const unanswered = new Set<string>();
  return async (name: string, send: () => Promise<unknown>) => {
    const confirmation = { about: name, verb: 'Send again', isDestructive: true };
    if (unanswered.has(name) && !(await askYesNo(question, confirmation))) return false;
    try {
      await send();
    } catch (error) {
      if (mayHaveArrived(error)) unanswered.add(name);
      throw error;
    }
    unanswered.delete(name);
    return true;
  };
}
