import { newestWins } from '../../runtime/request.ts';
import { fileToBase64Compressed, fileToDataURL } from '../../ui/pictures.ts';
import type { Block } from '../engine/definition.ts';
import { nameButton, tellUnreadable, thumbnail } from './evidence.ts';

/** Picked pictures as files: small ones as they are, larger ones reduced. */
export interface PhotoFilesBlock extends Block<PhotoFile[]> {
  kind: 'photoFiles';
  label: string;
  /** Stands under the picker while nothing is picked. */
  hint: string;
}

export interface PhotoFile {
  name: string;
  type: string;
  /** Bytes of the file that was picked. */
  size: number;
  data: string;
}

export const photoFiles = (options: Omit<PhotoFilesBlock, 'kind' | 'bind'>): PhotoFilesBlock => ({
  kind: 'photoFiles',
  ...options,
  bind(root, page) {
    const picker = root.querySelector('input')!;
    const hint = root.querySelector('#photoHint')!;
    const thumbnails = root.querySelector('.thumbnails')!;
    const startPick = newestWins();
    let photos: PhotoFile[] = [];
    let reading: Promise<void> | undefined;

    async function take() {
      const isWanted = startPick();
      const files = [...picker.files!];
      nameButton(picker, 'photos', files.length);
      hint.textContent = files.length > 0 ? `${files.length} photo(s) attached.` : options.hint;
      photos = [];
      thumbnails.replaceChildren();
      const unreadable: string[] = [];
      for (const file of files) {
        const photo = await readPhoto(file).catch(() => undefined);
        if (!isWanted()) return;
        if (!photo) {
          unreadable.push(file.name);
          continue;
        }
        photos.push(photo);
        thumbnails.append(thumbnail(photo.data, photo.name, page));
      }
      await tellUnreadable(unreadable);
    }

    picker.addEventListener('change', () => (reading = take()));
    return {
      collect: () => [...photos],
      settled: async () => reading,
      reset() {
        picker.value = '';
        void take();
      },
    };
  },
});

/** A phone's camera makes files of 5 MB: as much as the device keeps of all waiting forms together. */
const largeFile = 300_000;

async function readPhoto(file: File): Promise<PhotoFile> {
  const { name, type, size } = file;
  if (size === 0) throw new Error('The file is empty');
  const reduced = size > largeFile ? await fileToBase64Compressed(file).catch(() => undefined) : undefined;
  if (!reduced) return { name, type, size, data: await fileToDataURL(file) };
  return { name, type: 'image/jpeg', size, data: reduced };
}
