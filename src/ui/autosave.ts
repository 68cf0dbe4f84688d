/**
 * Saves a form by itself when its user pauses. What nobody may lose:
 * edits made while a save is under way are sent after it, and what is not saved yet is sent when the page is left.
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
  /** Says how things stand. "saved" means that nothing is left to save. */
  show: (state: 'saving' | 'saved' | 'failed', error?: unknown) => void;
}

export function autosave({ pause, save, show }: Options): Autosave {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let lastEdit = 0;
  let savedEdit = 0;
  let running: Promise<unknown> = Promise.resolve();
  const askBeforeLeaving = (event: Event) => hasUnsavedEdits() && event.preventDefault();

  const send = async (isLeaving = false) => {
    const edit = lastEdit;
    show('saving');
    try {
      await save(isLeaving);
    } catch (error) {
      addEventListener('beforeunload', askBeforeLeaving);
      show('failed', error);
      return false;
    }
    savedEdit = Math.max(savedEdit, edit);
    removeEventListener('beforeunload', askBeforeLeaving);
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

  const tryAgain = () => void (hasUnsavedEdits() && saveNow());

  // A phone that comes out of a pocket may have a signal again without having noticed that it was gone.
  document.addEventListener('visibilitychange', () => (document.hidden ? sendBeforeLeaving() : tryAgain()));
  addEventListener('pagehide', sendBeforeLeaving);
  addEventListener('online', tryAgain);

  return {
    schedule() {
      lastEdit++;
      show('saving');
      clearTimeout(timer);
      timer = setTimeout(saveNow, pause);
    },
    saveNow,
    hasUnsavedEdits,
  };
}
