import { html, nothing } from 'lit-html';
import { tell } from './dialogs.ts';
import { formatBytes } from './formats.ts';

/**
 * Hands over the files that are chosen with the input or dropped on its zone. A drop ignores the input's `accept`:
 * whoever takes the files checks them.
 */
export function takeFiles(
  input: HTMLInputElement,
  take: (files: File[]) => unknown,
  zone: HTMLElement = input.closest('.bv-dropZone') ?? input,
) {
  const offer = (files: File[]) => {
    if (files.length > 0 && !input.disabled) take(files.slice(0, input.multiple ? undefined : 1));
  };
  input.addEventListener('change', () => {
    offer([...(input.files ?? [])]);
    // Else the same file could not be chosen a second time.
    input.value = '';
  });
  whenDropped(zone, offer);
}

/** For a field that keeps its files itself, and adds the dropped ones to them. */
export function whenDropped(zone: HTMLElement, take: (files: File[]) => unknown) {
  zone.addEventListener('dragover', (event) => {
    event.preventDefault();
    zone.classList.add('over');
  });
  zone.addEventListener('dragleave', () => zone.classList.remove('over'));
  zone.addEventListener('drop', (event) => {
    event.preventDefault();
    zone.classList.remove('over');
    const dropped = [...(event.dataTransfer?.items ?? [])].filter(({ kind }) => kind === 'file');
    const isFolder = (item: DataTransferItem) => Boolean(item.webkitGetAsEntry()?.isDirectory);
    if (dropped.some(isFolder)) void tell('Open the folder and drop its files.');
    const files = dropped.flatMap((item) => (isFolder(item) ? [] : (item.getAsFile() ?? [])));
    if (files.length > 0) take(files);
  });
}

/** The files that are waiting to be sent. */
export const fileList = <Listed extends { name: string; size?: number }>(
  files: readonly Listed[],
  remove?: (file: Listed) => unknown,
) =>
  files.length === 0
    ? nothing
    : html`<ul class="bv-list">
        ${files.map(
          (file) =>
            html`<li>
              <div>
                <b>${file.name}</b><span class="bv-meta">${file.size === undefined ? '' : formatBytes(file.size)}</span>
              </div>
              ${
                remove
                  ? html`<button
                      type="button"
                      class="bv-btn small"
                      aria-label="Remove ${file.name}"
                      @click=${() => remove(file)}
                    >
                      Remove
                    </button>`
                  : nothing
              }
            </li>`,
        )}
      </ul>`;
