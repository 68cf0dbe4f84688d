import { html, render } from 'lit-html';
import { signedInUser } from '../../runtime/me.ts';
import { formWith, reasonOf } from '../../runtime/request.ts';
import { listSites } from '../../sites/requests.ts';
import { wireActions } from '../../ui/actions.ts';
import { askForm } from '../../ui/ask-form.ts';
import { byId, input, write } from '../../ui/by-id.ts';
import { options } from '../../ui/choices.ts';
import { todayLocalISODate } from '../../ui/dates.ts';
import { askText, askYesNo, tell } from '../../ui/dialogs.ts';
import { openFile } from '../../ui/files.ts';
import { emptyList } from '../../ui/list-card.ts';
import { NotRepeated } from '../../ui/sending.ts';
import { once } from '../../ui/unanswered.ts';
import type { McrSections } from '../records.ts';
import { askMcr, ownCompany } from '../requests.ts';
import { showStatus } from '../status.ts';
import { showSettings } from './settings.ts';

/** `name` says which report it is: month and job may have been chosen anew since. */
let currentMCR: { id: number | string; name: string } | undefined;

const tellingFailure = (work: () => Promise<unknown>) => () =>
  work().catch((error) => (error instanceof NotRepeated ? undefined : tell(reasonOf(error))));

/** Before the sample jobs. What is chosen by then stays chosen. */
async function offerCompanySites() {
  const sites = await listSites(await ownCompany()).catch(() => undefined);
  const choices = sites?.flatMap(({ site_id, site_name }) =>
    site_id ? [{ value: site_id, label: `${site_id}: ${site_name ?? ''}` }] : [],
  ) ?? [{ value: '', label: 'Your sites could not be loaded' }];
  const picker = byId<HTMLSelectElement>('job');
  render(options(choices), picker, { renderBefore: picker.options[1] });
}

input('month').value = todayLocalISODate().slice(0, 7);
wireActions(document.body, {
  upload: { run: uploadProgramme },
  generate: { run: tellingFailure(generateMCR), busy: 'Generating…' },
  settings: { run: tellingFailure(showSettings), busy: 'Settings' },
  approve: { run: tellingFailure(approveMCR), busy: 'Approving…' },
  draft: { run: () => tell('Draft not saved (feature to be implemented)') },
  preview: { run: () => tell('PDF preview (feature to be implemented)') },
  concern: { run: addConcern },
});
void offerCompanySites();

async function uploadProgramme() {
  const jobOf = (typed: string) => typed.trim() || input('job').value;
  let imported: number | undefined;
  const answers = await askForm({
    title: 'Upload Programme',
    fields: [
      {
        name: 'file',
        label: 'Select Programme File (CSV or XLSX)',
        type: 'file',
        accept: '.csv,.xlsx,.xls',
        required: 'Please select a file',
      },
      {
        name: 'job',
        label: 'Job ID',
        placeholder: 'JOB001',
        value: input('job').value,
        check: (job) => (jobOf(job) ? undefined : 'Please enter Job ID'),
      },
    ],
    verb: 'Upload & Parse',
    async send({ job }, entries) {
      const body = formWith({ file: entries.get('file')!, company_id: await ownCompany(), job_id: jobOf(job) });
      imported = (
        await askMcr<{ tasks_count?: number }>('programme/upload', 'Upload failed', {
          method: 'POST',
          body,
          through: once(),
        })
      ).tasks_count;
    },
  });
  if (answers) await tell(`Success! ${imported ?? 0} tasks imported`);
}

async function generateMCR() {
  const [month, job_id] = [input('month').value, input('job').value];
  if (!month || !job_id) return tell('Please select report month and job');
  const body = { company_id: await ownCompany(), job_id, month };
  const { mcr, sections } = await askMcr<{ mcr: { id: number | string }; sections?: McrSections }>(
    'generate',
    'Generation failed',
    { method: 'POST', body, through: once({ about: `${job_id}, ${month}` }) },
  );
  currentMCR = { id: mcr.id, name: `${job_id}, ${month}` };
  displayMCR(sections ?? {});
  write('shownReport', `Showing ${currentMCR.name}`);
  showStatus('Draft', 'warn');
  void tell('MCR generated successfully!');
}

function displayMCR({ current_works, four_week_lookahead, concerns_issues }: McrSections) {
  const group = (location: string | undefined, lines: readonly (string | undefined)[] = []) =>
    html`<div>
      ${location ? html`<h3>${location}</h3>` : ''}
      <ul>
        ${lines.map((line) => html`<li>${line}</li>`)}
      </ul>
    </div>`;
  const show = (id: string, groups: unknown[] | undefined, otherwise: string) => {
    byId(`${id}Invitation`).hidden = true;
    render(groups?.length ? groups : emptyList(otherwise), byId(id));
  };
  const concerns = concerns_issues?.map(({ description }) => description) ?? [];
  show(
    'works',
    current_works?.map(({ location, works }) => group(location, works)),
    'No current works data',
  );
  show(
    'lookahead',
    four_week_lookahead?.map(({ location, tasks }) => group(location, tasks)),
    'Upload programme to generate lookahead',
  );
  show('concerns', concerns.length > 0 ? [group('', concerns)] : [], 'No concerns added');
}

async function approveMCR() {
  const report = currentMCR;
  if (!report) return tell('Please generate MCR first');
  if (!(await askYesNo('Approve this MCR and generate PDF?', { about: report.name, verb: 'Approve' }))) return;
  const id = encodeURIComponent(report.id);
  const body = { user_id: (await signedInUser())?.user?.id };
  const { pdf_path } = await askMcr<{ pdf_path?: string }>(`${id}/approve`, 'Approval failed', {
    method: 'POST',
    body,
    through: once({ about: report.name }),
  });
  if (report === currentMCR) showStatus('Approved', 'good');
  if (!pdf_path) return tell('MCR approved. No PDF was saved to Kestrelbox.');
  const offer = { about: 'MCR approved and PDF saved to Kestrelbox!', verb: 'Download', decline: 'Not now' };
  if (await askYesNo('Download PDF now?', offer)) await openFile(`/api/mcr/${id}/pdf`, { what: 'PDF' });
}

async function addConcern() {
  if ((await askText('Enter concern / issue:'))?.trim()) await tell('Concern not added (feature to be implemented)');
}
