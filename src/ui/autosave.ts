import { hasSomebodyElseSignedIn } from '../runtime/owner.ts';
import { aboutToSignOutEvent, signingOutEvent } from '../runtime/sign-out.ts';
import { refreshToken, tokenRunsOutWithin } from '../runtime/token.ts';
import { askYesNo } from './dialogs.ts';

/**
 * Saves a form by itself when its user pauses. What nobody may lose:
 * edits made while a save is under way are sent after it, what is not saved yet is sent when the page is left
 * or the user signs out, and where that cannot work the user is asked before leaving.
 */
export interface Autosave {
  /** After an edit: restarts the wait. */
  schedule(): void;
  /** Sends at once; false when it did not get through. */
  saveNow(): Promise<boolean>;
  hasUnsavedEdits(): boolean;
}

interface Options {
  /** Milliseconds between the last edit and the save. */
  pause: number;
  /**
   * Sends the form as it stands now, and throws when that fails.
   * A page that is being left gets no replies any more: then everything has to be sent at once, with `keepalive`.
   */
  save: (isLeaving: boolean) => Promise<void>;
  /** Called with the first of a run of edits. If it throws, the backend is out of reach. */
  begin?: () => Promise<unknown>;
  /** Says how things stand. "saved" means that nothing is left to save. */
  show: (state: 'saving' | 'saved' | 'failed', error?: unknown) => void;
}

/** A page that is being left cannot renew its token any more. */
const tokenReserve = 120_000;
/** A phone with one bar calls itself online. What has gone unanswered for this long will hardly outlive the page. */
const hangingTime = 3000;

export function autosave({ pause, save, begin, show }: Options): Autosave {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let lastEdit = 0;
  let savedEdit = 0;
  let running: Promise<unknown> = Promise.resolve();
  let hasFailed = false;
  let isSignedOut = false;
  const unanswered = new Map<Promise<unknown>, number>();

  const watched = (request: Promise<unknown>) => {
    unanswered.set(request, Date.now());
    return request.finally(() => unanswered.delete(request));
  };
  const hangs = () => [...unanswered.values()].some((since) => Date.now() - since > hangingTime);

  const send = async (isLeaving = false) => {
    const edit = lastEdit;
    show('saving');
    try {
      await watched(save(isLeaving));
    } catch (error) {
      hasFailed = true;
      show('failed', error);
      return false;
    }
    savedEdit = Math.max(savedEdit, edit);
    hasFailed = false;
    if (!hasUnsavedEdits()) show('saved');
    return true;
  };
  const saveNow = () => {
    clearTimeout(timer);
    const saving = running.then(() => send());
    running = saving;
    return saving;
  };
  const hasUnsavedEdits = () => savedEdit < lastEdit;
  const sendBeforeLeaving = () => {
    clearTimeout(timer);
    if (hasUnsavedEdits()) void send(true);
  };

  const cannotSend = () =>
    hasFailed || hangs() || !navigator.onLine || tokenRunsOutWithin(0) || hasSomebodyElseSignedIn();
  const wouldLoseEdits = () => !isSignedOut && hasUnsavedEdits() && cannotSend();
  const askBeforeLeaving = (event: BeforeUnloadEvent) => {
    if (!wouldLoseEdits()) return;
    event.preventDefault();
    // Older browsers ask only when this is set.
    event.returnValue = 'unsaved';
  };
  /** The browser's own question would come too late: by then there is no token to save with. */
  const askBeforeSigningOut = async (event: Event) => {
    if (!wouldLoseEdits()) return;
    event.preventDefault();
    const choice = { verb: 'Log out', decline: 'Stay', isDestructive: true };
    isSignedOut = await askYesNo('Your last change has not been saved yet. Log out and lose it?', choice);
    if (isSignedOut) (event as CustomEvent<() => void>).detail();
  };
  const beginEditing = async () => {
    if (tokenRunsOutWithin(tokenReserve)) await refreshToken();
    await begin?.().catch(() => (hasFailed = hasUnsavedEdits()));
  };

  const tryAgain = () => void (hasUnsavedEdits() && saveNow());

  // A phone that comes out of a pocket may have a signal again without having noticed that it was gone.
  document.addEventListener('visibilitychange', () => (document.hidden ? sendBeforeLeaving() : tryAgain()));
  addEventListener('pagehide', sendBeforeLeaving);
  addEventListener(aboutToSignOutEvent, askBeforeSigningOut);
  addEventListener(signingOutEvent, sendBeforeLeaving);
  addEventListener('beforeunload', askBeforeLeaving);
  addEventListener('online', tryAgain);

  return {
    schedule() {
      if (!hasUnsavedEdits()) void watched(beginEditing());
      lastEdit++;
      show('saving');
      clearTimeout(timer);
      timer = setTimeout(saveNow, pause);
    },
    saveNow,
    hasUnsavedEdits,
  };
}
