import { html, render } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { repeat } from 'lit-html/directives/repeat.js';
import { badge } from '../../ui/badge.ts';
import { byId, input, typed, write } from '../../ui/by-id.ts';
import { options } from '../../ui/choices.ts';
import { tell } from '../../ui/dialogs.ts';
import { openFile } from '../../ui/files.ts';
import { emptyList, failedLoad, listContents } from '../../ui/list-card.ts';
import { type ListState, recordList } from '../../ui/record-list.ts';
import { changeFrom } from '../../ui/sending.ts';
import { holdPageWhile } from '../../ui/unsent.ts';
import { InlineEdits } from './inline-edits.ts';
import { type DocumentBlock, documentKinds, documentLabel, isWritten, presets, type SiteDocument } from './records.ts';
import { listBlocks, listDocuments, pdfPath, postBlock, putBlock } from './requests.ts';
import { showCurrentSite } from './site-line.ts';

const docType = byId('blockEditor').dataset.type as keyof typeof documentKinds;
const { chooseFirst, defaultSection, hasAssets } = documentKinds[docType];
const picker = byId<HTMLSelectElement>('docSelect');

let site = '';
let version = '';
let blocks: ListState<DocumentBlock[]> | undefined;
const edits = new InlineEdits(
  (block: DocumentBlock) => ({ content_text: block.content_text ?? '' }),
  () => listBlocks(version),
  putBlock,
  drawBlocks,
);

const loadDocuments = recordList(
  async () => (site ? listDocuments(site) : []),
  (state) => {
    render(state.is === 'failed' ? failedLoad(state.reason, () => loadDocuments(true)) : '', byId('docFailure'));
    if (state.is === 'loaded') offerDocuments(state.reply.filter(({ doc_type }) => doc_type === docType));
  },
);

/** Another window may have applied another site. Nothing of the one before stays open or on offer under its name. */
function followSite() {
  const before = site;
  site = showCurrentSite();
  if (site === before) return;
  openVersion('');
  offerDocuments([]);
}

/** The only moment at which the page changes its site, and not while a plan is being written. */
function refresh() {
  if (!edits.areUnsaved) followSite();
  return loadDocuments(true);
}

function offerDocuments(documents: SiteDocument[]) {
  const choices = documents.map((document) => ({
    value: String(document.active_version_id ?? ''),
    label: documentLabel(document),
  }));
  render(options(choices), picker);
  picker.selectedIndex = version ? choices.findIndex(({ value }) => value === version) + 1 : 0;
}

function openVersion(chosen: string) {
  version = chosen;
  write('activeVersion', version ? `#${version}` : '—');
  void reloadBlocks();
}

const loadBlocks = recordList(
  async () => (version ? listBlocks(version) : []),
  (state) => {
    blocks = state;
    if (state.is === 'loaded') edits.hold(state.reply);
    drawBlocks();
  },
  () => version,
);
const reloadBlocks = () => loadBlocks(true);

function drawBlocks() {
  const cards = (listed: DocumentBlock[]) =>
    listed.length > 0 ? repeat(listed, ({ id }) => id, blockCard) : emptyList('No blocks yet.');
  render(version ? listContents(blocks, cards, reloadBlocks) : emptyList(chooseFirst), byId('blocks'));
}

function blockCard(block: DocumentBlock) {
  const { id, section_key, block_type, asset_id } = block;
  const { content_text } = edits.of(block).values;
  const rows = Math.min(20, content_text.split('\n').length + 1);
  return html`<article class="block">
    <div class="bv-row"><b>${section_key}</b>${badge(block_type)}<span class="bv-meta end">ID ${id}</span></div>
    ${
      hasAssets && !isWritten(block)
        ? html`<p>asset_id: ${asset_id ?? '—'}</p>`
        : html`<textarea
              class="bv-input"
              name="content_text"
              rows=${rows}
              aria-label="Text of section ${section_key}, block ${id}"
              .value=${live(content_text)}
              @input=${edits.listener(block)}
            ></textarea>
            ${edits.saveButton(block)}`
    }
  </article>`;
}

function assetTyped() {
  const assetId = hasAssets ? typed('assetId') : '';
  const asset_id = Number.parseInt(assetId, 10);
  return assetId ? { asset_id: Number.isNaN(asset_id) ? null : asset_id } : {};
}

async function addBlock() {
  const text = input('blockText');
  const content_text = text.value;
  const section_key = typed('sectionKey') || defaultSection;
  await postBlock(version, { section_key, block_type: input('blockType').value, content_text, ...assetTyped() });
  if (text.value === content_text) text.value = '';
}

function addsWith(button: HTMLButtonElement, add: () => Promise<unknown>) {
  button.addEventListener('click', () =>
    version ? changeFrom(button, 'Adding…', 'Add failed: ', () => add().then(reloadBlocks)) : tell(chooseFirst),
  );
}

const openPdf = () => (version ? openFile(pdfPath(version), { what: 'PDF' }) : tell(chooseFirst));

picker.addEventListener('change', () => picker.selectedIndex > 0 && openVersion(picker.value));
byId('btnRefresh').addEventListener('click', refresh);
byId('btnReload').addEventListener('click', () => {
  edits.discard();
  void reloadBlocks();
});
byId('btnPdf').addEventListener('click', openPdf);
addsWith(byId<HTMLButtonElement>('btnAdd'), addBlock);
for (const button of document.querySelectorAll<HTMLButtonElement>('[data-preset]')) {
  addsWith(button, () => postBlock(version, presets[button.dataset.preset as keyof typeof presets]));
}

byId('blocks').replaceChildren();
drawBlocks();
holdPageWhile(() => Boolean(typed('blockText')));
void refresh();
