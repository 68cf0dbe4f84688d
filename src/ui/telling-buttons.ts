import { tell } from './dialogs.ts';

/** Lets everything with `data-tells` say that text when it is pressed: for pages that only demonstrate. */
for (const button of document.querySelectorAll<HTMLElement>('[data-tells]')) {
  button.addEventListener('click', () => tell(button.dataset.tells!));
}
