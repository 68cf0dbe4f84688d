import { asText } from '../../runtime/text.ts';
import { fmtIso } from '../../ui/dates.ts';
import { type Change, ownName, type Prompt } from './changes.ts';
import type { Register, RegisterItem } from './definition.ts';
import { safetyFolder } from './documents.ts';
import { firstOf, kindLabel, statusText } from './entries.ts';
import { mountRegister } from './register.ts';

/** Warnings, notices and restrictions that hold on the site until somebody closes them. */

interface SafetyAlert extends RegisterItem {
  type?: string;
  alert_type?: string;
  title?: string;
  reference?: string;
  date_issued?: string;
  issued_at?: string;
  issued_by?: string;
  affected_area?: string;
  work_zone?: string;
  severity?: string;
  assigned_count?: number;
  assigned_operatives?: unknown[];
  notes_count?: number;
}

const kinds = {
  SAFETY_ALERT: 'Safety alert',
  SITE_WARNING: 'Site warning',
  COMPLIANCE_NOTICE: 'Compliance notice',
  ENVIRONMENTAL_ALERT: 'Environmental alert',
  TEMPORARY_RESTRICTION: 'Temporary restriction',
};

const questions = (known: SafetyAlert, dateText: string): Prompt[] => [
  { field: 'title', text: 'Title:', answer: asText(known.title), required: 'Title is required' },
  { field: 'reference', text: 'Reference (optional):', answer: asText(known.reference) },
  { field: 'date_issued', text: dateText, answer: asText(known.date_issued || known.issued_at) },
  { field: 'issued_by', text: 'Issued by (optional):', answer: asText(known.issued_by) },
  { field: 'severity', text: 'Severity (Low / Medium / High, optional):', answer: asText(known.severity) },
  {
    field: 'affected_area',
    text: 'Affected area / work zone (optional):',
    answer: asText(known.affected_area || known.work_zone),
  },
];

const alertIssuePrompt: Change<undefined> = {
  label: 'Issue alert',
  path: 'create',
  prompts: () => [
    {
      field: 'type',
      text: 'Type (Safety alert / Site warning / Compliance notice / Environmental alert / Temporary restriction):',
      answer: 'Safety alert',
      required: 'Type is required',
    },
    ...questions(
      { date_issued: new Date().toISOString(), issued_by: ownName(), severity: 'Medium' },
      'Date issued (ISO or free text, optional):',
    ),
  ],
  fields: () => ({ status: 'ACTIVE' }),
  progress: 'Creating…',
  done: 'Alert issued.',
  failure: 'Create failed:',
};

const alertEditPrompt: Change<SafetyAlert> = {
  label: 'Edit',
  isRare: true,
  path: 'update',
  prompts: (alert) => [
    { field: 'type', text: 'Type (optional):', answer: asText(alert.type || alert.alert_type) },
    ...questions(alert, 'Date issued (optional):'),
  ],
  progress: 'Saving…',
  done: 'Updated.',
  failure: 'Edit failed:',
};

const alertAssignPrompt: Change<SafetyAlert> = {
  label: 'Assign',
  isRare: true,
  path: 'assign',
  prompts: () => [{ field: 'operatives', text: 'Assign to operatives (comma separated names/emails):' }],
  progress: 'Assigning…',
  done: 'Assigned.',
  failure: 'Assign failed:',
  reloads: ['list'],
};

const alertAcknowledge: Change<SafetyAlert> = {
  label: 'Acknowledge',
  path: 'acknowledge',
  confirm: 'Acknowledge this alert?',
  progress: 'Acknowledging…',
  done: 'Acknowledged.',
  failure: 'Acknowledge failed:',
};

const alertAddNotePrompt: Change<SafetyAlert> = {
  label: 'Add note',
  path: 'note',
  prompts: () => [{ field: 'note', text: 'Add note:', required: 'Note is required' }],
  progress: 'Saving…',
  done: 'Note added.',
  failure: 'Note failed:',
  reloads: ['list'],
};

const alertClose: Change<SafetyAlert> = {
  label: 'Close',
  isRare: true,
  path: 'status',
  confirm: 'Close this alert?',
  fields: () => ({ status: 'CLOSED' }),
  progress: 'Closing…',
  done: 'Closed.',
  failure: 'Close failed:',
};

const alerts: Register<SafetyAlert> = {
  path: 'alerts',
  title: 'Safety alerts register',
  id: 'moduleAlertsRegister',
  prefix: 'alerts',
  filter: {
    key: 'alerts_filter',
    options: {
      all: 'All',
      active: 'Active',
      acknowledged: 'Acknowledged',
      closed: 'Closed',
      high_severity: 'High severity',
    },
  },
  limit: 200,
  emptyText: 'No safety alerts found for this site.',
  missingRef: 'Missing alert ref',
  folder: safetyFolder,
  counters: { open_safety_alerts: 'open', unacknowledged_alerts: 'unacknowledged' },
  create: alertIssuePrompt,
  viewLabel: 'View',
  buttons: [alertEditPrompt, alertAssignPrompt, alertAcknowledge, alertAddNotePrompt, alertClose],
  entryText: (item) => ({
    title: `${kindLabel(item.type || item.alert_type, kinds, 'Alert')} · ${firstOf(item.title)}`,
    status: statusText(item.status, 'ACTIVE'),
    facts: [
      [
        `Ref ${firstOf(item.reference)}`,
        `Issued ${fmtIso(item.date_issued || item.issued_at || item.saved_at)}`,
        `Issued by ${firstOf(item.issued_by)}`,
        `Area ${firstOf(item.affected_area, item.work_zone)}`,
        `Severity ${firstOf(item.severity)}`,
      ],
      [`Assigned ${item.assigned_count ?? item.assigned_operatives?.length ?? 0}`, `Notes ${item.notes_count ?? 0}`],
    ],
  }),
};

export const mount = mountRegister(alerts);
