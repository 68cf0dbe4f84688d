import { asText } from '../../runtime/text.ts';
import { fmtIso } from '../../ui/dates.ts';
import { type Change, ownName, type Prompt } from './changes.ts';
import type { Register, RegisterItem } from './definition.ts';
import { safetyFolder } from './documents.ts';
import { firstOf, kindLabel, severityColumn } from './entries.ts';
import { moment, severity } from './prompts.ts';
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
  { name: 'title', label: 'Title:', value: asText(known.title), required: 'Title is required' },
  { name: 'reference', label: 'Reference (optional):', value: asText(known.reference) },
  { name: 'date_issued', label: dateText, ...moment(known.date_issued || known.issued_at) },
  { name: 'issued_by', label: 'Issued by (optional):', value: asText(known.issued_by) },
  severity(known.severity),
  {
    name: 'affected_area',
    label: 'Affected area / work zone (optional):',
    value: asText(known.affected_area || known.work_zone),
  },
];

const alertIssuePrompt: Change<undefined> = {
  label: 'Issue alert',
  path: 'create',
  prompts: () => [
    {
      name: 'type',
      label: 'Type (Safety alert / Site warning / Compliance notice / Environmental alert / Temporary restriction):',
      value: 'Safety alert',
      choices: Object.values(kinds),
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
  verb: 'Save',
  path: 'update',
  isEdit: true,
  prompts: (alert) => [
    { name: 'type', label: 'Type (optional):', value: asText(alert.type || alert.alert_type) },
    ...questions(alert, 'Date issued (optional):'),
  ],
  progress: 'Saving…',
  done: 'Updated.',
  failure: 'Edit failed:',
};

const alertAssignPrompt: Change<SafetyAlert> = {
  label: 'Assign',
  path: 'assign',
  prompts: () => [{ name: 'operatives', label: 'Assign to operatives (comma separated names/emails):' }],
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
  prompts: () => [{ name: 'note', label: 'Add note:', type: 'lines', required: 'Note is required' }],
  progress: 'Saving…',
  done: 'Note added.',
  failure: 'Note failed:',
  reloads: ['list'],
};

const alertClose: Change<SafetyAlert> = {
  label: 'Close',
  path: 'status',
  confirm: 'Close this alert?',
  verb: 'Close alert',
  isDestructive: true,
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
  missingStatus: 'ACTIVE',
  titleOf: (item) => `${kindLabel(item.type || item.alert_type, kinds, 'Alert')} · ${firstOf(item.title)}`,
  smallPrint: (item) => [
    ['Ref', item.reference],
    ['Issued', fmtIso(item.date_issued || item.issued_at || item.saved_at)],
    ['Issued by', item.issued_by],
    ['Area', item.affected_area || item.work_zone],
  ],
  columns: [
    severityColumn,
    { heading: 'Assigned', is: 'number', cell: (item) => item.assigned_count ?? item.assigned_operatives?.length ?? 0 },
    { heading: 'Notes', is: 'number', cell: (item) => item.notes_count ?? 0 },
  ],
};

export const mount = mountRegister(alerts);
