import { rememberPlace } from './focus.ts';

/** Runs the work while the button is disabled and says so; nothing is sent twice. The button returns as it was. */
export async function whileBusy<T>(
  button: HTMLButtonElement,
  label: string,
  work: () => Promise<T>,
): Promise<T | undefined> {
  if (button.disabled) return undefined;
  const face = [...button.childNodes];
  const focused = document.activeElement as HTMLElement | null;
  const returnToPlace = rememberPlace(button);
  button.disabled = true;
  button.setAttribute('aria-busy', 'true');
  // The three dots of a menu have room for the spinner alone.
  button.replaceChildren(button.matches('.dots') ? '' : label);
  try {
    return await work();
  } finally {
    button.replaceChildren(...face);
    button.removeAttribute('aria-busy');
    button.disabled = false;
    // A disabled button loses the focus, and so does a field in a form that is shut meanwhile: whoever works by
    // keyboard would start again at the top of the page.
    if (document.activeElement === document.body) focused?.focus({ preventScroll: true });
    if (focused === button) returnToPlace();
  }
}

const sendings = new WeakMap<HTMLElement, number>();

/**
 * Shuts a form, or some parts of it, while it is sent. What is typed meanwhile would be emptied with it, go in its
 * place, or be in no record. Where two are under way, it opens after the second.
 */
export async function whileShut<T>(form: HTMLElement | Iterable<HTMLElement>, send: () => Promise<T>): Promise<T> {
  const parts = form instanceof HTMLElement ? [form] : [...form];
  const count = (change: number) => {
    for (const part of parts) {
      sendings.set(part, (sendings.get(part) ?? 0) + change);
      part.inert = sendings.get(part)! > 0;
    }
  };
  count(1);
  try {
    return await send();
  } finally {
    count(-1);
  }
}
