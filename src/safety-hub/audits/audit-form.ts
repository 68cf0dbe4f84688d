import { html, render } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { whileBusy, whileShut } from '../../ui/busy.ts';
import { byId, input, typed } from '../../ui/by-id.ts';
import { options } from '../../ui/choices.ts';
import { dayFromToday } from '../../ui/dates.ts';
import { tell } from '../../ui/dialogs.ts';
import { takeFiles } from '../../ui/drop-zone.ts';
import { compressImageToDataURL } from '../../ui/pictures.ts';
import { recordTable } from '../../ui/table.ts';
import { keepEntriesOf } from '../../ui/unsent.ts';
import { type Control, fill } from '../entries.ts';
import { photoGrid, severityTag } from './audit-view.ts';
import { newAudit, outcomesSuggestedBy, rebuiltActions, type SqeAudit, type SqeAuditAction } from './records.ts';
import { storeAudit } from './storage.ts';
import { allChecks } from './template.ts';

const dialog = byId<HTMLDialogElement>('auditForm');
const form = dialog.querySelector('form')!;
const actionStatuses = [
  { value: 'open', label: 'Open' },
  { value: 'closed', label: 'Closed' },
];
const savedTexts = {
  draft: 'Draft saved (demo).',
  published: 'Audit published (demo). Actions + reminders would now go out.',
};

let working = newAudit('Site');
let photosBeingRead: Promise<unknown>[] = [];

export function openAuditForm(sites: readonly string[]) {
  working = newAudit(sites[0] ?? 'Site');
  photosBeingRead = [];
  render(options(sites, working.site), byId('auditSite'));
  const { site, type, lead, date, notes } = working;
  fill(dialog, { site, type, lead, date, notes });
  showOutcomes();
  drawPhotos();
  dialog.showModal();
  dialog.scrollTop = 0;
}

function showOutcomes() {
  fill(dialog, Object.fromEntries(allChecks.map(({ id }) => [id, working.checks[id] ?? 'pass'])));
  working.actions = rebuiltActions(working);
  render(actionsTable(working.actions), byId('auditActions'));
}

function actionsTable(rows: SqeAuditAction[]) {
  if (rows.length === 0)
    return html`<p class="bv-empty">No actions created. Mark items as Observation or NCR to create actions.</p>`;
  const edit = (action: SqeAuditAction, field: keyof SqeAuditAction) => (event: Event) =>
    void (action[field] = (event.target as Control).value);
  return recordTable({
    label: 'Actions Register',
    rows,
    columns: [
      {
        heading: 'Action',
        cell: (action) =>
          html`${severityTag(action)} <b>${action.title}</b>
            <p class="bv-meta">Auto from template - edit owner/due/status</p>`,
      },
      {
        heading: 'Owner',
        cell: (action) =>
          html`<input
            class="bv-input"
            aria-label="Owner"
            .value=${live(action.owner)}
            @input=${edit(action, 'owner')}
          />`,
      },
      {
        heading: 'Due',
        cell: (action) =>
          html`<input
            class="bv-input"
            type="date"
            aria-label="Due"
            .value=${live(action.due || dayFromToday())}
            @input=${edit(action, 'due')}
          />`,
      },
      {
        heading: 'Status',
        cell: (action) =>
          html`<select class="bv-select" aria-label="Status" @input=${edit(action, 'status')}>
            ${options(actionStatuses, action.status)}
          </select>`,
      },
    ],
  });
}

function drawPhotos() {
  const remove = (position: number) => {
    working.photos.splice(position, 1);
    drawPhotos();
  };
  render(photoGrid(working.photos, remove), byId('auditPhotos'));
}

/** Browsers know no type for some phones' photos. */
const mayBePhoto = ({ type }: File) => !type || type.startsWith('image/');

/** The photo belongs to the audit that was open when it was chosen, however long its reading takes. */
async function addPhoto(audit: SqeAudit, file: File) {
  try {
    const photo = await compressImageToDataURL(file);
    audit.photos.push(photo);
    drawPhotos();
  } catch {
    if (audit === working && dialog.open) await tell(`${file.name} could not be read as a photo and was not added.`);
  }
}

function aiSuggestActions() {
  const notes = input('auditNotes').value;
  if (!notes.trim()) return tell('Add some notes first. AI suggests actions based on what you observed.');
  Object.assign(working.checks, outcomesSuggestedBy(notes));
  showOutcomes();
  return tell('AI suggested actions (demo). In production: photo + notes analysis + repeat issue detection.');
}

async function saveAudit(status: SqeAudit['status'], saved: () => void) {
  const audit = working;
  Object.assign(audit, {
    site: input('auditSite').value,
    type: input('auditType').value,
    lead: typed('auditLead'),
    date: input('auditDate').value || dayFromToday(),
    notes: input('auditNotes').value,
    status,
  });
  await Promise.all(photosBeingRead);
  if (!(await storeAudit({ ...audit, actions: rebuiltActions(audit) }))) {
    return tell(
      'This audit is NOT saved: the device has no room left. Your entries are still in the form. Remove some photos or free some space, then save again.',
    );
  }
  if (audit === working) dialog.close();
  saved();
  void tell(savedTexts[status]);
}

const hasEntries = () =>
  Boolean(input('auditNotes').value) || working.photos.length > 0 || Object.keys(working.checks).length > 0;

export function wireAuditForm(saved: () => void) {
  byId('auditChecks').addEventListener('change', ({ target }) => {
    const { name, value } = target as Control;
    working.checks[name] = value;
    showOutcomes();
  });
  takeFiles(input('auditFiles'), (files) =>
    photosBeingRead.push(...files.filter(mayBePhoto).map((file) => addPhoto(working, file))),
  );
  byId('btnSuggest').addEventListener('click', aiSuggestActions);
  for (const [id, status] of [
    ['btnDraft', 'draft'],
    ['btnPublish', 'published'],
  ] as const) {
    const button = byId<HTMLButtonElement>(id);
    // Photos take a while to read, and "Save Draft" must not take back a "Publish" that waits for them.
    button.addEventListener('click', () =>
      whileBusy(button, 'Saving…', () => whileShut(form, () => saveAudit(status, saved))),
    );
  }
  byId('btnCloseForm').addEventListener('click', () => dialog.close());
  keepEntriesOf(dialog, hasEntries);
}
