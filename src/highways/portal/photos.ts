import { html, render } from 'lit-html';
import { whileBusy } from '../../ui/busy.ts';
import { byId, input, write } from '../../ui/by-id.ts';
import { fmtIso } from '../../ui/dates.ts';
import { tell } from '../../ui/dialogs.ts';
import { fileList, takeFiles } from '../../ui/drop-zone.ts';
import { forgetPicture } from '../../ui/picture-store.ts';
import { compressImageToDataURL } from '../../ui/pictures.ts';
import { positionFix } from '../../ui/position.ts';
import { pause } from '../../ui/timing.ts';
import { coordinatesOf, type PackPhoto } from '../records.ts';
import { getTemplate } from '../store.ts';
import { showJob, updateJob, watchDraft, whenChanged } from './job.ts';
import { addPicture, keptPicture } from './pictures.ts';

type Stage = 'before' | 'after';

/** The browser's own time limit does not run while its question about the position stands unanswered. */
const getGeoSafe = () => Promise.race([positionFix(8000, 15_000), pause(20_000)]).catch(() => undefined);

/** Picks add up until they are uploaded: a phone's camera gives one shot at a time. */
async function addPhotos(stage: Stage, picked: Set<File>) {
  const files = [...picked];
  if (files.length === 0) return;
  const { lat = null, lng = null } = (await getGeoSafe()) || {};
  const unreadable: string[] = [];
  for (const file of files) {
    const dataUrl = await compressImageToDataURL(file).catch(() => void unreadable.push(file.name));
    if (dataUrl && picked.has(file)) {
      const ts = new Date().toISOString();
      if (!(await addPicture(dataUrl, ({ pack }, data) => pack.photos[stage].push({ data, ts, lat, lng })))) break;
    }
    picked.delete(file);
  }
  showJob();
  if (unreadable.length > 0)
    void tell(`Not added, because it could not be read as a picture:\n${unreadable.join('\n')}`);
}

function removePhoto(stage: Stage, position: number) {
  let removed: PackPhoto | undefined;
  if (updateJob(({ pack }) => ([removed] = pack.photos[stage].splice(position, 1)))) void forgetPicture(removed?.data);
}

const photoCard = (stage: Stage) => (photo: PackPhoto, position: number) =>
  html`<li>
    <div class="frame">${keptPicture(photo.data, `Photo ${position + 1}, ${stage} the works`)}</div>
    <p class="bv-meta">${stage.toUpperCase()} | ${fmtIso(photo.ts)}<br />${coordinatesOf(photo) || 'No GPS'}</p>
    <button
      type="button"
      class="bv-btn small"
      aria-label="Remove ${stage} photo ${position + 1}"
      @click=${({ detail }: MouseEvent) => detail < 2 && removePhoto(stage, position)}
    >
      Remove
    </button>
  </li>`;

for (const stage of ['before', 'after'] as const) {
  const picked = new Set<File>();
  const button = byId<HTMLButtonElement>(`${stage}Upload`);
  takeFiles(input(`${stage}Picker`), (files) => {
    for (const file of files) picked.add(file);
    showJob();
  });
  button.addEventListener('click', () => whileBusy(button, 'Adding…', () => addPhotos(stage, picked)));
  watchDraft('Photos', () => picked.size > 0);
  whenChanged(({ pack }) => {
    button.classList.toggle('primary', picked.size > 0);
    render(
      fileList([...picked], (file) => picked.delete(file) && showJob()),
      byId(`${stage}Picked`),
    );
    render(pack.photos[stage].map(photoCard(stage)), byId(`${stage}Photos`));
  });
}

whenChanged(({ templateId }) => {
  const { photos_before, photos_after } = getTemplate(templateId);
  write(
    'photoNeeds',
    `Template requires ${photos_before} before and ${photos_after} after photos. Photos store time + optional GPS.`,
  );
});
