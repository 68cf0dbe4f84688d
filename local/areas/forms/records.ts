import type { FormSubmission } from '../../../src/forms/engine/definition.ts';
import type { FormTemplate, Place, SubmissionSignature } from '../../../src/forms/library/daily/records.ts';
import { blankForms, type FormKey } from '../../../src/forms/library/records.ts';
import { asText } from '../../../src/runtime/text.ts';
import { kind, type Reach } from '../../store.ts';
import { sitesOf } from '../sites/records.ts';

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
export const submissions = kind<{
  record: FormSubmission;
  /** The site may get another name. Absent when the record names none, and in older ones. */
  site_pk?: number;
}>('form-submissions');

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

/** Every operative of a site owes the mandatory ones each working day: only what they can hand in themselves. */
export const templates = [
  template(1, 'briefing', false),
  template(2, 'workpoint', true),
  template(3, 'harness', false),
  template(4, 'ladder', false),
  template(5, 'havs', false),
];

/** Each form has its own word for the site. */
export function siteNameOf({ fields }: FormSubmission) {
  const { location, site = location, site_depot = site } = fields;
  return asText(site_depot);
}

/** A form's list says "Station Road (NO-1009)" where two sites have one name. */
export function siteCalled(reach: Reach, name: string) {
  const sites = sitesOf(reach)
    .all()
    .sort((one, other) => Number(one.archived ?? false) - Number(other.archived ?? false));
  const codes = [name, /\(([^()]+)\)$/.exec(name)?.[1]];
  return (
    sites.find(({ site_name }) => name && site_name === name) ??
    sites.find(({ site_id }) => codes.includes(site_id)) ??
    sites.find(({ former_names }) => former_names?.includes(name))
  );
}
