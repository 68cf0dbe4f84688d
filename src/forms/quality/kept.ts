import { sessionKeys } from '../../runtime/session.ts';
import { changeStoredList, readStored, readStoredRecords } from '../../runtime/stored.ts';
import { forgetPicture, keepPicture, readPicture } from '../../ui/picture-store.ts';

/**
 * The newest record of each form and user. No backend takes these forms, so this is the only copy until it is printed:
 * the older one goes only when the new one is safely there.
 */

export interface KeptRecord {
  form: string;
  user: string;
  keptAt: string;
  isSubmitted: boolean;
  /** Entries, photos and signature lie in the picture store as one file: all of them are kept, or none. */
  file: string;
}

export type Contents = Record<string, unknown>;

const key = 'bv_quality_records';
const jsonFile = 'data:application/json,';

export const deviceIsFull =
  '❌ This could not be kept: the device is full or does not allow it. Your entries are still on this page. Print it or save it as PDF before you leave.';

export function keptRecordOf(form: string) {
  // Read once: a session that ends while the form is open must not file the record under nobody.
  const user = readStored(sessionKeys.email).toLowerCase();
  const isThis = (record: Partial<KeptRecord>) => record.form === form && record.user === user;
  const newest = () => readStoredRecords<KeptRecord>(key).find(isThis) as KeptRecord | undefined;

  async function replaceWith(record: KeptRecord) {
    const older = newest();
    const isWritten = changeStoredList<KeptRecord>(key, (all) => [...all.filter((other) => !isThis(other)), record]);
    await forgetPicture(isWritten ? older?.file : record.file);
    return isWritten;
  }

  return {
    newest,
    /** Undefined when the device did not take it. */
    async keep(contents: Contents, isSubmitted: boolean) {
      const file = await keepPicture(jsonFile + JSON.stringify(contents)).catch(() => '');
      const record = { form, user, keptAt: new Date().toISOString(), isSubmitted, file };
      return file && (await replaceWith(record)) ? record : undefined;
    },
  };
}

/** Undefined when the browser has cleared the file away. */
export async function contentsOf({ file }: KeptRecord): Promise<Contents | undefined> {
  const text = await readPicture(file);
  return text.startsWith(jsonFile) ? JSON.parse(text.slice(jsonFile.length)) : undefined;
}
