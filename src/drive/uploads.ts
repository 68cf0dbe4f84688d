/*
 * Keeps two waiting lists, a selection of files and a queue of photos with previews, and sends
 * either as a batch. Picking a file notes the site chosen at that moment; a click on an upload
 * button checks the connection and that site, sends the list under a busy button, then redraws and
 * browses again. While a batch runs, its callbacks take stored files off their list and note why
 * others were refused. Nothing reacts until wireUploads has attached the listeners.
 */
import { html, nothing, render } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { reasonOf } from '../runtime/request.ts';
import { counted } from '../runtime/text.ts';
import { whileBusy } from '../ui/busy.ts';
import { byId, input, typed, write } from '../ui/by-id.ts';
import { askYesNo } from '../ui/dialogs.ts';
import { fileList, takeFiles } from '../ui/drop-zone.ts';
import { formatBytes } from '../ui/formats.ts';
import { isInDoubt } from '../ui/unanswered.ts';
import { holdPageWhile } from '../ui/unsent.ts';
import { sendBatch } from './batch.ts';
import { currentFolder } from './browser.ts';
import { say } from './message.ts';
import { type DriveScope, getFileIcon } from './records.ts';
import { currentSiteScope, isConnected, labelOf, placeOf } from './scope.ts';
import { noAccess } from './words.ts';

/** A file leaves its list only when the backend has it, or by the user's hand: a camera's shot may exist nowhere else. */

let selection: File[] = [];
/** Each photo with the address of its preview. Phones give every shot the same name, so names tell nothing apart. */
const photoQueue = new Map<File, string>();
/** Why the backend did not take a file at the last try. */
const reasons = new WeakMap<File, unknown>();
/** Where each file was meant to go when it was picked. */
const pickedFor = new WeakMap<File, DriveScope>();
/**
 * A count and not a flag, because the two buttons can each have a batch running at the same time.
 */
let batchesUnderWay = 0;

const uploadButton = byId<HTMLButtonElement>('upload');
const photosButton = byId<HTMLButtonElement>('uploadPhotos');

export function wireUploads(browse: () => unknown) {
  takeFiles(input('files'), selectFiles);
  // Some browsers know no media type for an iPhone's pictures.
  const isPhoto = ({ type, name }: File) => type.startsWith('image/') || (!type && getFileIcon(name) === 'IMG');
  // Each photo joins the queue, so a second pick adds to the first. A second pick of plain files
  // replaces the selection instead.
  takeFiles(input('photos'), (files) => files.filter(isPhoto).forEach(addPhotoToQueue));

  const run = async (button: HTMLButtonElement, files: File[], send: () => Promise<void>) => {
    // Both checks come before the button turns busy, so a declined question leaves the page as it
    // was.
    if (!isConnected() || !(await areMeantForThisSite(files))) return;
    batchesUnderWay++;
    // The count goes down after a failed send too; otherwise the page would be held for good.
    await whileBusy(button, 'Uploading...', send).finally(() => batchesUnderWay--);
    // Both redraws look at whether their button is disabled, so they have to wait until whileBusy
    // has finished with it.
    updateFileSelectionHint();
    drawPhotos();
    browse();
  };
  uploadButton.addEventListener('click', () =>
    selection.length > 0 ? run(uploadButton, selection, upload) : say('Select a file first', 'bad'),
  );
  photosButton.addEventListener('click', () => run(photosButton, [...photoQueue.keys()], uploadPhotos));
  // A running batch counts by itself, since its list may already be empty while the last step is
  // still under way.
  holdPageWhile(() => photoQueue.size + selection.length + batchesUnderWay > 0);
}

/** A site may have been chosen since: its folder must not fill with another one's evidence. */
async function areMeantForThisSite(files: File[]) {
  const scope = currentSiteScope();
  // Only files picked under a named site can raise the question. One picked for site A asks when
  // site B or no site is chosen now; one picked with no site chosen passes without asking.
  const others = files
    .map((file) => pickedFor.get(file)!)
    .filter(({ siteId }) => siteId !== '' && siteId !== scope.siteId);
  if (others.length === 0) return true;
  const place = scope.siteId ? labelOf(scope) : 'All company files';
  const question = `Picked while another site was chosen: ${labelOf(others[0]!)}. Upload to ${place} all the same?`;
  const areMeant = await askYesNo(question, { about: counted(others.length, 'file'), verb: 'Upload' });
  // A yes moves every file of the list to the present site, so another try there does not ask
  // again.
  if (areMeant) for (const file of files) pickedFor.set(file, scope);
  return areMeant;
}

function selectFiles(files: File[]) {
  selection = files;
  for (const file of files) pickedFor.set(file, currentSiteScope());
  updateFileSelectionHint();
  say(`Ready: ${counted(files.length, 'file')} selected`);
}

function unselect(file: File) {
  // Builds a new array and leaves the old one alone: upload still holds the old one to count its
  // batch.
  selection = selection.filter((other) => other !== file);
  updateFileSelectionHint();
}

function updateFileSelectionHint() {
  const size = formatBytes(selection.reduce((sum, file) => sum + file.size, 0));
  write('selectionHint', selection.length > 0 ? `Selected: ${counted(selection.length, 'file')} (${size})` : '');
  byId('selectionHint').hidden = selection.length === 0;
  // While the button is disabled the list gets no way to remove a file, since the batch is already
  // on its way.
  render(fileList(selection, uploadButton.disabled ? undefined : unselect), byId('selection'));
  render(refusals(selection), byId('filesRefused'));
}

async function upload() {
  // The batch as it stood at the start. The selection itself shrinks with each stored file and may
  // be replaced by a new pick.
  const files = selection;
  const title = typed('title');
  // One title cannot serve several files, so it is sent only with a batch of exactly one.
  const filing = {
    ...placeOf(currentSiteScope()),
    relative_folder: currentFolder(),
    doc_type: typed('docType'),
    title: files.length === 1 ? title : '',
  };
  say(files.length > 1 ? `Uploading ${files.length} files...` : 'Uploading...');
  // Drawn again now that the button is busy, to take away the means of removing files.
  updateFileSelectionHint();
  const outcome = await sendBatch({ files, filing, bar: 'filesProgress', onStored: unselect, onRefused });

  const left = files.filter((file) => !outcome.stored.includes(file));
  // What is left comes first, then whatever was picked meanwhile; the Set drops files found in
  // both. If a and b were sent, b was refused and c was picked during the upload, the result is b,
  // c.
  selection = [...new Set([...left, ...selection])];
  // A title that was not sent must not go to the one file that is left for another try.
  const keepsTitle = files.length === 1 && left.length === 1;
  // The title is cleared only if it still reads as it did at the start, so one typed during the
  // upload survives.
  if (!keepsTitle && typed('title') === title) input('title').value = '';
  const summary = `${left.length > 0 ? 'X' : 'OK'} Uploaded ${outcome.stored.length}/${files.length}`;
  say(outcome.isDenied ? noAccess : summary, left.length > 0 ? 'bad' : 'good');
}

function addPhotoToQueue(photo: File) {
  pickedFor.set(photo, currentSiteScope());
  // The address keeps the picture in memory until removePhoto revokes it.
  photoQueue.set(photo, URL.createObjectURL(photo));
  drawPhotos();
}

/**
 * Serves the Remove button and a finished upload alike. The address is revoked before the entry
 * goes, because the queue is the only place that holds it.
 */
function removePhoto(photo: File) {
  URL.revokeObjectURL(photoQueue.get(photo) ?? '');
  photoQueue.delete(photo);
  drawPhotos();
}

function drawPhotos() {
  const card = ([photo, preview]: [File, string]) =>
    html`<li>
      <img src=${preview} alt=${photo.name} decoding="async" />
      <button type="button" class="bv-btn" aria-label="Remove ${photo.name}" @click=${() => removePhoto(photo)}>
        x
      </button>
      <span class="bv-badge blue">AI Ready</span>
    </li>`;
  // Keyed by the File itself, so taking one photo away leaves the elements of the others, with
  // their loaded previews, in place.
  render(
    repeat(photoQueue, ([photo]) => photo, card),
    byId('photoQueue'),
  );
  render(refusals([...photoQueue.keys()]), byId('photosRefused'));
  // A busy button shows its progress text, which must not be overwritten; run draws once more when
  // the batch has ended.
  if (photosButton.disabled) return;
  photosButton.hidden = photoQueue.size === 0;
  photosButton.textContent = `Upload ${counted(photoQueue.size, 'Photo')}`;
}

async function uploadPhotos() {
  const files = [...photoQueue.keys()];
  const filing = { ...placeOf(currentSiteScope()), relative_folder: `${currentFolder()}/Photos` };
  // Lets the batch ask about a photo that the user may have removed after the start.
  const isStillWanted = (photo: File) => photoQueue.has(photo);
  say(`Uploading ${files.length} photos...`);
  const outcome = await sendBatch({
    files,
    filing,
    bar: 'photosProgress',
    isStillWanted,
    onStored: removePhoto,
    onRefused,
  });

  const { stored, refused, isDenied, isInCloud } = outcome;
  // Counted from what the batch reports and not from the length of the queue at the start: 3
  // stored and 1 refused read "3/4".
  const count = `${stored.length}/${stored.length + refused}`;
  const summary = `${refused > 0 ? 'X' : 'OK'} Uploaded ${count} photos${isInCloud ? ' (Cloud synced)' : ''}`;
  const denial = 'Access denied. Ask your admin to grant Kestrelbox access or assign you to this site.';
  say(isDenied ? denial : summary, refused > 0 ? 'bad' : 'good');
}

/**
 * A later refusal of the same file replaces the earlier reason.
 */
const onRefused = (file: File, error: unknown) => void reasons.set(file, error);

/** Stays when the message has gone, for as long as the files wait: whoever put the phone away must still learn of it. */
function refusals(waiting: File[]) {
  const refused = waiting.filter((file) => reasons.has(file));
  if (refused.length === 0) return nothing;
  // One file in doubt is enough for the softer heading, because "Not uploaded" might then be
  // untrue.
  const outcome = refused.some((file) => isInDoubt(reasons.get(file))) ? 'Not confirmed' : 'Not uploaded';
  return html`<div class="bv-note bad">
    <b>${outcome}, and kept here for another try</b>
    ${refused.map((file) => html`<p>${file.name}: ${reasonOf(reasons.get(file))}</p>`)}
  </div>`;
}
