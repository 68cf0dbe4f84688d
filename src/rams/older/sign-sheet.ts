import { html, render } from 'lit-html';
import { reasonOf } from '../../runtime/request.ts';
import { whileBusy } from '../../ui/busy.ts';
import { byId, input } from '../../ui/by-id.ts';
import { emptyList, listContents } from '../../ui/list-card.ts';
import { setPanelToast } from '../../ui/message-line.ts';
import { recordList } from '../../ui/record-list.ts';
import { whenSubmitted } from '../../ui/submit.ts';
import { isFileName } from '../records.ts';
import { sharedRamsText, sheetSignatures, signSheet } from '../requests.ts';

/** The sheet on which anybody who has the link reads a RAMS and adds their name. */

const file = new URLSearchParams(location.search).get('rams') ?? '';
const signButton = byId<HTMLButtonElement>('signButton');

const loadText = recordList(
  () => sharedRamsText(file),
  (state) => {
    render(
      listContents(
        state,
        (text) => text,
        () => loadText(true),
      ),
      byId('ramsText'),
    );
    // Nobody signs for a text that they could not read.
    signButton.disabled = state.is !== 'loaded';
  },
);

const names = (signatures: { name?: string }[]) =>
  signatures.length > 0
    ? html`<ul class="bv-list">
        ${signatures.map(({ name }) => html`<li>${name}</li>`)}
      </ul>`
    : emptyList('Nobody has signed yet.');

const loadSignatures = recordList(
  () => sheetSignatures(file),
  (state) =>
    render(
      listContents(state, names, () => loadSignatures(true)),
      byId('signatures'),
    ),
);

async function sign() {
  const name = input('name').value;
  setPanelToast('signStatus', '');
  try {
    await signSheet(file, name);
    // The next person may be typing already. A required field that is emptied by hand would turn red.
    if (input('name').value === name) byId<HTMLFormElement>('signForm').reset();
    setPanelToast('signStatus', `${name} has signed.`);
  } catch (error) {
    setPanelToast('signStatus', `Could not sign: ${reasonOf(error)}`, false);
  }
  void loadSignatures(true);
}

whenSubmitted(byId('signForm'), () => whileBusy(signButton, 'Signing…', sign));
if (isFileName(file)) {
  input('ramsFile').value = file;
  void loadText();
  void loadSignatures();
} else {
  render(emptyList('This link names no RAMS. Ask whoever sent it for a new one.'), byId('ramsText'));
}
