import { html, render } from 'lit-html';
import { until } from 'lit-html/directives/until.js';
import { byId, input } from '../../ui/by-id.ts';
import { fileToDataURL } from '../../ui/pictures.ts';

const thumbnail = async (file: File) => html`<img src=${await fileToDataURL(file)} alt=${file.name} />`;

export function previewReceipts() {
  const files = [...(input('receipts').files ?? [])];
  render(
    files.map((file) => (file.type.startsWith('image/') ? until(thumbnail(file)) : html`<p>📄 ${file.name}</p>`)),
    byId('preview'),
  );
}
