/** What a hand does without meaning it changes nothing, sends nothing and takes no page away. */
export function ignoreSlips() {
  addEventListener('keydown', ignoreHeldEnter, true);
  addEventListener('keydown', ignoreHastyEnter);
  addEventListener('focusin', keepNumber);
  addEventListener('dragover', keepPage);
  addEventListener('drop', keepPage);
}

/** A key that is held down would send again and again, and answer each question on the way. */
function ignoreHeldEnter(event: KeyboardEvent) {
  const target = event.target as HTMLElement;
  if (event.key === 'Enter' && event.repeat && !target.matches('textarea') && !target.isContentEditable) {
    event.preventDefault();
  }
}

/** A form with `data-by-button` creates something, or has answers from the start: Enter in a field would send it half filled in. */
function ignoreHastyEnter(event: KeyboardEvent) {
  const target = event.target as Element;
  // A file's field is a button: there Enter opens the choice.
  const wouldSend = event.key === 'Enter' && target.matches('input:not([type="file"])');
  if (wouldSend && target.closest('[data-by-button]')) event.preventDefault();
}

/** Else a page that scrolls past the pointer would count the figure up or down, also while somebody is typing it. */
function keepNumber({ target: field }: Event) {
  if (!(field instanceof HTMLInputElement) || field.type !== 'number') return;
  const scrollOnly = (event: WheelEvent) => {
    event.preventDefault();
    (field.closest('dialog') ?? document.documentElement).scrollBy(event.deltaX, event.deltaY);
  };
  field.addEventListener('wheel', scrollOnly, { passive: false });
  field.addEventListener('blur', () => field.removeEventListener('wheel', scrollOnly), { once: true });
}

/** A file that misses its field would be opened in place of the page, and all that was typed would be gone. */
function keepPage(event: DragEvent) {
  const isFileField = (event.target as Element).matches?.('input[type="file"]');
  if (event.dataTransfer?.types.includes('Files') && !isFileField) event.preventDefault();
}
