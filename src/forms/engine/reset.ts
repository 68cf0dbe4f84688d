import type { FormPage } from './definition.ts';
import { autofillDateTime, setHiddenFields } from './shell.ts';

/** Back to how the form opened. The assignment, the sites and the company's look stay. */
export function resetForm(page: FormPage) {
  page.form.reset();
  setHiddenFields(page);
  page.resetBlocks();
  autofillDateTime(page);
  if (page.definition.resetTakesFix) page.captureGps();
  page.definition.reset?.(page);
  delete page.form.dataset.unsaved;
  page.toast('Form reset.');
}
