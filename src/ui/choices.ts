import { html } from 'lit-html';
import { live } from 'lit-html/directives/live.js';

export interface Choice {
  value: string;
  label: string;
}

/**
 * The choices of a list, with the record's own value among them. Without it the browser would show the first choice
 * and saving the record would change it silently. It stands first, away from the mightiest choice at a list's end.
 */
export function withStored(choices: readonly Choice[], stored: unknown): Choice[] {
  const value = String(stored ?? '');
  const isKnown = !value || choices.some((choice) => choice.value === value);
  return isKnown ? [...choices] : [{ value, label: value }, ...choices];
}

/** The options of a `<select>`, with the chosen value among them even if the list lacks it. */
export const options = (choices: readonly (Choice | string)[], chosen?: unknown) =>
  withStored(choices.map(asChoice), chosen).map(
    ({ value, label }) =>
      html`<option value=${value} .selected=${live(value === String(chosen ?? ''))}>${label}</option>`,
  );

export const asChoice = (choice: Choice | string): Choice =>
  typeof choice === 'string' ? { value: choice, label: choice } : choice;

/**
 * For the `keydown` of a list whose every change is saved at once. While the list is shut, an arrow or a letter would
 * choose for good: it opens the list instead.
 */
export function openBeforeChoosing(event: KeyboardEvent) {
  const list = event.currentTarget as HTMLSelectElement;
  const wouldChoose =
    /^(Arrow\w+|Page\w+|Home|End|\S)$/.test(event.key) && !event.ctrlKey && !event.metaKey && !event.altKey;
  if (!wouldChoose || !list.showPicker) return;
  event.preventDefault();
  list.showPicker();
}
