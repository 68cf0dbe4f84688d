import type { FormPage } from './definition.ts';
import { autofillDateTime, setHiddenFields } from './shell.ts';

/** Back to how the form opened. The assignment, the sites and the company's look stay. */
export function resetForm(page: FormPage) {
  page.form.reset();
  delete page.form.dataset.unsaved;
  setHiddenFields(page);
  page.resetBlocks();
  autofillDateTime(page);
  if (page.definition.resetTakesFix) page.captureGps();
  page.definition.reset?.(page);
  page.toast('Form reset.');
}
