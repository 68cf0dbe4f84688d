import { html } from 'lit-html';
import { guard } from 'lit-html/directives/guard.js';
import { until } from 'lit-html/directives/until.js';
import { tell } from '../../ui/dialogs.ts';
import { forgetPicture, keepPicture, readPicture } from '../../ui/picture-store.ts';
import type { HighwaysJob } from '../records.ts';
import { deviceIsFull } from '../store.ts';
import { updateJob } from './job.ts';

/** Puts a picture into the picture store and its reference into the job: both, or neither and the user is told. */
export async function addPicture(dataUrl: string, place: (job: HighwaysJob, reference: string) => unknown) {
  const reference = await keepPicture(dataUrl).catch(() => void tell(deviceIsFull));
  if (!reference) return false;
  const isStored = updateJob((job) => place(job, reference));
  if (!isStored) void forgetPicture(reference);
  return isStored;
}

export const keptPicture = (reference: string, description: string) =>
  guard([reference], () =>
    until(
      readPicture(reference).then((source) =>
        source
          ? html`<img src=${source} alt=${description} />`
          : html`<p class="bv-note bad">This picture is no longer on the device.</p>`,
      ),
      html`<span class="bv-skeleton"></span>`,
    ),
  );
