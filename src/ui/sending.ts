import { reasonOf } from '../runtime/request.ts';
import { whileBusy } from './busy.ts';
import { tell } from './dialogs.ts';

/** The user was asked whether to send something again, and said no. */
export class NotRepeated extends Error {}

/** Sends a change while its button is busy. A refusal is told in a dialog, after the words for what has failed. */
export const changeFrom = (button: HTMLButtonElement, label: string, failure: string, change: () => Promise<unknown>) =>
  whileBusy(button, label, async () => {
    try {
      await change();
    } catch (error) {
      if (!(error instanceof NotRepeated)) await tell(`${failure}${reasonOf(error)}`);
    }
  });

/**
 * For a form that is being sent. The function that it gives empties the form when its contents have arrived,
 * but for what has been typed meanwhile: that may be the next visitor.
 */
export function emptyWhenSent(form: HTMLFormElement) {
  const fields = [...form.querySelectorAll<HTMLInputElement>('input, textarea')];
  const sent = fields.map((field) => [field, field.value] as const);
  return () => {
    for (const [field, value] of sent) if (field.value === value) field.value = '';
  };
}
