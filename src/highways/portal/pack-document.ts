import { html, nothing } from 'lit-html';
import { fmtIso } from '../../ui/dates.ts';
import { readPicture } from '../../ui/picture-store.ts';
import { box, bullets, line, lines, print } from '../paper.ts';
import { coordinatesOf, type HighwaysJob, type PackPhoto, picturesOf } from '../records.ts';
import { statusOf } from '../store.ts';

export const printPack = (job: HighwaysJob) => print(`${job.id} Pack`, packDocument(job));

async function packDocument(job: HighwaysJob) {
  const { rams, qa, kit, photos, sigs } = job.pack;
  const pictures = new Map(
    await Promise.all(picturesOf(job).map(async (kept) => [kept, await readPicture(kept)] as const)),
  );

  const picture = (kept: string, description: string) =>
    pictures.get(kept)
      ? html`<img src=${pictures.get(kept)!} alt=${description} />`
      : html`<p>This picture is no longer on the device.</p>`;
  const photo = (taken: PackPhoto) =>
    html`<figure>
      ${picture(taken.data, 'Photo of the works')}
      <figcaption>${[taken.ts, coordinatesOf(taken)].filter(Boolean).join(' - ')}</figcaption>
    </figure>`;
  const signature = (signer: string, kept: string) =>
    html`<figure>
      <figcaption>${signer}</figcaption>
      ${kept ? picture(kept, `${signer} signature`) : nothing}
    </figure>`;
  const signed = `${rams.signedBy || 'Not signed'}${rams.signedAt ? ` (${fmtIso(rams.signedAt)})` : ''}`;

  return html`<h1>${job.id} - Works Pack</h1>
    <div>${job.workType} | ${job.client} | ${job.locationText}</div>
    ${[
      box('Order/Notes', lines(job.orderText)),
      box('RAMS', [lines(rams.text), line('Signed:', signed)]),
      box('QA Pre', bullets(qa.pre)),
      box('QA Post', bullets(qa.post)),
      box('Kit', [
        line('Plant:', kit.plant.join(', ')),
        line('Tools:', kit.tools.join(', ')),
        line('Materials:', kit.materials.join(', ')),
      ]),
      box('Before photos', html`<div class="photos">${photos.before.map(photo)}</div>`),
      box('After photos', html`<div class="photos">${photos.after.map(photo)}</div>`),
      box(
        'Signatures',
        html`<div class="signatures">
          ${signature('Supervisor', sigs.supervisor)}${signature('Operative', sigs.operative)}
        </div>`,
      ),
      box('Pack status', `${statusOf(job).pct}% complete`),
    ]}`;
}
