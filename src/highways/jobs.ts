import { html, render } from 'lit-html';
import { asText, safeArray } from '../runtime/text.ts';
import { badge } from '../ui/badge.ts';
import { byId, input, typed, write } from '../ui/by-id.ts';
import { options } from '../ui/choices.ts';
import { fmtIso } from '../ui/dates.ts';
import { tell } from '../ui/dialogs.ts';
import { emptyList } from '../ui/list-card.ts';
import { changeFrom } from '../ui/sending.ts';
import { headline, recordTable } from '../ui/table.ts';
import { isUsed, noteUsed } from '../ui/unsent.ts';
import { type HighwaysJob, jobAddress, newJob, packTone, priorityTone, workTypes } from './records.ts';
import { extractJob } from './requests.ts';
import { addSiteEntry, getJobs, getTemplates, jobsKey, keepShowing, saveJobs, statusOf } from './store.ts';

const form = byId<HTMLFormElement>('createJob');
const entries = () => JSON.stringify(['client', 'orderText', 'locationText'].map(typed));

function createJob() {
  const job = newJob({
    workType: input('workType').value,
    client: typed('client'),
    orderText: typed('orderText'),
    locationText: typed('locationText'),
    priority: input('priority').value,
    templateId: input('template').value,
  });
  // The next page may take a moment to come, and a second press must not make a second job.
  if (form.inert || !saveJobs((jobs) => [job, ...jobs])) return;
  form.inert = true;
  noteUsed('highways-job', entries());
  addSiteEntry(job);
  location.assign(jobAddress(job.id));
}

async function extractAI() {
  const suggestion = await extractJob(input('orderText').value, input('orderFile').files?.[0]);
  write('suggestion', suggestion ? JSON.stringify(suggestion, null, 2) : '');
  byId('extracted').hidden = false;
  const { work_type = '', client, locations } = suggestion ?? {};
  // A job's work type can never be edited, so one that is not on the list must not take the place of the user's.
  if (workTypes.includes(work_type)) input('workType').value = work_type;
  suggest('client', asText(client));
  suggest('locationText', safeArray(locations).join(', '));
}

const suggested: Record<string, string> = {};

/** What was read from one order must not stay for the next, which may not name it. What somebody typed stays. */
function suggest(id: string, text: string) {
  if (text || typed(id) === suggested[id]) input(id).value = text;
  suggested[id] = text;
}

const demoOrders = [
  {
    workType: 'Lighting fault repair',
    priority: 'Urgent',
    locationText: 'Junction slip road - column out',
    client: 'Local Authority',
    orderText: 'Replace lamp & check wiring',
  },
  {
    workType: 'Sign fault repair',
    priority: 'Normal',
    locationText: 'Roundabout - sign face damaged',
    client: 'National Roads Agency',
    orderText: 'Repair sign face and reinstate',
  },
];

function seedDemo() {
  if (getJobs().length > 0) return void tell('Demo jobs already exist (or you already have jobs).');
  const templateId = getTemplates()[0]!.id || 'T-DEFAULT';
  saveJobs(() => demoOrders.map((order) => newJob({ ...order, templateId })));
  showJobs();
  byId('jobs').scrollIntoView({ block: 'center' });
}

const jobTable = (jobs: HighwaysJob[]) =>
  recordTable({
    label: 'Jobs',
    rows: jobs,
    key: ({ id }) => id,
    columns: [
      {
        heading: 'Job',
        cell: ({ id, createdAt, locationText }) =>
          html`<a class="opens" href=${jobAddress(id)}>
            ${headline(id, [locationText, fmtIso(createdAt)].filter(Boolean).join(' | '))}
          </a>`,
      },
      { heading: 'Type', cell: ({ workType }) => workType },
      { heading: 'Priority', is: 'status', cell: ({ priority }) => badge(priority || '-', priorityTone(priority)) },
      { heading: 'Status', cell: ({ status }) => status },
      { heading: 'Pack', cell: (job) => packBadge(statusOf(job).pct) },
    ],
  });

const packBadge = (pct: number) => badge(`${pct}%`, packTone(pct, 'blue'));

function showJobs() {
  const jobs = getJobs();
  render(jobs.length > 0 ? jobTable(jobs) : emptyList('No jobs on this device yet.'), byId('jobs'));
}

function loadTemplateSelect() {
  render(options(getTemplates().map(({ id, name }) => ({ value: id, label: name }))), byId('template'));
}

const extractButton = byId<HTMLButtonElement>('extract');
extractButton.addEventListener('click', () =>
  changeFrom(extractButton, 'Reading the order…', 'The order could not be read: ', extractAI),
);
// Not by Enter in a field: a job's work type and template can never be edited.
byId('create').addEventListener('click', createJob);
byId('seedDemo').addEventListener('click', seedDemo);
// "Back" brings the entries of the job that was created, whether or not the browser has kept the page.
addEventListener('pageshow', () => {
  if (isUsed('highways-job', entries())) form.reset();
  form.inert = false;
});
loadTemplateSelect();
keepShowing(jobsKey, showJobs);
