import { fileToBase64Compressed, fileToDataURL } from '../../ui/pictures.ts';
import type { Block } from '../engine/definition.ts';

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
  size: number;
  data: string;
}

export const photoFiles = (options: Omit<PhotoFilesBlock, 'kind' | 'bind'>): PhotoFilesBlock => ({
  kind: 'photoFiles',
  ...options,
  bind(root) {
    const picker = root.querySelector('input')!;
    const hint = root.querySelector('#photoHint')!;
    let photos: Promise<PhotoFile[]> = Promise.resolve([]);
    let read: PhotoFile[] = [];

    const take = () => {
      const files = [...picker.files!];
      hint.textContent = files.length > 0 ? `${files.length} photo(s) attached.` : options.hint;
      read = [];
      const reading = readInTurn(files);
      photos = reading;
      void reading.then((done) => {
        if (photos === reading) read = done;
      });
    };
    picker.addEventListener('change', take);
    return {
      collect: () => read,
      settled: () => photos,
      reset() {
        picker.value = '';
        take();
      },
    };
  },
});

async function readInTurn(files: readonly File[]) {
  const photos: PhotoFile[] = [];
  for (const file of files) photos.push(await readPhoto(file));
  return photos;
}

/** A phone's camera makes files of 5 MB: as much as the device keeps of all waiting forms together. */
const largeFile = 300_000;

async function readPhoto(file: File): Promise<PhotoFile> {
  const { name, type, size } = file;
  const reduced = size > largeFile ? await fileToBase64Compressed(file).catch(() => undefined) : undefined;
  if (!reduced) return { name, type, size, data: await fileToDataURL(file) };
  return { name, type: 'image/jpeg', size: bytesIn(reduced), data: reduced };
}

const bytesIn = (dataUrl: string) => atob(dataUrl.slice(dataUrl.indexOf(',') + 1)).length;
