import { html, nothing, render } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { templateContent } from 'lit-html/directives/template-content.js';
import { asText } from '../../runtime/text.ts';
import { byId, input, write } from '../../ui/by-id.ts';
import { fmtIso } from '../../ui/dates.ts';
import { emptyList } from '../../ui/list-card.ts';
import { readPicture } from '../../ui/picture-store.ts';
import { flattenFolders } from './folders.ts';
import { cleaned, downloadHtml, printMarkup } from './markup.ts';
import { button, buttons, openModal } from './modal.ts';
import {
  activeFolder,
  deleteItem,
  type DemoVaultItem,
  itemsIn,
  itemWithId,
  setActiveFolder,
  whenVaultChanges,
} from './store.ts';

/** The vault's page: folders on one side, what the open one holds on the other. */

export const presetFolders = () => flattenFolders(input('isoPreset').value);

function renderVaultUI() {
  render(presetFolders().map(folderRow), byId('folderTree'));
  write('folderPath', activeFolder);
  write('folderHint', 'Files and generated outputs in this folder.');
  const items = itemsIn(activeFolder).sort((one, other) =>
    asText(other.createdAt).localeCompare(asText(one.createdAt)),
  );
  render(
    items.length > 0
      ? html`<ul class="bv-list">
          ${repeat(items, ({ id }) => id, fileRow)}
        </ul>`
      : emptyList('No files here yet. Use "Drop Files", or save a generated RAMS or CPP.'),
    byId('fileList'),
  );
}

export function showVault() {
  renderVaultUI();
  const tree = byId('folderTree');
  tree.scrollTop = (tree.querySelector<HTMLElement>('[aria-current]')?.offsetTop ?? 0) - tree.clientHeight / 2;
}

function openFolder(path: string) {
  setActiveFolder(path);
  byId('folderPath').scrollIntoView({ block: 'nearest' });
}

const folderRow = ({ name, path, isGroup }: ReturnType<typeof flattenFolders>[number]) =>
  html`<button
    class=${isGroup ? 'group' : nothing}
    aria-current=${path === activeFolder ? 'true' : nothing}
    @click=${() => openFolder(path)}
  >
    ${name}
  </button>`;

const kindOf = ({ docKind }: DemoVaultItem) => docKind || 'DOC';

function fileRow(item: DemoVaultItem) {
  const isGenerated = item.type === 'generated';
  const about = isGenerated ? [kindOf(item), item.siteId, item.version || 'v0.1'] : [item.mime || 'file'];
  // Another window may have deleted it since.
  const open = () => itemWithId(item.id) && (isGenerated ? openGenerated : openFilePreview)(item);
  return html`<li>
    <div class="item">
      ${templateContent(byId<HTMLTemplateElement>(isGenerated ? 'generatedIcon' : 'fileIcon'))}
      <b title=${item.name}>${item.name}</b>
      <span class="bv-meta">${[...about, fmtIso(item.createdAt)].join(' | ')}</span>
    </div>
    ${buttons(
      button(isGenerated ? 'Open' : 'Preview', open, 'small'),
      button('Delete', () => deleteItem(item), 'small destructive'),
    )}
  </li>`;
}

const whereItLies = ({ name, folderPath }: DemoVaultItem) =>
  html`<p><b>${name}</b><br />Folder: <code>${folderPath}</code></p>`;

async function openGenerated(item: DemoVaultItem) {
  const { name, version, contentHtml = '' } = item;
  const content = await cleaned(contentHtml);
  const print = () => contentHtml && printMarkup(name, contentHtml);
  const download = () => itemWithId(item.id) && downloadHtml(name, name || 'document', contentHtml);
  openModal(
    'Saved document',
    () =>
      html`${whereItLies(item)}
        <div class="bv-row">
          <span class="bv-badge">${kindOf(item)} | ${version}</span
          >${button('Print', print, 'small end')}${button('Download', download, 'small')}
        </div>
        <div class="bv-prose">${content}</div>`,
  );
}

async function openFilePreview(item: DemoVaultItem) {
  const isImage = item.mime?.startsWith('image/');
  const picture = isImage ? await readPicture(item.dataUrl) : '';
  const words = isImage
    ? 'This picture is no longer on this device.'
    : 'PDF/file preview not rendered in this demo. Stored successfully.';
  openModal('File preview', () => [
    whereItLies(item),
    picture ? html`<img class="picture" src=${picture} alt=${item.name} />` : html`<p class="bv-note">${words}</p>`,
  ]);
}

whenVaultChanges(renderVaultUI);
