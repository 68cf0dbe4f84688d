import type { FormSubmission } from '../../../src/forms/engine/definition.ts';
import type { ComplianceDailyStat, OperativeCompliance } from '../../../src/forms/library/compliance/records.ts';
import { asRecord, asText, firstText, safeArray } from '../../../src/runtime/text.ts';
import { area, type AskedByUser, forStaff, found } from '../../area.ts';
import { localDayOf } from '../../days.ts';
import { isOperative, users } from '../../people.ts';
import type { Reach } from '../../store.ts';
import { sitesOf } from '../sites/records.ts';
import { members } from '../sites/visits.ts';
import { findingsOf } from './findings.ts';
import { dailySubmissions, siteCalled, siteNameOf, submissions, templates } from './records.ts';

/**
 * A site's figures, from the daily forms that were signed and the inspections that came in. On each day that the site
 * worked, and today, every operative who had joined it owes the mandatory forms. Any other form counts as one more that
 * was needed and done.
 */

interface HandedIn {
  code: string;
  at: string;
  by: number[];
}

interface Duty {
  day: string;
  by: number[];
  outcome: 'on time' | 'late' | 'open';
}

const daysShown = 14;
/** A mandatory form is late from this hour on. */
const dueByHour = 10;

export function crewOf(reach: Reach, site_pk: number) {
  const joined = new Map(
    members(reach)
      .all({ site_pk })
      .map(({ user_email, added_at }) => [user_email, added_at ? localDayOf(added_at) : '']),
  );
  return users(reach.store, reach.company)
    .all((user) => isOperative(user) && joined.has(user.email))
    .map((user) => ({ ...user, onSiteSince: joined.get(user.email)! }));
}

type Crew = ReturnType<typeof crewOf>;

/** A vibration record is that of its supervisor and of everybody whose tools are in it. */
function inspectorsOf({ assignment, fields, rows }: FormSubmission, crew: Crew) {
  const inspector = firstText(
    fields.inspected_by,
    asRecord(fields.declaration).inspected_by,
    fields.competent_name,
    fields.competent_person,
    fields.decl_name,
    fields.signature_name,
    fields.assessor_name,
    fields.supervisor,
  );
  const names = [inspector, ...safeArray(rows).map((row) => asText(asRecord(row).operative_name))]
    .filter(Boolean)
    .map((name) => name.toLowerCase());
  return crew
    .filter(({ id, contact_name }) =>
      names.length > 0 ? names.includes(contact_name.toLowerCase()) : String(id) === assignment.operative_id,
    )
    .map(({ id }) => id);
}

const isDone = (record: FormSubmission) =>
  !record.draft && Date.parse(record.created_at) > 0 && findingsOf(record).wasChecked;

function siteOf(asked: AskedByUser) {
  const site = found(sitesOf(asked).get(asked.query.get('site_id') ?? ''), 'Site');
  const crew = crewOf(asked, site.id);
  const signed = dailySubmissions(asked)
    .all({ site_pk: site.id, status: 'completed' })
    .map(({ template_id, signed_at, user_id }) => ({
      code: templates.find(({ id }) => id === template_id)!.form_number,
      at: signed_at!,
      by: [user_id],
    }));
  const inspected = submissions(asked)
    .all(({ record, site_pk = siteCalled(asked, siteNameOf(record))?.id }) => site_pk === site.id && isDone(record))
    .map(({ record }) => ({ code: record.form_id, at: record.created_at, by: inspectorsOf(record, crew) }));
  const byDay = Map.groupBy<string, HandedIn>([...signed, ...inspected], ({ at }) => localDayOf(at));
  const today = localDayOf(new Date());
  const days = [...[...byDay.keys()].filter((day) => day < today).sort(), today].slice(-daysShown);
  return { crew, days, duties: days.flatMap((day) => dutiesOn(day, byDay.get(day) ?? [], crew)) };
}

function dutiesOn(day: string, handedIn: HandedIn[], crew: Crew): Duty[] {
  const others = new Set(handedIn.toSorted((one, other) => one.at.localeCompare(other.at)));
  const owing = crew.filter(({ onSiteSince }) => onSiteSince <= day);
  const owed = owing.flatMap(({ id }) =>
    templates
      .filter(({ mandatory }) => mandatory)
      .map(({ form_number }): Duty => {
        const form = others.values().find((form) => form.by.includes(id) && form.code === form_number);
        if (!form) return { day, by: [id], outcome: 'open' };
        others.delete(form);
        return { day, by: [id], outcome: new Date(form.at).getHours() < dueByHour ? 'on time' : 'late' };
      }),
  );
  return [...owed, ...[...others].map(({ by }): Duty => ({ day, by, outcome: 'on time' }))];
}

function counted(duties: Duty[]) {
  const count = (wanted: Duty['outcome']) => duties.filter(({ outcome }) => outcome === wanted).length;
  return {
    forms_required: duties.length,
    forms_completed: duties.length - count('open'),
    forms_on_time: count('on time'),
    forms_late: count('late'),
  };
}

const rateOf = ({ forms_required, forms_completed }: ReturnType<typeof counted>) =>
  forms_required ? Math.round((1000 * forms_completed) / forms_required) / 10 : 100;

export default area({
  routes: {
    'GET /api/forms/dashboard/compliance': forStaff((asked) => {
      const { days, duties } = siteOf(asked);
      const daily_stats = days.map((date): ComplianceDailyStat => {
        const counts = counted(duties.filter(({ day }) => day === date));
        return {
          date,
          ...counts,
          forms_incomplete: counts.forms_required - counts.forms_completed,
          completion_rate: rateOf(counts),
        };
      });
      return { daily_stats: daily_stats.filter(({ forms_required }) => forms_required > 0) };
    }),
    'GET /api/forms/dashboard/operatives': forStaff((asked) => {
      const { crew, duties } = siteOf(asked);
      return crew.map(({ id, contact_name }): OperativeCompliance => {
        const counts = counted(duties.filter(({ by }) => by.includes(id)));
        return { user_name: contact_name, ...counts, compliance_score: rateOf(counts) };
      });
    }),
  },
});
