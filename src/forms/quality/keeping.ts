import { byId, write } from '../../ui/by-id.ts';
import { fmtIso } from '../../ui/dates.ts';
import { askYesNo, tell } from '../../ui/dialogs.ts';
import { holdPageWhile } from '../../ui/unsent.ts';
import type { Keepable } from './definition.ts';
import { contentsOf, deviceIsFull, type KeptRecord, keptRecordOf } from './kept.ts';

const describe = ({ isSubmitted, keptAt }: KeptRecord) =>
  `${isSubmitted ? 'record submitted' : 'draft saved'} ${fmtIso(keptAt)}`;

/** Keeps what is on the page and brings it back. Neither the page nor the kept record is overwritten unasked. */
export function keeping(form: string) {
  const store = keptRecordOf(form);
  const pieces = new Map<string, Keepable<unknown>>();
  const offer = byId('keptOffer');
  /** The kept record that the page shows, if it shows one. */
  let shown: KeptRecord | undefined;
  let edits = 0;
  let editsKept = 0;
  const isUnkept = () => edits !== editsKept;

  const isOnPage = (record: KeptRecord) => record.file === shown?.file;
  const contents = () => Object.fromEntries([...pieces].map(([name, piece]) => [name, piece.read()]));

  /** A submitted record that has been typed over may well be the next delivery or the next pour. */
  async function mayReplace(older = store.newest()) {
    if (!older || (isOnPage(older) && !(older.isSubmitted && isUnkept()))) return true;
    const question = `This device keeps one record of this form. Keeping this one removes the ${describe(older)}.`;
    return askYesNo(question, { about: 'Replace the earlier record?', verb: 'Replace it', isDestructive: true });
  }

  /** False when nothing was kept; the user knows why by then. */
  async function keep(state: 'draft' | 'submitted') {
    if (!(await mayReplace())) return false;
    const editsRead = edits;
    const kept = await store.keep(contents(), state === 'submitted');
    if (!kept) return tell(deviceIsFull).then(() => false);
    [shown, editsKept, offer.hidden] = [kept, editsRead, true];
    return true;
  }

  async function goOn() {
    if (
      isUnkept() &&
      !(await askYesNo('What you have entered on this page will be replaced.', {
        verb: 'Replace entries',
        isDestructive: true,
      }))
    )
      return;
    const record = store.newest();
    const kept = record && (await contentsOf(record));
    if (!kept) return tell('The record could not be read from this device. The browser may have cleared it away.');
    await Promise.all([...pieces].map(([name, piece]) => name in kept && piece.restore(kept[name])));
    [shown, editsKept, offer.hidden] = [record, edits, true];
  }

  /** The page is kept as well, to be printed later; but not at the cost of a draft that somebody has yet to finish. */
  async function handedIn() {
    editsKept = edits;
    const older = store.newest();
    if (older && !older.isSubmitted && !isOnPage(older)) return;
    const kept = await store.keep(contents(), true);
    if (kept) [shown, offer.hidden] = [kept, true];
  }

  const waiting = store.newest();
  if (waiting) write('keptText', `This device has your ${describe(waiting)}.`);
  offer.hidden = !waiting;
  holdPageWhile(isUnkept);

  return {
    keep,
    goOn,
    include: <Kept>(name: string, piece: Keepable<Kept>) => void pieces.set(name, piece),
    edited: () => void edits++,
    isUntouched: () => edits === 0 && !shown,
    shown: () => shown,
    handedIn,
  };
}
