import { newestWins } from '../../runtime/request.ts';
import { compressImageToDataURL, type Photo } from '../../ui/pictures.ts';
import { tell } from '../../ui/dialogs.ts';
import type { Block, BoundBlock, FormPage } from '../engine/definition.ts';

/** Photos, reduced on the device, and documents, of which only name and size are kept. */
export interface Evidence {
  photos: Photo[];
  docs: { name: string; size: number }[];
}

export interface EvidenceBlock extends Block<Evidence> {
  kind: 'evidence';
  heading?: string;
}

export const evidence = (heading?: string): EvidenceBlock => ({
  kind: 'evidence',
  name: 'evidence',
  heading,
  bind: bindEvidence,
});

export function bindEvidence(root: HTMLElement, page: FormPage): BoundBlock<Evidence> {
  const [photoPicker, docPicker] = root.querySelectorAll<HTMLInputElement>('input[type="file"]');
  const thumbnails = root.querySelector<HTMLElement>('.thumbnails')!;
  const docLine = root.querySelector<HTMLElement>('.docs')!;
  let photos: Photo[] = [];
  let docs: Evidence['docs'] = [];
  let reducing: Promise<void> | undefined;
  const startPick = newestWins();

  /** Replaces the earlier pick, also one that is still being reduced. */
  async function takePhotos(files: readonly File[]) {
    const isWanted = startPick();
    photos = [];
    thumbnails.replaceChildren();
    nameButton(photoPicker!, 'photos', files.length);
    const unreadable: string[] = [];
    for (const file of files) {
      const dataUrl = await compressImageToDataURL(file).catch(() => '');
      if (!isWanted()) return;
      if (!dataUrl) {
        unreadable.push(file.name);
        continue;
      }
      photos.push({ name: file.name, dataUrl });
      thumbnails.append(thumbnail(dataUrl, file.name, page));
    }
    await tellUnreadable(unreadable);
  }

  function takeDocs(files: readonly File[]) {
    docs = files.map(({ name, size }) => ({ name, size }));
    nameButton(docPicker!, 'documents', files.length);
    docLine.textContent = docs.length > 0 ? `Docs: ${docs.map(({ name }) => name).join(', ')}` : '';
  }

  photoPicker!.addEventListener('change', () => (reducing = takePhotos([...photoPicker!.files!])));
  docPicker!.addEventListener('change', () => takeDocs([...docPicker!.files!]));

  const reset = () => {
    photoPicker!.value = docPicker!.value = '';
    void takePhotos([]);
    takeDocs([]);
  };
  return {
    collect: () => ({ photos: [...photos], docs }),
    reset,
    release: reset,
    settled: async () => reducing,
  };
}

/** Each pick takes the place of the one before. Nobody may lose a photo to a button that offers to add one. */
export function nameButton(picker: HTMLInputElement, things: string, picked: number) {
  picker.previousElementSibling!.textContent = `${picked > 0 ? 'Replace' : 'Add'} ${things}`;
}

/** One bad file takes none of the others with it. A record waits until somebody has read that it is not there. */
export async function tellUnreadable(names: readonly string[]) {
  if (names.length > 0) await tell(`Not added, because this is no readable picture: ${names.join(', ')}`);
}

export function thumbnail(picture: string, name: string, page: FormPage) {
  const button = document.createElement('button');
  button.type = 'button';
  button.title = 'Tap to enlarge';
  const image = new Image();
  image.src = picture;
  image.alt = name;
  button.append(image);
  button.addEventListener('click', () => page.openModal(picture));
  return button;
}
