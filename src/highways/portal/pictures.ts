import { html } from 'lit-html';
import { tell } from '../../ui/dialogs.ts';
import { forgetPicture, keepPicture, readPicture } from '../../ui/picture-store.ts';
import type { HighwaysJob } from '../records.ts';
import { deviceIsFull } from '../store.ts';
import { showJob, updateJob } from './job.ts';

/** Puts a picture into the picture store and its reference into the job: both, or neither and the user is told. */
export async function addPicture(dataUrl: string, place: (job: HighwaysJob, reference: string) => unknown) {
  const reference = await keepPicture(dataUrl).catch(() => void tell(deviceIsFull));
  if (!reference) return false;
  const isStored = updateJob((job) => place(job, reference));
  if (!isStored) void forgetPicture(reference);
  return isStored;
}

/** Each picture that has been asked for, by its reference. It is undefined while it is being read. */
const sources = new Map<string, string | undefined>();

async function read(reference: string) {
  sources.set(reference, undefined);
  sources.set(reference, await readPicture(reference));
  showJob();
}

export function keptPicture(reference: string, description: string) {
  if (!sources.has(reference)) void read(reference);
  const source = sources.get(reference);
  if (source === undefined) return html`<span class="bv-skeleton"></span>`;
  return source
    ? html`<img src=${source} alt=${description} />`
    : html`<p class="bv-note bad">This picture is no longer on the device.</p>`;
}
