import type { FormSubmission } from '../../../src/forms/engine/definition.ts';
import type { FormTemplate, Place, SubmissionSignature } from '../../../src/forms/library/daily/records.ts';
import { blankForms, type FormKey } from '../../../src/forms/library/records.ts';
import { kind } from '../../store.ts';

/** A form that somebody opened for one day on one site, and perhaps signed. */
export interface DailySubmission extends Place {
  template_id: number;
  site_pk: number;
  user_id: number;
  created_at: string;
  status: 'in_progress' | 'completed';
  signed_at?: string;
  signatures?: SubmissionSignature[];
  incomplete_warnings: number;
}

export const dailySubmissions = kind<DailySubmission>('daily-form-submissions');

/** Inspections as their pages sent them. */
export const submissions = kind<{ record: FormSubmission }>('form-submissions');

const template = (
  id: number,
  form: FormKey,
  mandatory: boolean,
): FormTemplate & { id: number; mandatory: boolean } => ({
  id,
  form_number: blankForms[form].code,
  title: blankForms[form].title,
  frequency: 'daily',
  mandatory,
});

/** Every operative of a site owes the mandatory ones each working day. */
export const templates = [
  template(1, 'briefing', true),
  template(2, 'workpoint', true),
  template(3, 'harness', false),
  template(4, 'ladder', false),
  template(5, 'havs', false),
];

/** Each form has its own word for the site. */
export function siteNameOf({ fields }: FormSubmission) {
  const { location, site = location, site_depot = site } = fields;
  return site_depot;
}
