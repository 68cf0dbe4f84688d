import { html, nothing } from 'lit-html';
import { guard } from 'lit-html/directives/guard.js';
import { byId } from '../../ui/by-id.ts';
import { recordActions } from '../../ui/menu.ts';
import { growingList } from '../../ui/table.ts';
import {
  type DashboardAlert,
  type DashboardDocument,
  type DashboardFeedItem,
  fmtDate,
  iconForType,
  severityStyles,
} from './records.ts';

type Say = (message: string) => void;

const icon = (name: string) => guard([name], () => byId<HTMLTemplateElement>(`icon-${name}`).content.cloneNode(true));

const row = (iconName: string, title: string, lines: unknown[], buttons?: unknown) =>
  html`<li>
    <div class="withIcon">
      ${icon(iconName)}
      <div><b>${title}</b>${lines.map((line) => html`<p class="bv-meta">${line}</p>`)}</div>
    </div>
    ${buttons}
  </li>`;

function alertRow({ id = '', type, severity, title, detail, site_name, due_date }: DashboardAlert, say: Say) {
  const { label, tone } = severityStyles(severity);
  return row(
    iconForType(type),
    title || 'Alert',
    [
      html`<b>${site_name || 'Site'}</b> • ${detail || 'Missing information / action required'}`,
      html`Due: ${fmtDate(due_date) || '—'} • Severity: <b class=${tone}>${label}</b>`,
    ],
    html`<div class="bv-actions">
      <button type="button" class="bv-btn small toned ${tone}" @click=${() => say(`Open alert: ${id}`)}>Open</button>
      <button type="button" class="bv-btn small" @click=${() => say(`AI fix suggestion for alert: ${id}`)}>
        AI Fix
      </button>
    </div>`,
  );
}

function documentRow(document: DashboardDocument, say: Say) {
  const { id = '', type, site_name, status, version, pending_signatures, review_due } = document;
  const title = document.title || type || 'Document';
  return row(
    iconForType(type),
    title,
    [
      html`<b>${site_name || 'Site'}</b> • Status: ${status || 'draft'} • Version: ${version || 1}`,
      html`Pending signs: ${pending_signatures || 0}${review_due ? html` • Review: <b class="warn">Due</b>` : nothing}`,
    ],
    recordActions(title, [
      { label: 'Open', run: () => say(`Open document: ${id}`) },
      { label: 'Addendum', run: () => say(`Addendum started (AI can draft): ${id}`) },
      { label: 'PDF', run: () => say(`Generate PDF: ${id}`) },
    ]),
  );
}

const feedRow = ({ title, detail, at, doc_id }: DashboardFeedItem, say: Say) =>
  row(
    'history',
    title || 'Activity',
    [[detail, fmtDate(at)].filter(Boolean).join(' • ')],
    recordActions(title || 'Activity', [
      doc_id ? { label: 'Open', run: () => say(`Open document: ${doc_id}`) } : undefined,
    ]),
  );

const listOr = <Item>(
  items: Item[],
  rowOf: (item: Item) => unknown,
  title: string,
  hint: string,
  nextStep?: unknown,
) =>
  items.length > 0
    ? growingList({
        length: items.length,
        view: (shown) =>
          html`<ul class="bv-list">
            ${items.slice(0, shown).map(rowOf)}
          </ul>`,
      })
    : html`<div class="bv-empty">
        <b>${title}</b>
        <p>${hint}</p>
        ${nextStep}
      </div>`;

export const renderAlerts = (alerts: DashboardAlert[], say: Say) =>
  listOr(alerts, (alert) => alertRow(alert, say), 'No alerts', 'Nothing critical flagged for this site. ✅');

export const renderDocs = (documents: DashboardDocument[], say: Say) =>
  listOr(
    documents,
    (document) => documentRow(document, say),
    'No documents yet',
    'Use Quick Create to generate RAMS/CPP/Talks for this site.',
    html`<a class="bv-btn" href="/safety-hub/rams-builder">Create RAMS</a>`,
  );

export const renderFeed = (feed: DashboardFeedItem[], say: Say) =>
  listOr(
    feed,
    (item) => feedRow(item, say),
    'No activity yet',
    'As documents are created and signed, actions will appear here (ISO audit trail).',
  );
