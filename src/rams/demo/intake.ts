/*
 * Runs the dialog that collects files and puts them in the vault. Files that are chosen, dropped
 * or photographed all reach handleFiles, which adds them to one pending list and redraws the tiles
 * and the pre-scan text. Saving passes that list to the store, then to the suggestions on the RAMS
 * page, and closes the dialog. The list belongs to one opening of the dialog, and isSaving keeps
 * it from growing while a save is under way.
 */
import { html } from 'lit-html';
import { reasonOf } from '../../runtime/request.ts';
import { whileBusy } from '../../ui/busy.ts';
import { input } from '../../ui/by-id.ts';
import { chooseFiles } from '../../ui/choose-files.ts';
import { tell } from '../../ui/dialogs.ts';
import { takeFiles } from '../../ui/drop-zone.ts';
import { aiSuggestFromUploads } from './generators.ts';
import { button, buttons, openModal } from './modal.ts';
import { runFakePrescan } from './rules.ts';
import { activeFolder, addFiles } from './store.ts';
import { presetFolders } from './vault.ts';

/**
 * Limits the tiles only: with ten files pending, eight are shown, but all ten are pre-scanned and
 * saved.
 */
const mostPreviews = 8;

interface Pending {
  file: File;
  /** Where the browser shows it, if it is a picture. */
  picture?: string;
}

const tile = ({ file, picture }: Pending) =>
  html`<li title=${file.name}>
    ${picture ? html`<img src=${picture} alt=${file.name} />` : html`<b>PDF</b>`}
    <span class="bv-meta">${picture ? 'Image' : 'PDF'} · ${file.name}</span>
  </li>`;

/**
 * The open folder may not belong to the current preset. Then an extra first option with an empty
 * value stands for it, and commitUploads turns that value back into activeFolder.
 */
function folderOptions() {
  const paths = presetFolders().map(({ path }) => path);
  const options = paths.map((path) => html`<option ?selected=${path === activeFolder}>${path}</option>`);
  return paths.includes(activeFolder) ? options : [html`<option value="">The open folder</option>`, options];
}

/** The dialog that takes files into the vault. They are read when they are saved, so that none is left out for being slow. */
export function openUpload() {
  const pending: Pending[] = [];
  const files = () => pending.map(({ file }) => file);
  let isSaving = false;
  // Does nothing until the first drawing of the dialog puts the real redraw in its place.
  let redrawDialog = () => {};

  function handleFiles(taken: File[]) {
    // The save works on a copy of the list taken at its start, so a file added now would show a
    // tile and yet not be stored.
    if (isSaving) return;
    for (const file of taken)
      pending.push({ file, picture: file.type.startsWith('image/') ? URL.createObjectURL(file) : undefined });
    redrawDialog();
  }

  async function commitUploads(close: () => void) {
    // Leaves before isSaving is set, so pressing Save with no files does not block adding some.
    if (pending.length === 0) return void tell('Add at least one file.');
    isSaving = true;
    try {
      await addFiles(files(), input('uploadFolder').value || activeFolder);
      // Comes after the store has taken the files, so a failed save leaves the suggestions
      // untouched. The dialog then stays open with its list, ready for another try.
      aiSuggestFromUploads(files());
      close();
      void tell('Saved to ISO Vault (demo). AI pre-scan updated on RAMS page.');
    } catch (error) {
      void tell(reasonOf(error));
    }
    isSaving = false;
  }

  const dialog = openModal('Drop Drawings / Contract Docs', ({ close, redraw }) => {
    redrawDialog = redraw;
    const takePhoto = async () => handleFiles(await chooseFiles({ accept: 'image/*', fromCamera: true }));
    const save = (pressed: HTMLButtonElement) => whileBusy(pressed, 'Saving…', () => commitUploads(close));
    return html`<p class="bv-meta">
        Drawings, specifications and contract documents are pre-scanned to suggest risks and questions, and kept in the
        ISO vault on this device.
      </p>
      <div class="bv-grid halves">
        <div class="bv-grid">
          <label class="bv-dropZone">
            Drag & drop files <span class="bv-meta">PDF/JPG/PNG | Desktop or mobile camera upload</span>
            <input type="file" id="uploadFiles" accept="image/*,.pdf" multiple />
          </label>
          ${buttons(
            button('Choose files', () => input('uploadFiles').click()),
            button('Take photo', takePhoto),
          )}
          <ul class="tiles" role="list" ?hidden=${pending.length === 0}>
            ${pending.slice(0, mostPreviews).map(tile)}
          </ul>
        </div>
        <div class="bv-grid">
          <label
            >Save into folder
            <select class="bv-select" id="uploadFolder">
              ${folderOptions()}
            </select></label
          >
          <div class="bv-note blue" role="status">
            <b>AI Pre-Scan (Demo)</b>
            <span class="bv-lines"
              >${pending.length > 0 ? runFakePrescan(files()) : 'Upload files to trigger AI suggestions.'}</span
            >
          </div>
          ${buttons(button('Save to Vault', save, 'primary'), button('Close', close))}
        </div>
      </div>`;
  });
  // Possible here because openModal has already drawn the body. Redrawing keeps this same input
  // element, so it needs to be wired only once.
  takeFiles(input('uploadFiles'), handleFiles);
  // Picture addresses hold their files in memory until revoked. The close event covers each way
  // out of the dialog.
  dialog.addEventListener('close', () => pending.forEach(({ picture = '' }) => URL.revokeObjectURL(picture)));
}
