import { tell } from '../ui/dialogs.ts';
import { forgetPicture, keepPicture } from '../ui/picture-store.ts';
import { compressImageToDataURL } from '../ui/pictures.ts';

/** A person's photo, small enough to travel inside a record. Undefined, and told, when the file is no picture. */
export const portraitOf = (file: File) =>
  compressImageToDataURL(file, 480).catch(() => void tell('This file is not a photo that can be read.'));

/** Stores a record that refers to the photo, and lets the earlier photo go. False when the device took neither. */
export async function storeWithPortrait(photo: string, earlier: unknown, store: (reference: string) => boolean) {
  const reference = photo.startsWith('data:') ? await keepPicture(photo).catch(() => undefined) : photo;
  const isStored = reference !== undefined && store(reference);
  await forgetPicture(isStored ? earlier : reference);
  return isStored;
}
