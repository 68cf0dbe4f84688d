import { html, render } from 'lit-html';
import { asRecord, asText } from '../runtime/text.ts';
import { fmtIso } from './dates.ts';
import { tell } from './dialogs.ts';
import { dressLikeThisPage } from './own-window.ts';
import { saveFile } from './save-file.ts';

/** What people uploaded may hold a script, and must never run it as a page of this site. */

const harmless = /^(application\/pdf|image\/(png|jpeg|gif|webp|avif|bmp)|text\/(plain|csv)|video\/(mp4|webm))$/;

/** Many phones save a PDF instead, under a name without meaning, and leave its window as it was. */
const canShow = (type: string) => type !== 'application/pdf' || navigator.pdfViewerEnabled !== false;

export function showLoading(view: Window | null) {
  if (!view) return;
  view.opener = null;
  void dressLikeThisPage(view.document, 'Brontavel • Record');
  write(view, html`<p class="bv-cardBody">Loading…</p>`);
}

export async function showFailure(text: string, view: Window | null) {
  if (view) write(view, html`<p class="bv-note bad" role="alert">${text}</p>`);
  else await tell(text);
}

export async function showFile(file: Blob, view: Window | null) {
  const type = file.type.split(';')[0]!;
  if (view && type === 'application/json') return write(view, recordFacts(asRecord(JSON.parse(await file.text()))));
  // The browser picks its viewer by the type of the file, whatever its first bytes are.
  if (view && harmless.test(type) && canShow(type)) return view.location.replace(URL.createObjectURL(file));
  if (view && (type === 'text/html' || type === 'image/svg+xml')) {
    return write(view, html`<iframe class="bv-paper" sandbox="" title="Record" srcdoc=${await file.text()}></iframe>`);
  }
  view?.close();
  saveFile(file instanceof File ? file.name : 'download', file);
}

const write = (view: Window, content: unknown) =>
  void render(
    html`<header class="bv-bar always">
        <span class="bv-brand"><img class="bv-logo" src="${location.origin}/images/logo.svg" alt="" />Brontavel</span>
        <button type="button" class="bv-btn small" @click=${() => view.close()}>Close</button>
      </header>
      <main class="bv-content narrow"><div class="bv-card">${content}</div></main>`,
    view.document.body,
  );

function recordFacts(reply: Record<string, unknown>) {
  const record = (reply.record ?? reply.item ?? reply) as Record<string, unknown>;
  const title = asText(record.title ?? record.topic ?? record.name ?? record.reference) || 'Record';
  const fields = Object.entries(record).filter(([name, value]) => name !== 'ok' && asText(value) !== '');
  return html`<div class="bv-cardBody">
    <h1>${title}</h1>
    <dl class="bv-facts">
      ${fields.map(
        ([name, value]) =>
          html`<dt>${inWords(name)}</dt>
            <dd>${typeof value === 'object' ? JSON.stringify(value) : readable(value)}</dd>`,
      )}
    </dl>
  </div>`;
}

const inWords = (name: string) => (name.charAt(0).toUpperCase() + name.slice(1)).replaceAll('_', ' ');
const readable = (value: unknown) => (/^\d{4}-\d\d-\d\dT/.test(String(value)) ? fmtIso(value) : String(value));
