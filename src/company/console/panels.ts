/*
 * Turns the backend's replies into lit-html templates for the console's panels. An entry of
 * `panels` pairs a path with a `view`; a loader fetches the one and renders what the other
 * returns. The views take replies as untyped records and check the shape themselves, so a missing
 * list ends in a card that says so and not in an error. Tables come from `tableOf`, pairs of label
 * and value from `facts`, and lists of remarks from `points`.
 */
import { html } from 'lit-html';
import { asRecord, asText, safeArray } from '../../runtime/text.ts';
import { fmtIso } from '../../ui/dates.ts';
import { openFile } from '../../ui/files.ts';
import { emptyList } from '../../ui/list-card.ts';
import { type Column, recordTable } from '../../ui/table.ts';
import { encodedPath } from './paths.ts';

/** The console's panels that load at the press of a button: what each asks for, and how it draws the reply. */

export type Fields = Record<string, unknown>;

export interface Panel {
  path: string;
  view: (reply: Fields) => unknown;
  /** Stands in the panel after "Error: " when the backend refuses. */
  failure?: string;
  /** In place of that, a failure is told in a dialog after these words, and the panel keeps what it showed. */
  alert?: string;
  /** Read with its nulls, because something of it is sent back whole. */
  isExact?: boolean;
}

type Cell = string | ((row: Fields) => unknown);

/** A cell is the field of that name, or what the function makes of the row. */
export function tableOf(label: string, rows: unknown, cells: Record<string, Cell>, actions?: (row: Fields) => unknown) {
  // The keys of `cells` give the headings and their order. A text cell names a field that goes
  // through `shown`; a function gets the whole row, and its result is used as it is.
  const columns: Column<Fields>[] = Object.entries(cells).map(([heading, cell]) => ({
    heading,
    cell: typeof cell === 'string' ? (row) => shown(row[cell]) : cell,
  }));
  if (actions) columns.push({ heading: 'Actions', cell: actions, is: 'actions' });
  const records = safeArray(rows).map(asRecord);
  return records.length > 0 ? recordTable({ label, columns, rows: records }) : emptyList('Nothing here yet.');
}

/**
 * The second test is for null, whose typeof is 'object' too: without it the cell would read
 * 'null'. An object such as {a: 1} is shown as {"a":1}.
 */
const shown = (value: unknown) => (typeof value === 'object' && value ? JSON.stringify(value) : asText(value));
const time = (field: string) => (row: Fields) => fmtIso(row[field], '');
const isEmpty = (reply: Fields) => Object.keys(reply).length === 0;

/**
 * Only null and undefined become a dash; 0 and an empty text stand as they are.
 */
export const facts = (lines: [label: string, value: unknown, tone?: string][]) =>
  html`<dl class="bv-facts">
    ${lines.map(
      ([label, value, tone]) =>
        html`<dt>${label}</dt>
          <dd class=${tone ?? ''}>${value ?? '—'}</dd>`,
    )}
  </dl>`;

/**
 * The empty text given for an empty list is falsy, which `renderAIInsights` uses to tell that
 * nothing was found.
 */
const points = (heading: string, list: unknown, tone: string) =>
  safeArray(list).length > 0
    ? html`<div class="bv-note ${tone}">
        <b>${heading}</b>
        <ul>
          ${safeArray(list).map((point) => html`<li>${shown(point)}</li>`)}
        </ul>
      </div>`
    : '';

export const padded = (content: unknown) => html`<div class="bv-cardBody">${content}</div>`;

function renderNotifications({ notifications }: Fields) {
  if (!Array.isArray(notifications)) return emptyList('No notifications.');
  if (notifications.length === 0) return emptyList('Nothing here yet.');
  const line = ({ level, message, timestamp }: Fields) =>
    html`<li><b>${level}:</b> ${message} <span class="bv-meta">(${fmtIso(timestamp)})</span></li>`;
  return padded(
    html`<ul>
      ${notifications.map(asRecord).map(line)}
    </ul>`,
  );
}

/**
 * A reply without fields means no data; one with fields but two empty lists means that nothing was
 * found. The two are told apart in words.
 */
function renderAIInsights(reply: Fields) {
  if (isEmpty(reply)) return emptyList('No data.');
  const found = [
    points('Anomalies Detected:', reply.anomalies, 'warn'),
    points('Predicted Compliance Risks:', reply.risk_predictions, 'blue'),
  ];
  return found.some(Boolean) ? padded(found) : emptyList('No anomalies or risks detected.');
}

/**
 * The rate is tested before the percent sign is added, since a missing one would otherwise read
 * 'undefined%'.
 */
const renderAnalytics = (summary: Fields) =>
  isEmpty(summary)
    ? emptyList('No data.')
    : padded([
        facts([
          ['Total Operatives:', summary.total_operatives],
          ['Active Operatives:', summary.active_operatives],
          ['Compliance Rate:', asText(summary.compliance_rate) && `${summary.compliance_rate}%`],
          ['Sites:', summary.total_sites],
          ['Recent Audit Events:', summary.recent_audit_events],
          ['Safety Incidents:', summary.safety_incidents, 'bad'],
          ['Quality Inspections:', summary.quality_checks, 'good'],
          ['Environmental Incidents:', summary.env_incidents, 'blue'],
        ]),
        points('Alerts:', summary.alerts, 'bad'),
        points('Recommendations:', summary.recommendations, 'good'),
      ]);

/**
 * A missing list reads 'No data.', while an empty one goes on to `tableOf` and reads 'Nothing here
 * yet.'
 */
const renderAuditLog = ({ events }: Fields) =>
  Array.isArray(events)
    ? tableOf('Audit log', events, { Time: time('timestamp'), User: 'user', Action: 'action', Details: 'details' })
    : emptyList('No data.');

function renderComplianceSummary({ operatives }: Fields) {
  // Capitalised because the shorthand below makes the function's name the heading of its column.
  const Issues = ({ issues }: Fields) => html`<span class="bv-lines">${safeArray(issues).join('\n')}</span>`;
  return Array.isArray(operatives)
    ? tableOf('Compliance', operatives, { Name: 'name', Status: 'compliance_status', Issues })
    : emptyList('No data.');
}

function cardSides(upload: Fields) {
  const side = (name: string) => {
    // For 'front' the field is `doc_front_path`. A stored 'cards/7 front.jpg' becomes
    // 'cards/7%20front.jpg'; a path that would lead out of its place comes back empty and gets no
    // button.
    const path = encodedPath(upload[`doc_${name}_path`]);
    const open = () => openFile(`/api/admin/uploads/${path}`, { what: 'picture' });
    return path ? html`<button type="button" class="bv-btn small" @click=${open}>${name}</button>` : '';
  };
  return html`<div class="bv-actions">${side('front')}${side('back')}</div>`;
}

/** Records need not agree in their fields or in the order of them: each value goes under its own heading. */
export function renderAnalyticsTable(title: string, { records }: Fields) {
  // The set keeps the order of first appearance: a record with the fields a, b and then one with
  // c, a give the headings a, b, c. The second record has no b, so its cell there is drawn from
  // undefined.
  const headings = new Set(safeArray(records).flatMap((record) => Object.keys(asRecord(record))));
  if (headings.size === 0) return padded(html`<p><b>${title}:</b> No records found.</p>`);
  return [
    padded(html`<b>${title}:</b>`),
    tableOf(title, records, Object.fromEntries([...headings].map((name) => [name, name]))),
  ];
}

/**
 * An entry with `alert` has its failure told in a dialog. Users have a `failure` besides, whose
 * {status} is filled in by `ask`, so a refusal with 403 carries 'Fetch failed: 403'.
 */
export const panels = {
  notifications: { path: '/api/notifications', failure: 'Failed to fetch notifications', view: renderNotifications },
  insights: { path: '/api/ai/insights', failure: 'Failed to fetch AI insights', view: renderAIInsights },
  analytics: { path: '/api/analytics/summary', failure: 'Failed to fetch analytics', view: renderAnalytics },
  auditLog: { path: '/api/audit/log', failure: 'Failed to fetch audit log', view: renderAuditLog },
  compliance: {
    path: '/api/compliance/summary',
    failure: 'Failed to fetch compliance summary',
    view: renderComplianceSummary,
  },
  users: {
    path: '/api/auth/users',
    alert: 'Error: ',
    failure: 'Fetch failed: {status}',
    view: ({ users }) =>
      tableOf('Users', users, { Email: 'email', ID: 'id', Role: 'role', Created: time('created_at') }),
  },
  uploads: {
    path: '/api/admin/uploads',
    alert: 'Error loading uploads: ',
    view: ({ uploads }) =>
      tableOf(
        'Uploads',
        uploads,
        { Name: 'name', ID: 'id', 'CSCS number': 'cscs_number', Created: time('created_at') },
        cardSides,
      ),
  },
  audits: {
    path: '/api/admin/ai-audits',
    alert: 'Error loading audits: ',
    // The data is written as JSON whatever it is, so a plain text appears in its quotes.
    view: ({ audits }) =>
      tableOf('AI audits', audits, { File: 'file', Data: ({ data }) => html`<code>${JSON.stringify(data)}</code>` }),
  },
} satisfies Record<string, Panel>;
