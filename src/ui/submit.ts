/**
 * Handles a form in place of the browser. On the way in, whoever pressed the button before this script had arrived
 * (see `Screen.astro`) need not press again.
 */
export function whenSubmitted(form: HTMLFormElement, work: () => void) {
  form.addEventListener('submit', (event) => {
    event.preventDefault();
    work();
  });
  if (!form.dataset.pressed) return;
  delete form.dataset.pressed;
  form.requestSubmit();
}

/** Enter sends the form of the field that it is pressed in. A file's field is a button: there it opens the choice. */
export const wouldSend = ({ key, target }: KeyboardEvent) =>
  key === 'Enter' && (target as Element).matches('input:not([type="file"])');

/** For a form whose lists have an answer from the start: Enter in a field would send it before anybody has looked. */
export const sendByButtonOnly = (form: HTMLElement) =>
  form.addEventListener('keydown', (event) => {
    if (wouldSend(event)) event.preventDefault();
  });
