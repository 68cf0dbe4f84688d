import type { FormSubmission } from '../../../src/forms/engine/definition.ts';
import { signedInUser } from '../../access.ts';
import { area, type Asked, forAnyone, forUsers, refuse } from '../../area.ts';
import { demoCompany } from '../../demo.ts';
import { companies } from '../../people.ts';
import { randomHex } from '../../random.ts';
import { logoPathOf } from '../company/records.ts';
import { logEvent } from '../registers/records.ts';
import { kind, type Store } from '../../store.ts';
import { sitesOf } from '../sites/records.ts';
import { siteNameOf, submissions } from './records.ts';

/** Takes the inspection forms, tells them a company's look and writes notes on what they found. */

interface Assignment {
  company_id: string;
  assignment_id: string;
  operative_id: string;
  form_id: string;
  equipment: string;
  page: string;
}

interface CompanyLook {
  company_id: string;
  logo_url: string;
  template_id: string;
  dashboard_url: string;
}

export const assignments = kind<Assignment>('form-assignments');
const companyLooks = kind<CompanyLook>('company-looks').everywhere;

/** A code on the equipment lets people without an account hand in its inspection, and nothing else. */
function companyOf(asked: Asked, { assignment }: FormSubmission) {
  const { company_id, assignment_id } = assignment;
  const user = signedInUser(asked);
  if (user) {
    const isOwn = !company_id || company_id.toLowerCase() === user.company_id.toLowerCase();
    if (!isOwn) throw refuse(403, 'This form belongs to another company', { success: false });
    return user.company_id;
  }
  if (!assignment_id || !assignments.everywhere(asked.store).first({ company_id, assignment_id })) {
    throw refuse(401, 'Unauthorized', { success: false });
  }
  return company_id;
}

function saveForm(asked: Asked) {
  const record = asked.body as FormSubmission;
  if (!record.form_name || !record.form_id || !record.fields || !record.assignment) {
    throw refuse(400, 'This is no form', { success: false });
  }
  const company = companyOf(asked, record);
  const received = submissions({ store: asked.store, company });
  // A phone that never saw the answer sends the same record again.
  const text = JSON.stringify(record);
  const known = received.first((other) => JSON.stringify(other.record) === text);
  if (known) return { success: true, form_instance_id: String(known.id) };
  const { id } = received.add({ record });
  if (!record.draft) tellSite(asked.store, company, record);
  asked.send(`the office of ${companies(asked.store).first({ company_id: company })?.company_name}`, summaryOf(record));
  return { success: true, form_instance_id: String(id) };
}

const countIn = (record: FormSubmission, pattern: RegExp) => JSON.stringify(record).match(pattern)?.length ?? 0;
const failedChecks = (record: FormSubmission) => countIn(record, /"result":"fail"|:"DEFECT"|:"F"/g);

/** A shared phone also sends what others filled in, so the sender is not named as the inspector. */
function tellSite(store: Store, company: string, record: FormSubmission) {
  const site = sitesOf({ store, company }).first({ site_name: String(siteNameOf(record) ?? '') });
  if (!site) return;
  const failed = failedChecks(record);
  const finding = failed > 0 ? `${failed} failed check${failed > 1 ? 's' : ''}` : 'no failed checks';
  logEvent({ store, company }, site.site_id, `${record.form_name.replaceAll('_', ' ')} came in: ${finding}`);
}

function summaryOf(record: FormSubmission) {
  const site = siteNameOf(record);
  const parts = [
    `${record.form_name}${record.draft ? ' (draft)' : ''} received`,
    ...(site ? [`site: ${site}`] : []),
    ...(record.geo ? [`position: ${record.geo.lat}, ${record.geo.lng}`] : ['no position']),
    `photos: ${countIn(record, /"data:image\/jpeg/g)}`,
    `failed checks: ${failedChecks(record)}`,
    `size: ${Math.ceil(JSON.stringify(record).length / 1024)} KB`,
  ];
  return parts.join('\n');
}

interface Findings {
  checks?: { check: string; result: string; explanation: string }[];
  weekly?: { check: string; ticks: Record<string, boolean>; notes: string }[];
  defects?: { equipment_no?: string; mewp_id?: string; description: string; priority: string }[];
}

/** Notes in whole sentences, from what the inspector entered. */
function notesOn({ checks = [], weekly = [], defects = [] }: Findings) {
  const failed = checks.filter(({ result }) => result === 'fail');
  const open = checks.filter(({ result }) => !result).length;
  const missed = weekly.filter(({ ticks }) => !Object.values(ticks).some(Boolean));
  const logged = defects.filter(({ description }) => description);
  const lines = [
    checks.length > 0 && `${checks.length - failed.length - open} of ${checks.length} checks are in order.`,
    open > 0 && `${open} still to be answered.`,
    ...failed.map(({ check, explanation }) => `Failed: ${check}${explanation && ` ${explanation}`}`),
    weekly.length > 0 && `${weekly.length - missed.length} of ${weekly.length} checks were made this week.`,
    ...missed.map(({ check }) => `Not made: ${check}`),
    ...logged.map(({ equipment_no, mewp_id, description, priority }) => {
      const equipment = equipment_no || mewp_id;
      return `Defect${equipment ? ` on ${equipment}` : ''} (${priority}): ${description}`;
    }),
    defects.some(({ priority }) => priority === 'critical') && 'Isolate the equipment and tell the supervisor.',
  ];
  return lines.filter(Boolean).join('\n');
}

export default area({
  routes: {
    'POST /api/save-form': forAnyone(saveForm),
    'GET /api/company-settings': forAnyone(({ store, query }) => {
      const company_id = query.get('company_id') ?? '';
      const look = companyLooks(store).first({ company_id });
      const logo_url = logoPathOf({ store, company: company_id }) ?? look?.logo_url;
      return look || logo_url ? { success: true, settings: { ...look, logo_url } } : { success: false };
    }),
    'POST /api/ai/defect-summary': forUsers(({ body }) => ({ success: true, summary: notesOn(body) })),
  },
  seed({ store, company, person }) {
    companyLooks(store).add({
      company_id: company,
      logo_url: '/images/logo.svg',
      template_id: 'light',
      dashboard_url: '/operative/operative-dashboard',
    });
    const assign = (form_id: string, equipment: string, page: string) =>
      assignments.everywhere(store).add({
        company_id: company,
        assignment_id: randomHex(8),
        operative_id: String(person('operative').id),
        form_id,
        equipment,
        page: `/subcontractor/blank forms/${page}`,
      });
    assign('FORM_002', 'Podium AT-001', 'form-002-alloy-tower-inspection-checklist');
    assign('FORM_003', 'Scaffold T12', 'form-003-basic-scaffold-tube-and-fittings-inspection');
  },
  greeting(store, address) {
    const links = assignments
      .everywhere(store)
      .all({ company_id: demoCompany })
      .map(({ page, equipment, company_id, operative_id, assignment_id }) => {
        const query = new URLSearchParams({ company_id, operative_id, assignment_id });
        return `    ${equipment}: ${address}${encodeURI(page)}?${query}`;
      });
    return `The codes on the equipment open its inspection:\n${links.join('\n')}`;
  },
});
