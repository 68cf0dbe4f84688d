import { html, nothing, render } from 'lit-html';
import { until } from 'lit-html/directives/until.js';
import { badge, sampleMark } from '../../ui/badge.ts';
import { openDialog, tell } from '../../ui/dialogs.ts';
import { readPicture } from '../../ui/picture-store.ts';
import { printDocument } from '../../ui/print-window.ts';
import { isNcr, isOpen, type SqeAudit, type SqeAuditAction, statusOfAudit } from './records.ts';
import { isSample } from './storage.ts';
import { allChecks, auditTypes, SCORE_OPTIONS } from './template.ts';

const capitalised = (text = '') => (text ? text.charAt(0).toUpperCase() + text.slice(1) : '-');
const statusTones = { closed: 'good', open: 'warn', overdue: 'bad' } as const;
const statusTag = (audit: SqeAudit) => badge(capitalised(statusOfAudit(audit)), statusTones[statusOfAudit(audit)]);
const markOf = (audit: SqeAudit) => (isSample(audit) ? sampleMark : nothing);

export const severityTag = (action: SqeAuditAction) => (isNcr(action) ? badge('NCR', 'bad') : badge('OBS', 'warn'));

export const auditRow = (audit: SqeAudit) =>
  html`<button type="button" @click=${() => viewAudit(audit)}>
    <span>
      <b>${audit.site} - ${capitalised(audit.type)} Audit ${markOf(audit)}</b>
      <span class="bv-meta">${audit.date} | Lead: ${audit.lead || '-'}</span>
      <span class="badges">
        ${badge(auditTypes.find(({ value }) => value === audit.type)?.tag ?? 'SQE', 'blue')} ${statusTag(audit)}
        ${badge(`Open actions: ${audit.actions.filter(isOpen).length}`)}
        ${badge(`NCR: ${audit.actions.filter(isNcr).length}`)}
      </span>
    </span>
  </button>`;

export const photoGrid = (photos: readonly string[], remove?: (position: number) => void) =>
  html`<div class="auditPhotos">
    ${photos.map((photo, position) => {
      const name = `Photo ${position + 1}`;
      return html`<figure>
        ${photo ? html`<img src=${photo} alt=${name} title=${name} />` : html`<p class="bv-empty">${name} is no longer on this device.</p>`}
        ${remove ? html`<button type="button" class="bv-btn" aria-label="Remove ${name}" @click=${() => remove(position)}>x</button>` : nothing}
      </figure>`;
    })}
  </div>`;

const photosOf = async ({ photos }: SqeAudit) =>
  photos.length > 0 ? photoGrid(await Promise.all(photos.map(readPicture))) : html`<p>No photos attached.</p>`;

const actionRow = (action: SqeAuditAction) =>
  html`<li>
    <div><b>${action.title}</b><span class="bv-meta">Owner: ${action.owner} | Due: ${action.due || '-'}</span></div>
    <div class="badges">
      ${severityTag(action)} ${badge(capitalised(action.status), action.status === 'closed' ? 'good' : 'warn')}
    </div>
  </li>`;

const details = (audit: SqeAudit) =>
  html`<h3>Audit Details</h3>
    <dl class="bv-facts">
      <dt>Site</dt>
      <dd>${audit.site}</dd>
      <dt>Type</dt>
      <dd>${capitalised(audit.type)}</dd>
      <dt>Lead</dt>
      <dd>${audit.lead || '-'}</dd>
      <dt>Date</dt>
      <dd>${audit.date || '-'}</dd>
      <dt>Status</dt>
      <dd>${statusTag(audit)}</dd>
    </dl>
    <h3>Actions Summary</h3>
    ${
      audit.actions.length > 0
        ? html`<ul class="bv-list boxed">
            ${audit.actions.map(actionRow)}
          </ul>`
        : html`<p>No actions.</p>`
    }
    <h3>Notes</h3>
    <p style="white-space: pre-wrap">${audit.notes || '-'}</p>`;

const outcomes = ({ checks }: SqeAudit) =>
  html`<h3>Checks</h3>
    <table>
      ${allChecks.map(
        ({ id, question }) =>
          html`<tr>
            <td>${question}</td>
            <td>${SCORE_OPTIONS.find(({ value }) => value === (checks[id] ?? 'pass'))?.label}</td>
          </tr>`,
      )}
    </table>`;

async function printAudit(audit: SqeAudit, title: string) {
  const paper = photosOf(audit).then(
    (photos) =>
      html`<div class="safetyHub">
        <h1>${title} ${markOf(audit)}</h1>
        ${details(audit)}${outcomes(audit)}
        <h3>Photo Evidence</h3>
        ${photos}
      </div>`,
  );
  if (!(await printDocument(title, paper)))
    await tell('The browser blocked the print window. Allow pop-ups for this page.');
}

function viewAudit(audit: SqeAudit) {
  const title = `Audit - ${audit.site}`;
  return openDialog((dialog, finish) => {
    dialog.classList.add('large');
    dialog.setAttribute('aria-label', title);
    render(
      html`<div>
        <div class="bv-dialogHead">
          <h2>${title} ${markOf(audit)}</h2>
          <button type="button" class="bv-btn" @click=${() => finish(null)}>Close</button>
        </div>
        ${details(audit)}
        <h3>Photo Evidence</h3>
        ${until(photosOf(audit), html`<span class="bv-skeleton"></span>`)}
        <div class="bv-dialogButtons">
          <button
            type="button"
            class="bv-btn"
            data-alert="Export Audit PDF (demo). Production: branded PDF + clause mapping + evidence photos + action register + saved to ISO folder."
          >
            Export Audit PDF (Demo)
          </button>
          <button type="button" class="bv-btn" data-alert="Demo: Push actions to responsible roles + reminders.">
            Send Action Reminders
          </button>
          <button type="button" class="bv-btn primary" @click=${() => printAudit(audit, title)}>Print</button>
        </div>
      </div>`,
      dialog,
    );
  });
}
