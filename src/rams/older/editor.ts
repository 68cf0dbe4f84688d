import { html, render } from 'lit-html';
import { Marked } from 'marked';
import { tellPlainly } from '../../runtime/request.ts';
import { openDialog, tell } from '../../ui/dialogs.ts';
import { isWebAddress } from '../../ui/new-tab.ts';
import { printDocument } from '../../ui/print-window.ts';
import { sanitised, sanitisedText } from '../../ui/sanitise.ts';
import { saveFile } from '../../ui/save-file.ts';
import { changeFrom } from '../../ui/sending.ts';
import { keepEntriesOf } from '../../ui/unsent.ts';

/** A generated RAMS, to be corrected and taken away. What was pasted into it is cleaned again on its way out. */

/** Without its rules for markup the renderer takes a tag for text. */
const markdown = new Marked({ breaks: true, tokenizer: { html: () => undefined, tag: () => undefined } });

function rendered(text: string) {
  const content = sanitised(markdown.parse(text, { async: false }));
  for (const link of content.querySelectorAll('a')) {
    if (!isWebAddress(link.getAttribute('href'))) link.removeAttribute('href');
  }
  return content;
}

export const openEditor = (text: string) =>
  openDialog((dialog, finish) => {
    const area = () => dialog.querySelector<HTMLElement>('.editor')!;
    /** What was corrected since is in no print or file yet. */
    let taken = '';
    const take = () => (taken = area().innerHTML);
    const makePdf = ({ currentTarget }: Event) =>
      changeFrom(currentTarget as HTMLButtonElement, 'Making PDF…', 'The PDF could not be made: ', () =>
        savePdf(take()),
      );
    dialog.classList.add('large');
    dialog.setAttribute('aria-label', 'Generated RAMS');
    render(
      html`<div>
          <div class="bv-row">
            <h2>Generated RAMS</h2>
            <button class="bv-btn small end" @click=${() => finish(null)}>Close</button>
          </div>
          <div
            class="bv-prose editor"
            contenteditable="true"
            role="textbox"
            aria-multiline="true"
            aria-label="RAMS text"
          ></div>
          <p class="bv-meta">
            Your changes go into the print, the PDF and the Word file, not into the text that is shared for sign-off.
          </p>
        </div>
        <div class="bv-dialogButtons">
          <button class="bv-btn" @click=${() => print(take())}>Print</button>
          <button class="bv-btn" @click=${makePdf}>PDF</button>
          <button class="bv-btn" @click=${() => saveWord(take())}>Word</button>
        </div>`,
      dialog,
    );
    area().append(rendered(text));
    take();
    keepEntriesOf(dialog, () => area().innerHTML !== taken);
  });

async function print(markup: string) {
  const isOpen = await printDocument('Print RAMS', sanitised(markup), 'width=900,height=700');
  if (!isOpen) await tell('Allow this site to open a window, then press Print again.');
}

async function savePdf(markup: string) {
  const { pagesOf } = await import('./pdf.ts').catch(tellPlainly);
  let hasLost = false;
  saveFile('RAMS.pdf', await pagesOf(sanitised(markup), () => (hasLost = true)));
  if (hasLost) void tell('The PDF shows “?” for signs that it cannot hold. Press Print to have them all.');
}

const wordRoot =
  '<html xmlns:o="urn:schemas-microsoft-com:office:office" xmlns:w="urn:schemas-microsoft-com:office:word" xmlns="http://www.w3.org/TR/REC-html40">';

const saveWord = (markup: string) =>
  saveFile(
    'RAMS.doc',
    `${wordRoot}<head><meta charset="utf-8"></head><body>${sanitisedText(markup)}</body></html>`,
    'application/vnd.ms-word;charset=utf-8',
  );
