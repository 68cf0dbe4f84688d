import { html, render } from 'lit-html';
import { byId } from '../../ui/by-id.ts';
import { whenDropped } from '../../ui/drop-zone.ts';
import { markInvalid } from '../../ui/field-error.ts';

function humanSize(bytes: number) {
  const units = ['B', 'KB', 'MB', 'GB'];
  let power = 0;
  while (bytes >= 1024 ** (power + 1) && power < units.length - 1) power++;
  const amount = bytes / 1024 ** power;
  return `${amount.toFixed(power > 0 && amount < 10 ? 1 : 0)} ${units[power]}`;
}

/** The files lie in the field itself, so that the form sends them. A drop adds to them; a choice replaces them. */
export function setupDrop(field: HTMLInputElement) {
  let held: File[] = [];

  const hold = (files: File[]) => {
    held = files;
    const transfer = new DataTransfer();
    for (const file of files) transfer.items.add(file);
    field.files = transfer.files;
    render(files.map(row), byId(`${field.name}-files`));
    field.dispatchEvent(new Event('input', { bubbles: true }));
  };
  const take = (files: File[]) => {
    const empty = files.filter(({ size }) => size === 0);
    const whole = files.filter((file) => !empty.includes(file));
    hold(whole.length > 0 ? whole : held);
    // What a scanner or a download left unfinished would pass for a certificate.
    if (empty.length > 0)
      markInvalid(field, `${empty.map(({ name }) => name).join(', ')}: this file is empty. Please choose another one.`);
  };
  const remove = (position: number) => {
    hold(held.filter((_, other) => other !== position));
    field.focus();
  };
  const row = ({ name, size }: File, position: number) =>
    html`<li>
      <div><b>${name}</b><span class="bv-meta">${humanSize(size)}</span></div>
      <button
        type="button"
        class="bv-btn small"
        title="Remove"
        aria-label="Remove ${name}"
        @click=${() => remove(position)}
      >
        x
      </button>
    </li>`;

  // Some browsers empty the field when its chooser is closed without a choice.
  field.addEventListener('change', () => take([...(field.files ?? [])]));
  whenDropped(field.closest('label')!, (dropped) => take([...held, ...dropped]));
}
