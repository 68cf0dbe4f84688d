import { input } from '../../ui/by-id.ts';
import { tell } from '../../ui/dialogs.ts';
import { type HighwaysJob, jobsAddress } from '../records.ts';
import { getJobs, saveJobs } from '../store.ts';

/**
 * The job that the portal shows. A change is made on the job as it is stored at that moment, so another window's
 * work stays, and a change that the device refuses leaves no trace. Panels are never rebuilt: what is typed
 * or drawn in them stays until it is saved.
 */

const id = new URLSearchParams(location.search).get('id');
const views: ((job: HighwaysJob) => void)[] = [];
const drafts: { tab: string; isUnsaved: () => boolean }[] = [];
let isLeaving = false;

export const whenChanged = (draw: (job: HighwaysJob) => void) => void views.push(draw);

/** The job as it is stored now. When it is gone, the user is told and led back to the list. */
export function findJob(): HighwaysJob | undefined {
  const job = getJobs().find((stored) => stored.id === id);
  if (!job && !isLeaving) {
    isLeaving = true;
    void tell('Job not found.').then(leave);
  }
  return job;
}

export function leave() {
  isLeaving = true;
  location.replace(jobsAddress);
}

export function showJob() {
  const job = findJob();
  if (job) for (const draw of views) draw(job);
}

/** True when the change is stored. Only then is the confirmation shown. */
export function updateJob(change: (job: HighwaysJob) => unknown, confirmation?: string): boolean {
  const job = findJob();
  if (!job) return false;
  change(job);
  if (!saveJobs((jobs) => jobs.map((stored) => (stored.id === job.id ? job : stored)))) return false;
  showJob();
  if (confirmation) void tell(confirmation);
  return true;
}

export const watchDraft = (tab: string, isUnsaved: () => boolean) => void drafts.push({ tab, isUnsaved });

export const unsavedTabs = () =>
  isLeaving ? [] : [...new Set(drafts.filter(({ isUnsaved }) => isUnsaved()).map(({ tab }) => tab))];

/** Lets a field show a value of the job, unless somebody has typed another into it. */
export function follow(tab: string, fieldId: string, valueOf: (job: HighwaysJob) => string) {
  const field = input(fieldId);
  let stored: string | undefined;
  const isUnsaved = () => stored !== undefined && field.value.trim() !== stored.trim();
  watchDraft(tab, isUnsaved);
  whenChanged((job) => {
    const value = valueOf(job).replaceAll('\r\n', '\n');
    if (value !== stored && !isUnsaved()) {
      if (field instanceof HTMLSelectElement && ![...field.options].some((option) => option.value === value)) {
        field.add(new Option(value || '-', value));
      }
      field.value = value;
    }
    stored = value;
  });
}
