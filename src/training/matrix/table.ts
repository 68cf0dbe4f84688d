import { html, nothing, render } from 'lit-html';
import { guard } from 'lit-html/directives/guard.js';
import { until } from 'lit-html/directives/until.js';
import { firstText } from '../../runtime/text.ts';
import { askForm } from '../../ui/ask-form.ts';
import { badge } from '../../ui/badge.ts';
import { byId, input, write } from '../../ui/by-id.ts';
import { askYesNo, openDialog, tell } from '../../ui/dialogs.ts';
import { markInvalid } from '../../ui/field-error.ts';
import { fetchFile } from '../../ui/files.ts';
import { emptyList, listContents } from '../../ui/list-card.ts';
import { recordActions } from '../../ui/menu.ts';
import { qrCode } from '../../ui/qr-code.ts';
import { recordList } from '../../ui/record-list.ts';
import { changeFrom } from '../../ui/sending.ts';
import { type Column, headline, recordTable } from '../../ui/table.ts';
import { expiryStatus } from '../expiry.ts';
import type { TrainingRecord } from '../records.ts';
import { cardImagePath, changeJobTitle, deleteRecord, listRecords, shareLink } from '../requests.ts';
import { forgetSavedEntries } from './capture.ts';

const nameOf = (record: TrainingRecord) => firstText(record.operative_name, record.name);
const titleOf = (record: TrainingRecord) => [nameOf(record), record.awarding_body].filter(Boolean).join(', ');

function expiryPill(record: TrainingRecord) {
  const expiry = firstText(record.plant_expiry, record.manual_handling_expiry, record.first_aid_expiry);
  if (!expiry) return badge('missing', 'bad');
  const status = expiryStatus(expiry);
  const inWords = { good: '', warn: 'runs out soon', bad: 'expired', na: 'not a date' }[status];
  return html`${badge(expiry, status === 'na' ? '' : status)}
  ${inWords && html`<span class="bv-meta inWords">${inWords}</span>`}`;
}

const showInDialog = (title: string, content: unknown, classes = '') =>
  openDialog((dialog, finish) => {
    dialog.className += ` ${classes}`;
    dialog.setAttribute('aria-label', title);
    render(
      html`<div>
          <h2>${title}</h2>
          ${content}
        </div>
        <div class="bv-dialogButtons"><button class="bv-btn" @click=${() => finish(null)}>Close</button></div>`,
      dialog,
    );
  });

/** Cards are identity documents: their pictures need the token, which a plain address cannot carry. */
const pictures = new Map<string, Promise<string>>();

async function thumbnail(name: string, alt: string) {
  if (!pictures.has(name)) pictures.set(name, fetchFile(cardImagePath(name)).then(URL.createObjectURL));
  try {
    const picture = html`<img src=${await pictures.get(name)!} alt=${alt} />`;
    return html`<button class="thumbnail" @click=${() => showInDialog('Preview', picture, 'large preview')}>
      ${picture}
    </button>`;
  } catch {
    pictures.delete(name);
    return html`<span class="bv-meta">Not loaded</span>`;
  }
}

function thumbnails(record: TrainingRecord) {
  const stored = Object.entries({ Front: record.doc_front_path, Back: record.doc_back_path }).filter(
    ([, name]) => name,
  );
  const shown = stored.map(([side, name]) =>
    until(thumbnail(name!, `${side}: ${titleOf(record)}`), html`<span class="thumbnail"></span>`),
  );
  return stored.length > 0 ? html`<span class="thumbnails">${shown}</span>` : '—';
}

async function share(record: TrainingRecord) {
  if (!input('consent').checked) {
    await tell('Tick the GDPR consent box before sharing.');
    return markInvalid(input('consent'));
  }
  const link = shareLink(record);
  const code = await qrCode(link, `QR code for ${titleOf(record)}`, 220).catch(
    () => 'The code could not be drawn. Use the link.',
  );
  await showInDialog(
    'Share via QR',
    html`<p class="bv-meta">${titleOf(record)}</p>
      <div class="sharedCode">${code}</div>
      <p>Link: ${link}</p>
      <p class="bv-meta">
        Anyone who scans this link will be able to view the operative’s compliance snapshot you expose for sharing.
      </p>`,
  );
}

async function edit(record: TrainingRecord) {
  const answers = await askForm({
    title: 'Edit record',
    about: titleOf(record),
    fields: [{ name: 'title', label: 'New job title?', value: record.job_title ?? '' }],
    verb: 'Save',
    send: ({ title }) => changeJobTitle(record, title),
  });
  if (answers) await reloadTable();
}

async function remove(record: TrainingRecord, button: HTMLButtonElement) {
  if (!(await askYesNo('Delete this record?', { about: titleOf(record), verb: 'Delete', isDestructive: true }))) return;
  // It may be the record that still stands in the form.
  forgetSavedEntries();
  await changeFrom(button, 'Deleting…', 'Delete failed: ', () => deleteRecord(record).then(reloadTable));
}

function qualificationsOf({ qualifications, job_title }: TrainingRecord) {
  const hasOwnTitle = qualifications && job_title && job_title !== qualifications;
  return html`<span class="bv-meta"
    >${qualifications || job_title || '—'}${hasOwnTitle ? ` (${job_title})` : nothing}</span
  >`;
}

const columns: Column<TrainingRecord>[] = [
  { heading: 'Name', cell: (record) => headline(nameOf(record)) },
  { heading: 'Awarding Body', cell: (record) => html`<b>${record.awarding_body || '—'}</b>` },
  { heading: 'Registration Number', cell: (record) => record.cscs_number || '—' },
  { heading: 'Type', cell: (record) => html`<b class="docType">${(record.doc_type || 'card').toUpperCase()}</b>` },
  { heading: 'Card Expiry', cell: expiryPill, is: 'status' },
  { heading: 'Qualifications', cell: qualificationsOf },
  { heading: 'Docs (Front / Back)', cell: (record) => guard([record], () => thumbnails(record)) },
  {
    heading: 'Actions',
    is: 'actions',
    cell: (record) =>
      recordActions(titleOf(record), [
        { label: 'QR', run: () => share(record) },
        { label: 'Edit', run: () => edit(record) },
        { label: 'Delete', run: (button) => remove(record, button), isDestructive: true },
      ]),
  },
];

let page = 1;
let lastPage = 1;
const pageSize = () => Number(input('pageSize').value) || 10;

const askForPage = () => listRecords({ paginate: true, page, per_page: pageSize() });

const rowsView = ({ records }: { records: TrainingRecord[] }) =>
  records.length === 0
    ? emptyList('No cards yet. Photograph one above, or type its details.')
    : recordTable({ label: 'Operative Training Matrix', columns, rows: records, key: ({ id }) => id });

const loadTable = recordList(askForPage, (state) => {
  render(listContents(state, rowsView, reloadTable), byId('records'));
  if (state.is !== 'loaded') return;
  lastPage = state.reply.totalPages;
  // The last record of the last page was deleted.
  if (page > lastPage) return void turnTo(lastPage);
  write('pageInfo', `Page ${page} / ${lastPage}`);
  input('previousPage').disabled = page <= 1;
  input('nextPage').disabled = page >= lastPage;
});

export const reloadTable = (): Promise<void> => loadTable(true);

function turnTo(wanted: number) {
  page = Math.max(1, wanted);
  return reloadTable();
}

export function wirePager() {
  byId('previousPage').addEventListener('click', () => turnTo(page - 1));
  byId('nextPage').addEventListener('click', () => turnTo(Math.min(lastPage, page + 1)));
  byId('pageSize').addEventListener('change', () => turnTo(1));
}
