import { html, nothing } from 'lit-html';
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
  const offer = (files: FileList | null | undefined) => {
    if (files?.length && !input.disabled) take([...files].slice(0, input.multiple ? undefined : 1));
  };
  input.addEventListener('change', () => {
    offer(input.files);
    // Else the same file could not be chosen a second time.
    input.value = '';
  });
  zone.addEventListener('dragover', () => zone.classList.add('over'));
  zone.addEventListener('dragleave', () => zone.classList.remove('over'));
  zone.addEventListener('drop', (event) => {
    zone.classList.remove('over');
    offer(event.dataTransfer?.files);
  });
  addEventListener('dragover', keepPage);
  addEventListener('drop', keepPage);
}

/** A file that misses the zone would be opened in place of the page, and all that was typed would be gone. */
function keepPage(event: DragEvent) {
  if (event.dataTransfer?.types.includes('Files')) event.preventDefault();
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
