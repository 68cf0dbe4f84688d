import { readStored, writeStored } from '../runtime/stored.ts';
import { signedOutEvent } from '../runtime/wrapper.ts';
import { askYesNo } from './dialogs.ts';
import { openInNewTab } from './new-tab.ts';

export const askBeforeLeaving = (hasUnsent: () => unknown) =>
  addEventListener('beforeunload', (event) => hasUnsent() && event.preventDefault());

/** While a page holds the only copy of something, the browser asks before leaving, and a lapsed sign-in does not leave. */
export function holdPageWhile(hasUnsent: () => unknown) {
  askBeforeLeaving(hasUnsent);
  addEventListener(signedOutEvent, (event) => {
    if (!hasUnsent()) return;
    event.preventDefault();
    void offerSignIn();
  });
}

export const mayDiscard = (about?: string) =>
  askYesNo('Discard your entries?', { about, verb: 'Discard', decline: 'Go on', isDestructive: true });

const entriesIn = new WeakMap<Element, () => unknown>();
let isWatchingDialogs = false;

/**
 * "Cancel" is pressed; Escape and a phone's back gesture are easily made by accident. So a dialog with entries asks
 * before they close it, and the browser before it leaves the page. While something is on its way the dialog stays:
 * that cannot be called back, and its outcome is told there.
 */
export function keepEntriesOf(dialog: HTMLDialogElement, hasEntries: () => unknown) {
  const isSending = () => dialog.querySelector('[inert], [aria-busy="true"]');
  let isForced = false;
  let scrolledTo = 0;
  let isAsking = false;

  const offerToDiscard = async () => {
    if (isAsking || isSending()) return;
    isAsking = true;
    if (await mayDiscard(dialog.ariaLabel ?? undefined)) dialog.close();
    isAsking = false;
  };
  dialog.addEventListener('cancel', (event) => {
    // Cancelling the choice of a file sends an event of the same name up from its field.
    if (event.target !== dialog || !(isSending() || hasEntries())) return;
    scrolledTo = dialog.scrollTop;
    isForced = !event.cancelable;
    event.preventDefault();
    if (!isForced) void offerToDiscard();
  });
  // A browser lets a page refuse only once in a row. The next time it closes the dialog, which then comes back.
  dialog.addEventListener(
    'close',
    (event) => {
      if (!isForced) return;
      isForced = false;
      event.stopImmediatePropagation();
      dialog.showModal();
      dialog.scrollTop = scrolledTo;
      void offerToDiscard();
    },
    true,
  );

  entriesIn.set(dialog, hasEntries);
  if (!isWatchingDialogs) holdPageWhile(() => openDialogs().some((open) => entriesIn.get(open)?.()));
  isWatchingDialogs = true;
  return () => (hasEntries() ? offerToDiscard() : dialog.close());
}

const openDialogs = () => [...document.querySelectorAll('dialog[open]')];

/** The position of the choice that an untouched field shows. */
export const firstChoice = ({ options }: HTMLSelectElement) =>
  Math.max(
    0,
    [...options].findIndex(({ defaultSelected }) => defaultSelected),
  );

/** Whether somebody has entered anything that the form did not have from the start. */
export const isFilledIn = (form: Element) =>
  [...form.querySelectorAll<HTMLInputElement | HTMLSelectElement>('input, textarea, select')].some((field) =>
    'options' in field
      ? field.selectedIndex !== firstChoice(field)
      : field.value !== field.defaultValue || field.checked !== field.defaultChecked,
  );

/**
 * Texts of which a page has made something are no entries any more, and nobody is asked about them. The tab remembers
 * them, for after "Back" they stand in the fields again.
 */
export const noteUsed = (form: string, texts: string) =>
  writeStored(`bv_used_texts:${form}`, texts.trim(), 'sessionStorage');
export const isUsed = (form: string, texts: string) =>
  ['', readStored(`bv_used_texts:${form}`, 'sessionStorage')].includes(texts.trim());

let isOffering = false;

/** All tabs share the session. */
export async function offerSignIn() {
  if (isOffering) return;
  isOffering = true;
  const agrees = await askYesNo(
    'Your entries are still here. Sign in again in another tab, then come back and try again.',
    {
      about: 'You are signed out',
      verb: 'Sign in',
    },
  );
  isOffering = false;
  if (agrees) openInNewTab('/login');
}
