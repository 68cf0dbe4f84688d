import { html, render } from 'lit-html';
import { styleMap } from 'lit-html/directives/style-map.js';
import { askForm } from '../ui/ask-form.ts';
import { askText, openDialog } from '../ui/dialogs.ts';
import { coloursOf, nameWithoutNumber, renamed, type VaultFolder } from './pack.ts';
import type { VaultFile } from './records.ts';
import { share } from './requests.ts';

export const askColours = (folder: VaultFolder) =>
  askForm({
    title: 'Change Folder Color',
    about: folder.id,
    verb: 'Save',
    fields: [
      { name: 'color', label: 'Background:', type: 'color', value: coloursOf(folder).background, isShort: true },
      { name: 'fg', label: 'Text:', type: 'color', value: coloursOf(folder).color, isShort: true },
    ],
  });

/** The folder's new id, or nothing after Cancel. */
export async function askName({ id }: VaultFolder, pack: readonly VaultFolder[]) {
  const check = (entry: string) => {
    if (/[/\\]|^\.+$/.test(entry)) return 'A name cannot hold a slash, or be dots alone.';
    const isTaken = pack.some((other) => other.id !== id && other.id === renamed(id, entry));
    return isTaken ? 'Another folder has this name.' : undefined;
  };
  const answers = await askForm({
    title: 'Rename Folder',
    about: `Files that are already filed stay under “${id}”, and the renamed folder will not show them. The new name holds on this device only.`,
    verb: 'Save',
    fields: [{ name: 'name', label: 'New Name:', value: nameWithoutNumber(id), check }],
  });
  return answers && renamed(id, answers.name);
}

export const openPropsModal = (folder: VaultFolder) =>
  openDialog((dialog, finish) => {
    const { background } = coloursOf(folder);
    dialog.setAttribute('aria-label', 'Folder Properties');
    render(
      html`<div>
          <h2>Folder Properties</h2>
          <dl class="bv-facts">
            <dt>Name:</dt>
            <dd>${folder.id}</dd>
            <dt>ISO:</dt>
            <dd>${folder.iso}</dd>
            <dt>Icon:</dt>
            <dd>${folder.icon}</dd>
            <dt>Color:</dt>
            <dd class="bv-row"><span class="icon" style=${styleMap({ background })}></span>${background}</dd>
          </dl>
        </div>
        <div class="bv-dialogButtons"><button class="bv-btn primary" @click=${() => finish(null)}>Close</button></div>`,
      dialog,
    );
  });

export const askJobFolder = (jobNumber: string) =>
  askForm({
    title: 'New Folder',
    verb: 'Create folder',
    fields: [
      {
        name: 'jobNumber',
        label: 'Enter job number to add folder to:',
        value: jobNumber,
        required: 'Enter a job number.',
      },
      { name: 'name', label: 'Enter new folder name (e.g. CUSTOM DOCS):', required: 'Enter a name.' },
    ],
  });

/** "14 days" is as good an answer as "14", and an empty one counts as seven. */
const daysIn = (answer: string) => (answer.trim() ? Number(/^\s*\d+/.exec(answer)?.[0] ?? 0) : 7);

export async function askToShare(file: VaultFile) {
  let link = '';
  await askForm({
    title: 'Share link',
    about: `Anybody who has the link can open ${file.filename}.`,
    verb: 'Create link',
    fields: [
      {
        name: 'days',
        label: 'Share link expiry (days):',
        // A number field would swallow letters.
        inputMode: 'numeric',
        value: '7',
        placeholder: '7',
        check: (days) => (daysIn(days) > 0 ? undefined : 'Enter a whole number of days above 0.'),
      },
    ],
    send: async ({ days }) => (link = await share(file, daysIn(days))),
  });
  if (link) await askText('Copy share link:', link);
}
