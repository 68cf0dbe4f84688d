import { withProgress } from '../runtime/progress.ts';
import { counted } from '../runtime/text.ts';
import { byId } from '../ui/by-id.ts';
import { NotRepeated } from '../ui/sending.ts';
import { askToRepeat } from '../ui/unanswered.ts';
import { type Filing, isDenied, mayBeStored, uploadFile } from './requests.ts';

export interface Batch {
  files: readonly File[];
  filing: Filing;
  /** The id of its progress bar. */
  bar: string;
  /** No, when the user has taken the file out while it waited. */
  isStillWanted?: (file: File) => boolean;
  onStored: (file: File) => void;
  onRefused: (file: File, error: unknown) => void;
}

export interface Outcome {
  stored: File[];
  /** How many of the others were tried. */
  refused: number;
  isDenied: boolean;
  isInCloud: boolean;
}

/** One question for all that may be there already: after a bad signal there may be thirty. */
async function filesNotToRepeat(files: readonly File[], filing: Filing) {
  const doubtful = files.filter((file) => mayBeStored(file, filing));
  const about = doubtful.length === 1 ? doubtful[0]!.name : counted(doubtful.length, 'file');
  return doubtful.length === 0 || (await askToRepeat(about)) ? [] : doubtful;
}

/** Sends one file after the other. Only a denial stops it: that would meet all the rest too. */
export async function sendBatch({ files, filing, bar, isStillWanted, onStored, onRefused }: Batch): Promise<Outcome> {
  const outcome: Outcome = { stored: [], refused: 0, isDenied: false, isInCloud: false };
  const progress = byId<HTMLProgressElement>(bar);
  const leftOut = await filesNotToRepeat(files, filing);
  for (const [position, file] of files.entries()) {
    if (isStillWanted?.(file) === false) continue;
    const showProgress = (share: number) =>
      void Object.assign(progress, { hidden: false, value: (position + share) / files.length });
    showProgress(0);
    try {
      if (leftOut.includes(file)) throw new NotRepeated('It was not sent again.');
      const { gcs_url } = await uploadFile(file, filing, withProgress(showProgress), true);
      outcome.isInCloud = Boolean(gcs_url) && (outcome.isInCloud || outcome.stored.length === 0);
      outcome.stored.push(file);
      onStored(file);
    } catch (error) {
      outcome.refused++;
      onRefused(file, error);
      outcome.isDenied = isDenied(error);
      if (outcome.isDenied) break;
    }
  }
  progress.value = 1;
  setTimeout(() => (progress.hidden = progress.value === 1), 1000);
  return outcome;
}
