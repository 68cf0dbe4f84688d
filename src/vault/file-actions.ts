import { askYesNo } from '../ui/dialogs.ts';
import { openWhenKnown } from '../ui/new-tab.ts';
import { questions } from './message.ts';
import type { VaultFile } from './records.ts';
import { downloadAddressOf, recycle, restore } from './requests.ts';

/** What can be done with one file. Each says whether the list has changed by it. */
export type FileAction = (file: VaultFile) => Promise<boolean>;

export const downloadSelected: FileAction = async (file) => {
  await openWhenKnown(() => downloadAddressOf(file));
  return false;
};

export const shareSelected: FileAction = async (file) => {
  await (await questions())?.askToShare(file);
  return false;
};

export const deleteSelected: FileAction = async (file) => {
  if (!(await askYesNo('Move to recycle bin?', { about: file.filename, verb: 'Delete', isDestructive: true })))
    return false;
  await recycle(file);
  return true;
};

export const restoreSelected: FileAction = async (file) => {
  await restore(file);
  return true;
};
