/*
 * Turns an uploaded programme into a monthly report, lets the office approve it, and prints it as
 * a PDF. upload keeps one programme for each job, generate works out the sections from it and
 * stores them under an id, and approve and the PDF route then work from that stored report. The
 * settings decide which sections are made and whether an approval files a PDF. A report keeps its
 * sections when a newer programme is uploaded.
 */
import { type McrSections, type McrSettings, mcrSettingLabels } from '../../../src/finance/records.ts';
import { asText } from '../../../src/runtime/text.ts';
import { area, type AskedByUser, type Demo, fileAnswer, forOffice, found, refuse } from '../../area.ts';
import { today } from '../../days.ts';
import { makePdf } from '../../pdf.ts';
import { kind, type Reach } from '../../store.ts';
import { letterheadOf } from '../company/records.ts';
import { fileDocument } from '../drive/records.ts';
import { sectionsOf, type Task, tasksIn } from './programme.ts';
import { daysAgo } from './records.ts';

/** The monthly construction report: made from the job's programme, approved once, and filed in the drive. */

interface Report {
  job_id: string;
  month: string;
  sections: McrSections;
  approval?: { by: string; on: string };
  pdf_path?: string;
}

const keptSettings = kind<McrSettings>('mcr-settings');
const programmes = kind<{ job_id: string; tasks: Task[] }>('programmes');
const reports = kind<Report>('monthly-reports');

const settingsFrom = (isOn: (name: string) => boolean) =>
  Object.fromEntries(Object.keys(mcrSettingLabels).map((name) => [name, isOn(name)])) as McrSettings;

function settingsOf(reach: Reach) {
  const kept: Record<string, unknown> | undefined = keptSettings(reach).first({});
  // Only a stored false switches something off, so a company that has saved nothing, or a name
  // missing from what was saved, counts as on.
  return settingsFrom((name) => kept?.[name] !== false);
}

function saveSettings(asked: AskedByUser) {
  // Saving is the stricter side: whatever is not exactly true, even a name left out, is stored as
  // false.
  const settings = settingsFrom((name) => asked.body[name] === true);
  const kept = keptSettings(asked).first({});
  if (kept) keptSettings(asked).change(kept.id, settings);
  else keptSettings(asked).add(settings);
  return { success: true };
}

function jobIn({ body }: AskedByUser) {
  if (!asText(body.job_id)) throw refuse(400, 'No job was named');
  // Upper case makes "job001" and "JOB001" find the same programme.
  return asText(body.job_id).toUpperCase();
}

async function upload(asked: AskedByUser) {
  if (!(asked.body.file instanceof File)) throw refuse(400, 'No file was sent');
  // The job and the whole file are checked before any programme is written, so a refused upload
  // leaves the earlier one as it was.
  const [job_id, tasks] = [jobIn(asked), await tasksIn(asked.body.file)];
  const earlier = programmes(asked).first({ job_id });
  if (earlier) programmes(asked).change(earlier.id, { tasks });
  else programmes(asked).add({ job_id, tasks });
  return { success: true, tasks_count: tasks.length };
}

function generate(asked: AskedByUser) {
  const settings = settingsOf(asked);
  const [job_id, month] = [jobIn(asked), asText(asked.body.month)];
  if (!settings.mcr_enabled) throw refuse(409, 'The MCR generator is switched off in the settings');
  // sectionsOf cuts the year and the month out of this text by position, so "2026-1" and "2026-13"
  // must not get through.
  if (!/^\d{4}-(0[1-9]|1[0-2])$/.test(month)) throw refuse(400, 'The month is not valid');
  const all = sectionsOf(programmes(asked).first({ job_id })?.tasks ?? [], month, today());
  const looksAhead = settings.mcr_four_week_lookahead_enabled && settings.mcr_pull_from_programme;
  // Undefined stands for a section that is switched off, an empty list for one with nothing in it;
  // pdfOf drops the first and prints "Nothing to report." for the second.
  const sections = {
    current_works: settings.mcr_current_works_enabled ? all.current_works : undefined,
    four_week_lookahead: looksAhead ? all.four_week_lookahead : undefined,
    concerns_issues: settings.mcr_concerns_enabled ? all.concerns_issues : undefined,
  };
  return { success: true, mcr: { id: reports(asked).add({ job_id, month, sections }).id }, sections };
}

const reportAsked = (asked: AskedByUser) => found(reports(asked).get(asked.params.id!), 'Report');
const fileNameOf = ({ job_id, month }: Report) => `MCR ${job_id} ${month}.pdf`;

/** A second approval finds the first, and files nothing. */
function approve(asked: AskedByUser) {
  const report = reportAsked(asked);
  if (report.approval) return { success: true, pdf_path: report.pdf_path };
  const { mcr_auto_save_pdf, mcr_auto_create_folders } = settingsOf(asked);
  const approval = { by: asked.user.contact_name, on: today() };
  const folder = mcr_auto_create_folders ? `Monthly reports/${report.month}` : 'Monthly reports';
  // The approval is not stored yet, so it is added to the report for pdfOf; without it the filed
  // PDF would say "Draft". With saving switched off the approval is still recorded, only without a
  // path.
  const pdf_path = mcr_auto_save_pdf
    ? fileDocument(asked, { folder, name: fileNameOf(report), content: pdfOf(asked, { ...report, approval }) })
    : undefined;
  reports(asked).change(report.id, { approval, pdf_path });
  return { success: true, pdf_path };
}

function pdfOf(reach: Reach, { job_id, month, sections, approval }: Report) {
  const group = (location = '', lines: string[] = []) => [location, ...lines.map((line) => `• ${line}`)].join('\n');
  const written = {
    'Current works on site': sections.current_works?.map(({ location, works }) => group(location, works)),
    '4-week look ahead': sections.four_week_lookahead?.map(({ location, tasks }) => group(location, tasks)),
    'Concerns / burning issues': sections.concerns_issues?.map(({ description }) => `• ${description}`),
  };
  const state = approval ? `Approved by ${approval.by} on ${approval.on}` : 'Draft';
  return makePdf({
    letterhead: letterheadOf(reach),
    title: 'Monthly Construction Report',
    subtitle: `${job_id} • ${month} • ${state}`,
    sections: [
      ...Object.entries(written).flatMap(([heading, paragraphs]) =>
        paragraphs ? [{ heading, paragraphs: paragraphs.length > 0 ? paragraphs : ['Nothing to report.'] }] : [],
      ),
      { paragraphs: ['Made from the programme by the local stand-in, by fixed rules.'] },
    ],
  });
}

function seed(demo: Demo) {
  // Days are counted from today, negative for the past: -40 and -6 mean begun 40 days ago and due
  // 6 days ago, so at 85% the first task is a concern in the current month's report. The const
  // assertion keeps each row a tuple, so that start is known to be a number and can be negated.
  const tasks = (
    [
      ['Excavate foul run F1 to F4', 'North road', -40, -6, 85],
      ['Lay 225 mm storm drain', 'North road', -12, 9, 60],
      ['Manholes S3 to S6', 'North road', 6, 24, 0],
      ['Attenuation tank base', 'Car park', -8, 12, 40],
      ['CCTV survey and air tests', 'Car park', 18, 26, 0],
    ] as const
  ).map(([name, location, start, finish, progress]) => ({
    name,
    location,
    start: daysAgo(-start),
    finish: daysAgo(-finish),
    progress,
  }));
  programmes(demo).add({ job_id: 'JOB001', tasks });
}

export default area({
  routes: {
    'GET /api/mcr/settings/:company_id': forOffice((asked) => ({ success: true, settings: settingsOf(asked) })),
    'PUT /api/mcr/settings/:company_id': forOffice(saveSettings),
    'POST /api/mcr/programme/upload': forOffice(upload),
    'POST /api/mcr/generate': forOffice(generate),
    'POST /api/mcr/:id/approve': forOffice((asked) => asked.store.together(() => approve(asked))),
    'GET /api/mcr/:id/pdf': forOffice((asked) => {
      // The PDF is drawn afresh for each request, so the same route gives a draft before the
      // approval and the approved text after it.
      const report = reportAsked(asked);
      return fileAnswer(pdfOf(asked, report), 'application/pdf', fileNameOf(report));
    }),
  },
  seed,
});
