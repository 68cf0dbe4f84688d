import { createStore, del, get, set } from 'idb-keyval';

/**
 * Pictures and files that a screen keeps on the device. Local storage is too small for them: the record there holds
 * the reference that `keepPicture` gives. Reduce a photo first (`pictures.ts`).
 */

const prefix = 'picture:';
const store = createStore('brontavel', 'pictures');

const isPictureReference = (value: unknown): value is string => typeof value === 'string' && value.startsWith(prefix);

/** Takes a data URL. Rejects when the device is full: the user has to be told. */
export async function keepPicture(dataUrl: string): Promise<string> {
  const reference = prefix + crypto.getRandomValues(new Uint32Array(3)).join('-');
  await set(reference, dataUrl, store);
  return reference;
}

/** The data URL, or empty text when the picture is gone. A record that holds the picture itself gets it back as it is. */
export async function readPicture(reference: string | null | undefined): Promise<string> {
  if (!isPictureReference(reference)) return reference ?? '';
  return (await get<string>(reference, store).catch(() => '')) ?? '';
}

export async function forgetPicture(reference: unknown) {
  if (isPictureReference(reference)) await del(reference, store).catch(() => {});
}
