import { openRecord } from './beginning.ts';
import type { FormPage } from './definition.ts';
import { setHiddenFields } from './shell.ts';

/** Back to how the form opened. The assignment, the sites and the company's look stay. */
export function resetForm(page: FormPage) {
  page.form.reset();
  setHiddenFields(page);
  page.resetBlocks();
  openRecord(page);
  page.definition.reset?.(page);
  delete page.form.dataset.unsaved;
  page.toast('Form reset.');
}
