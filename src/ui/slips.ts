/** What a hand does without meaning it changes nothing, sends nothing and takes no page away. */
export function ignoreSlips() {
  addEventListener('keydown', ignoreHeldEnter, true);
  addEventListener('wheel', leaveNumberField, { passive: true });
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

/** Else a page that scrolls past the pointer would count the figure up or down. */
function leaveNumberField({ target }: Event) {
  const field = document.activeElement;
  if (field === target && field instanceof HTMLInputElement && field.type === 'number') field.blur();
}

/** A file that misses its field would be opened in place of the page, and all that was typed would be gone. */
function keepPage(event: DragEvent) {
  const isFileField = (event.target as Element).matches?.('input[type="file"]');
  if (event.dataTransfer?.types.includes('Files') && !isFileField) event.preventDefault();
}
