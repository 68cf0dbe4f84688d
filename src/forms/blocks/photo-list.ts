import { html, render } from 'lit-html';
import { cameraOn, type CameraTexts } from '../../ui/camera.ts';
import { askYesNo, tell } from '../../ui/dialogs.ts';
import { fileToBase64Compressed } from '../../ui/pictures.ts';
import type { Block, BoundBlock } from '../engine/definition.ts';
import { tellUnreadable } from './evidence.ts';

/** Photographs from the file picker and from the camera on the page, in one list that a record can carry. */
export interface PhotoListBlock extends Block<string[]> {
  kind: 'photoList';
  label: string;
  hint?: string;
  cameraLabel?: string;
  cameraHint?: string;
  galleryLabel?: string;
  /** Ids of its elements, for a list that stands on the page once. */
  ids?: Partial<Record<'picker' | 'count' | 'live' | 'still' | 'status', string>>;
  /** Shown when the list has no room for another one. */
  full: string;
  /** Asked by a button that removes all pictures; without it there is no such button. */
  clearQuestion?: string;
  /** Tells of each picture that has no room, and shows the camera's picture all the same. */
  insistent?: true;
  countOf(photos: number): string;
  camera: CameraTexts;
}

const mostPhotos = 12;

export const photoList = (list: Omit<PhotoListBlock, 'kind' | 'bind'>): PhotoListBlock => ({
  kind: 'photoList',
  ...list,
  bind: (root) => bindPhotoList(root, list),
});

function bindPhotoList(root: HTMLElement, list: Omit<PhotoListBlock, 'kind' | 'bind'>): BoundBlock<string[]> {
  const part = <Element extends HTMLElement>(name: string) => root.querySelector<Element>(`[data-part="${name}"]`)!;
  let photos: string[] = [];
  /** Picks are taken in one after the other; a reset drops those that still wait. */
  let intake = Promise.resolve();
  let resets = 0;

  const draw = () => {
    part('count').textContent = list.countOf(photos.length);
    render(photos.map(thumbnail), part('gallery'));
  };
  const thumbnail = (photo: string, index: number) =>
    html`<li>
      <img src=${photo} alt="defect-${index + 1}" />
      <button
        type="button"
        class="bv-noPrint"
        title="Remove"
        aria-label="Remove photo ${index + 1}"
        @click=${() => remove(index)}
      >
        x
      </button>
    </li>`;
  const change = (changed: string[]) => {
    photos = changed;
    draw();
    // Pictures are entries like any other: the form must know that it holds something new.
    root.dispatchEvent(new Event('input', { bubbles: true }));
  };
  const remove = (index: number) => change(photos.filter((_, position) => position !== index));
  const isFull = () => photos.length >= mostPhotos;
  async function offer(photo: string) {
    if (isFull()) {
      await tell(list.full);
      return false;
    }
    change([...photos, photo]);
    return true;
  }

  async function takeIn(files: readonly File[]) {
    const before = resets;
    const unreadable: string[] = [];
    // Not every browser knows the type of an iPhone's photos.
    for (const file of files.filter(({ type }) => !type || type.startsWith('image/'))) {
      if (isFull()) {
        await tell(list.full);
        if (list.insistent) continue;
        break;
      }
      const photo = await fileToBase64Compressed(file).catch(() => undefined);
      if (resets !== before) return;
      if (photo) await offer(photo);
      else unreadable.push(file.name);
    }
    await tellUnreadable(unreadable);
  }

  const camera = cameraOn(
    { live: part('live'), still: part('still'), status: part('status') },
    list.camera,
    async (photo) => (await offer(photo)) || Boolean(list.insistent),
  );

  const picker = part<HTMLInputElement>('picker');
  picker.addEventListener('change', () => {
    const files = [...(picker.files ?? [])];
    // The same file can be picked again.
    picker.value = '';
    intake = intake.then(() => takeIn(files));
  });
  const commands: Record<string, () => unknown> = {
    open: camera.open,
    capture: camera.capture,
    close: camera.close,
    clear: async () => {
      if (await askYesNo(list.clearQuestion!, { verb: 'Clear photos', isDestructive: true })) change([]);
    },
  };
  root.addEventListener('click', ({ target }) => commands[(target as HTMLElement).dataset.command ?? '']?.());
  addEventListener('pagehide', camera.close);

  draw();
  return {
    collect: () => photos,
    settled: () => intake,
    reset() {
      resets++;
      camera.close();
      photos = [];
      draw();
    },
    release: camera.close,
  };
}
