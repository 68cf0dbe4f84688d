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
