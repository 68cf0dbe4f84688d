import { tell } from '../../ui/dialogs.ts';
import { asBlank } from '../../ui/paper.ts';
import { formAddress, type FormKey } from './records.ts';

export const noPageYet = 'No digital form yet';

/** Some catalogues list forms that have no page. */
export const tellNoPage = (title: string) =>
  tell(`"${title}" has no digital form yet.\n\nUse your company's paper form for now.`);

/** A blank to fill in by hand is the form's own page, printed empty. */
export async function printBlank(form: FormKey) {
  const view = window.open(formAddress(form) + asBlank, '_blank');
  if (view) view.addEventListener('load', () => view.print(), { once: true });
  else await tell('The browser did not open the form. Allow pop-ups for this site and try again.');
}
