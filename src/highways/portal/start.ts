/*
 * Runs the page of one job: it draws the header and the pack status, and ties the page's named
 * actions to functions that take the job. Importing the photos and signatures modules is enough to
 * set them up. The drawing functions are registered before keepShowing, which may draw at once.
 */
import { html, render } from 'lit-html';
import { wireActions } from '../../ui/actions.ts';
import { badge } from '../../ui/badge.ts';
import { byId, input, write } from '../../ui/by-id.ts';
import { fmtIso } from '../../ui/dates.ts';
import { askYesNo, tell } from '../../ui/dialogs.ts';
import { forgetPicture } from '../../ui/picture-store.ts';
import { wireTabs } from '../../ui/tabs.ts';
import { holdPageWhile } from '../../ui/unsent.ts';
import { type HighwaysJob, type PackLibraryEntry, packTone, picturesOf, priorityTone } from '../records.ts';
import { changeList, getPacks, getTemplate, jobsKey, keepShowing, packsKey, saveJobs, statusOf } from '../store.ts';
import { findJob, leave, showJob, unsavedTabs, updateJob, whenChanged } from './job.ts';
import { autoSuggestKit, clearKit, saveQA, seedQA } from './lists.ts';
import { printPack } from './pack-document.ts';
import './photos.ts';
import { autoRams, geoHint, saveRAMS, saveSheet, signRAMS } from './sheet.ts';
import './signatures.ts';

function renderHeader({ id, workType, createdAt, templateId, client, locationText, priority, status }: HighwaysJob) {
  write('lastCrumb', id);
  write('bvPageHeading', `${id} - ${workType}`);
  // A job whose template id matches no template shows the default one, since getTemplate falls
  // back to it.
  write('bvPageSubtitle', `Created ${fmtIso(createdAt)} | Template: ${getTemplate(templateId).name}`);
  const facts = [workType, client, locationText].map((fact) => badge(fact || '-'));
  render([badge(priority || '-', priorityTone(priority)), badge(status || '-', 'blue'), facts], byId('facts'));
}

function renderPackStatus(job: HighwaysJob) {
  // The percentage moves in steps of 25, one for each condition met. With enough before photos and
  // signed RAMS, but no after photos or QA, it is 50.
  const { pct, ramsOk, qaOk, template } = statusOf(job);
  const { before, after } = job.pack.photos;
  const answer = (isSo: boolean) => html`<b>${isSo ? 'Yes' : 'No'}</b>`;
  Object.assign(byId('packBar'), { value: pct, className: `bv-progress ${pct === 100 ? 'good' : ''}` });
  render(
    html`Before photos: <b>${before.length}/${template.photos_before}</b> | After photos:
      <b>${after.length}/${template.photos_after}</b><br />
      RAMS signed: ${answer(ramsOk)} | QA done: ${answer(qaOk)} | Pack: <b>${pct}%</b>`,
    byId('packNote'),
  );
  Object.assign(byId('readiness'), { textContent: `${pct}%`, className: packTone(pct) });
}

function showUnsaved() {
  const tabs = unsavedTabs();
  write('unsaved', tabs.length > 0 ? `Not saved yet: ${tabs.join(', ')}` : '');
}

function markComplete(job: HighwaysJob) {
  if (statusOf(job).pct < 100) return tell('Pack not complete yet. Finish RAMS + QA + before/after photos first.');
  if (!updateJob((stored) => (stored.status = 'Ready'), 'Job marked Ready (pack complete).')) return;
  // An earlier choice on the job sheet, never saved, would undo this with the next Save.
  input('status').value = 'Ready';
}

function saveToPacks(job: HighwaysJob) {
  // The percentage is a snapshot: an entry saved at 75 still says 75 after the job is finished.
  const entry = { id: `PACK-${job.id}`, jobId: job.id, createdAt: new Date().toISOString(), pct: statusOf(job).pct };
  if (changeList<PackLibraryEntry>(packsKey, (packs) => [entry, ...packs])) void tell('Saved to Packs Library.');
}

async function deleteJob(job: HighwaysJob) {
  const about = `${job.id} - ${job.workType}`;
  // A library entry holds the job's id and not the pack itself, so deleting the job leaves the
  // entry with nothing to open. The question warns of that.
  const isInLibrary = getPacks().some(({ jobId }) => jobId === job.id);
  const question = isInLibrary
    ? 'Delete this job? Its pack in the Packs Library can then not be opened or printed any more.'
    : 'Delete this job?';
  if (!(await askYesNo(question, { about, verb: 'Delete job', isDestructive: true }))) return;
  // The job goes before its pictures. If the device refuses the change, the job remains and its
  // references still lead to pictures.
  if (!saveJobs((jobs) => jobs.filter(({ id }) => id !== job.id))) return;
  await Promise.all(picturesOf(job).map(forgetPicture));
  leave();
}

/**
 * The property names become the action names, so renaming a function here also renames the action
 * that the page must ask for.
 */
const actions = {
  saveSheet,
  geoHint,
  saveRAMS,
  signRAMS,
  autoRams,
  saveQA,
  seedQA,
  autoSuggestKit,
  clearKit,
  markComplete,
  printPack,
  saveToPacks,
  deleteJob,
};

/**
 * Looks the job up at each run, so an action works on the job as it is then, and does nothing when
 * there is none. The unsaved note is refreshed at once, without waiting for an asynchronous action
 * such as deleteJob.
 */
const onJob = (action: (job: HighwaysJob) => unknown) => ({
  run() {
    const job = findJob();
    if (job) action(job);
    showUnsaved();
  },
});

wireActions(document.body, Object.fromEntries(Object.entries(actions).map(([name, action]) => [name, onJob(action)])));
wireTabs(byId('job-tabs'));
for (const draw of [renderHeader, renderPackStatus, showUnsaved]) whenChanged(draw);
// Input events bubble up to the window, so one listener hears typing in the page's fields.
addEventListener('input', showUnsaved);
holdPageWhile(() => unsavedTabs().length > 0);
keepShowing(jobsKey, showJob);
