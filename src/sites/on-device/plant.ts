import { html } from 'lit-html';
import { settings } from '../../runtime/settings.ts';
import { keysBeginningWith, readKey, writeKey } from '../../runtime/storage.ts';
import { changeStoredList, readStoredRecords } from '../../runtime/stored.ts';
import { forgetPicture, keepPicture, readPicture } from '../../ui/picture-store.ts';

/** Plant that is kept on this device only. */

export const plantKey = 'plantManagerDemo';

/** Every field as it was typed. */
export interface DemoPlantRecord {
  plantName: string;
  siteName: string;
  serialNo: string;
  certName: string;
  certExpiry: string;
  defectDesc: string;
  /** A data address; in local storage, a reference to the picture store. */
  photoUrl: string;
}

export const storedPlant = () =>
  Promise.all(
    readStoredRecords<DemoPlantRecord>(plantKey).map(async (record) => ({
      ...record,
      photoUrl: await readPicture(record.photoUrl),
    })),
  );

/** A photo that the picture store does not take is not kept: unsent inspections need the room in local storage. */
const referenceTo = async (photo: string) => photo && keepPicture(photo).catch(() => '');

/** Adds to what the plant chart shows. */
export async function keepPlant(record: DemoPlantRecord) {
  const kept = { ...record, photoUrl: await referenceTo(record.photoUrl) };
  if (!changeStoredList<DemoPlantRecord>(plantKey, (others) => [...others, kept])) await forgetPicture(kept.photoUrl);
}

const photoInText = /("photoUrl":")(data:[^"]+)/g;

/** Records may hold their photo itself. Those that lie aside for another company take the same room. */
export async function movePhotosToPictureStore() {
  const references = new Map<string, string>();
  for (const key of keysBeginningWith(plantKey)) {
    for (const [, , photo = ''] of readKey(key).matchAll(photoInText)) {
      if (!references.has(photo)) references.set(photo, await referenceTo(photo));
    }
    // Read anew: another window may have added a record meanwhile.
    const stored = readKey(key);
    const lighter = stored.replace(photoInText, (_, field, photo) => field + (references.get(photo) ?? photo));
    if (lighter !== stored) writeKey(key, lighter);
  }
}

export const plantPhoto = ({ photoUrl, plantName }: Partial<DemoPlantRecord>, width: number, height: number) =>
  html`<img
    src=${photoUrl || settings.noPhotoPicture}
    alt=${photoUrl ? `Photo of ${plantName}` : 'No Photo'}
    width=${width}
    height=${height}
    style="height: ${height}px; object-fit: cover"
  />`;
