import { reasonOf } from '../runtime/request.ts';
import { whileBusy } from '../ui/busy.ts';
import { byId, input } from '../ui/by-id.ts';
import { markInvalid } from '../ui/field-error.ts';
import { setPanelToast, showProgress } from '../ui/message-line.ts';
import { whenSubmitted } from '../ui/submit.ts';

/** Handles a form while its main button is busy, so that a double press sends once. */
export function onSubmit(id: string, busy: string, work: (form: HTMLFormElement) => Promise<unknown>) {
  const form = byId<HTMLFormElement>(id);
  const button = [...form.elements].find((element) =>
    element.matches('button:not([type]), [type="submit"]'),
  ) as HTMLButtonElement;
  whenSubmitted(form, () => void whileBusy(button, busy, () => work(form)));
}

/** The same for a form that its button alone sends, and not Enter in a field. */
export function onPress(id: string, busy: string, work: (form: HTMLFormElement) => Promise<unknown>) {
  byId(id).dataset.byButton = '';
  onSubmit(id, busy, work);
}

/** Tells in a message line that work has begun, and then what it answers or why it failed. False if it did. */
export async function reporting(line: string, progress: string, work: () => Promise<string>, otherwise = 'Failed.') {
  showProgress(line, progress);
  try {
    setPanelToast(line, await work());
    return true;
  } catch (error) {
    setPanelToast(line, reasonOf(error) || otherwise, false);
    return false;
  }
}

/** Leads to the field, and is thrown so that the reason is told like any other. */
export function faultAt(id: string, text: string) {
  markInvalid(input(id));
  return new Error(text);
}

/** A place of the page, cleared of what stood there for the time until the script came. */
export function placeOf(id: string) {
  const place = byId(id);
  place.replaceChildren();
  return place;
}
