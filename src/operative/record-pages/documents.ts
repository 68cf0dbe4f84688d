/*
 * Lists a person's documents as cards, first those stored on the device and then those picked
 * during this visit. Both kinds share one array, and each upload appends to it and draws the whole
 * list again.
 */
import { html, render } from 'lit-html';
import { templateContent } from 'lit-html/directives/template-content.js';
import { readStoredRecords } from '../../runtime/stored.ts';
import { byId, input } from '../../ui/by-id.ts';
import { formatDay } from '../../ui/dates.ts';
import { takeFiles } from '../../ui/drop-zone.ts';
import { openFile } from '../../ui/files.ts';

interface ListedDocument {
  type: string;
  name: string;
  date: string;
  /** Only what was picked during this visit can be opened. */
  file: File;
}

/**
 * Copies three members only, so a stored `file` cannot turn a card into a button.
 */
const documents: Partial<ListedDocument>[] = readStoredRecords<ListedDocument>('documents').map(
  ({ type, name, date }) => ({ type, name, date }),
);
/**
 * 'application/pdf' gives 'pdf' and 'image/png' gives 'image'; an empty or missing type falls to
 * 'cert'. Each result must have an `icon-` template on the page.
 */
const kindOf = (type = '') => ['pdf', 'image'].find((kind) => type.includes(kind)) ?? 'cert';

function card({ type, name, date, file }: Partial<ListedDocument>) {
  const face = html`<span class="marked"
    >${templateContent(byId(`icon-${kindOf(type)}`))}<span
      ><b>${name}</b><span class="bv-meta">${date}</span></span
    ></span
  >`;
  return file ? html`<button @click=${() => openFile(() => file)}>${face}</button>` : html`<div>${face}</div>`;
}

const empty = html`<div class="bv-empty">
  <h3>No Documents Yet</h3>
  <p>Upload your certificates, ID documents, and training records to get started.</p>
</div>`;

const draw = () =>
  render(documents.length > 0 ? html`<div class="bv-list">${documents.map(card)}</div>` : empty, byId('documents'));

function handleFileUpload(files: File[]) {
  documents.push(...files.map((file) => ({ file, type: file.type, name: file.name, date: formatDay(new Date()) })));
  draw();
}

takeFiles(input('documentFiles'), handleFileUpload, byId('documents'));
byId('upload').addEventListener('click', () => input('documentFiles').click());
// Shows stored documents, or the empty notice, before anything is picked.
draw();
