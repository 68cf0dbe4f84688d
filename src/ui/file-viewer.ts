import { html, render } from 'lit-html';
import { apiResponse, refusalText } from '../runtime/request.ts';
import { tell } from './dialogs.ts';
import { saveFile } from './save-file.ts';
import { asText, fmtIso, reasonOf } from '../sites/profile/services.ts';

/**
 * Shows a stored record in a window of its own.
 * Records are files that people uploaded: one that could run a script must never run it as a page of this site.
 */
export async function showRecord(ref: string, view: Window | null) {
  if (view) {
    view.opener = null;
    write(view, html`<p>Loading…</p>`);
  }
  try {
    const reply = await apiResponse(`/api/records/get-ref?ref=${encodeURIComponent(ref)}`);
    if (!reply.ok) throw new Error(refusalText(await reply.json().catch(() => ({})), reply.status));
    await show(reply, view);
  } catch (error) {
    const text = `The record could not be opened: ${reasonOf(error)}`;
    if (view) write(view, html`<p role="alert">${text}</p>`);
    else await tell(text);
  }
}

const harmless = /^(application\/pdf|image\/(png|jpeg|gif|webp|avif|bmp)|text\/(plain|csv))$/;

async function show(reply: Response, view: Window | null) {
  const type = (reply.headers.get('Content-Type') ?? '').split(';')[0]!.trim().toLowerCase();
  if (view && type === 'application/json') return write(view, recordTable(await reply.json()));
  const file = await reply.blob();
  if (view && harmless.test(type)) {
    // The browser picks its viewer by the type of the file, whatever its first bytes are.
    return view.location.replace(URL.createObjectURL(new Blob([file], { type })));
  }
  if (view && (type === 'text/html' || type === 'image/svg+xml')) {
    return write(view, html`<iframe sandbox="" title="Record" srcdoc=${await file.text()}></iframe>`);
  }
  view?.close();
  saveFile(fileName(reply), file);
}

const fileName = (reply: Response) =>
  /filename="?([^";]+)/.exec(reply.headers.get('Content-Disposition') ?? '')?.[1] ?? 'record';

function write(view: Window, content: unknown) {
  view.document.title = 'Brontavel • Record';
  view.document.documentElement.lang = 'en-GB';
  const page = html`<style>
      body {
        margin: 0;
        padding: 24px;
        font:
          16px/1.5 system-ui,
          sans-serif;
        color: #17202e;
      }
      h1 {
        font-size: 22px;
      }
      dl {
        display: grid;
        grid-template-columns: minmax(8em, max-content) 1fr;
        gap: 8px 24px;
      }
      dt {
        color: #566174;
      }
      dd {
        margin: 0;
        overflow-wrap: anywhere;
      }
      iframe {
        border: 0;
        width: 100%;
        height: calc(100vh - 48px);
      }
    </style>
    ${content}`;
  render(page, view.document.body);
}

function recordTable(reply: Record<string, unknown>) {
  const record = (reply.record ?? reply.item ?? reply) as Record<string, unknown>;
  const title = asText(record.title ?? record.topic ?? record.name ?? record.reference) || 'Record';
  const fields = Object.entries(record).filter(([name, value]) => name !== 'ok' && asText(value) !== '');
  return html`<h1>${title}</h1>
    <dl>
      ${fields.map(
        ([name, value]) =>
          html`<dt>${inWords(name)}</dt>
            <dd>${typeof value === 'object' ? JSON.stringify(value) : readable(value)}</dd>`,
      )}
    </dl>`;
}

const inWords = (name: string) => (name.charAt(0).toUpperCase() + name.slice(1)).replaceAll('_', ' ');
const readable = (value: unknown) => (/^\d{4}-\d\d-\d\dT/.test(String(value)) ? fmtIso(value) : String(value));
