import { html } from 'lit-html';
import { settings } from '../../runtime/settings.ts';
import { changeStoredList, readStoredRecords } from '../../runtime/stored.ts';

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
  /** The picture itself, as a data address. */
  photoUrl: string;
}

export const storedPlant = () => readStoredRecords<DemoPlantRecord>(plantKey);

/** Adds to what the plant chart shows. Where the pictures have filled the device's storage, the words still fit. */
export function keepPlant(record: DemoPlantRecord) {
  const keep = (kept: DemoPlantRecord) => changeStoredList<DemoPlantRecord>(plantKey, (others) => [...others, kept]);
  if (!keep(record)) keep({ ...record, photoUrl: '' });
}

export const plantPhoto = ({ photoUrl, plantName }: Partial<DemoPlantRecord>, width: number, height: number) =>
  html`<img
    src=${photoUrl || settings.noPhotoPicture}
    alt=${photoUrl ? `Photo of ${plantName}` : 'No Photo'}
    width=${width}
    height=${height}
    style="height: ${height}px; object-fit: cover"
  />`;
