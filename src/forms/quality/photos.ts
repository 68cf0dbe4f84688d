import { html, nothing, render } from 'lit-html';
import { byId, input, write } from '../../ui/by-id.ts';
import { askText, tell } from '../../ui/dialogs.ts';
import { takeFiles } from '../../ui/drop-zone.ts';
import { fileToBase64Compressed } from '../../ui/pictures.ts';
import type { FormPhoto, Photos } from './definition.ts';

export const photoCounter = ({ counter }: Photos, photos: readonly FormPhoto[]) =>
  counter?.(photos) ?? `Photos uploaded: ${photos.length}`;

export function photoGallery(part: Photos, changed: () => void) {
  let photos: FormPhoto[] = [];
  /** One photo after the other, so that there is one question at a time and a record can wait for the last. */
  let intake = Promise.resolve();

  async function takeIn(file: File, givenLabel?: string) {
    const url = await fileToBase64Compressed(file).catch(() => '');
    if (!url) return tell(`"${file.name}" could not be read as a photo and was not added.`);
    photos.push({ url, name: file.name, size: file.size, label: givenLabel ?? (await askLabel()) });
    changed();
  }

  async function askLabel() {
    if (!part.labels) return undefined;
    const answer = await askText(`Label for photo ${photos.length + 1}:`, part.labels.suggested);
    return answer?.trim() || part.labels.fallback;
  }

  function handlePhotoUpload(files: readonly File[], label?: string) {
    for (const file of files) intake = intake.then(() => takeIn(file, label));
    return intake;
  }

  function removePhoto(position: number) {
    photos.splice(position, 1);
    changed();
  }

  const tile = ({ url, name, label, aiTags: [tag] = [] }: FormPhoto, position: number) =>
    html`<figure>
      <img src=${url} alt=${name} />
      ${tag ? html`<span class="aiTag bv-noPrint">🤖 ${tag} <span class="bv-sample">Sample data</span></span>` : nothing}
      <button
        type="button"
        class="bv-btn"
        aria-label="Remove photo ${position + 1}"
        @click=${() => removePhoto(position)}
      >
        ✕
      </button>
      ${label ? html`<figcaption>${label}</figcaption>` : nothing}
    </figure>`;

  takeFiles(input('photoInput'), (files) => handlePhotoUpload(files));
  return {
    all: () => photos,
    add: handlePhotoUpload,
    settled: () => intake,
    draw() {
      render(photos.map(tile), byId('photoGallery'));
      const counted = photoCounter(part, photos);
      if (byId('photoCount').textContent !== counted) write('photoCount', counted);
    },
    /** Sample tags are no part of a record. */
    read: (): FormPhoto[] => photos.map((photo) => ({ ...photo, aiTags: undefined })),
    restore: (kept: FormPhoto[]) => void (photos = kept),
  };
}
