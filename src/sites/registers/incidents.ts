import { asText } from '../../runtime/text.ts';
import { fmtIso } from '../../ui/dates.ts';
import { type Change, ownName, type Prompt } from './changes.ts';
import type { Register, RegisterItem } from './definition.ts';
import { safetyFolder, setStatus } from './documents.ts';
import { kindLabel, severityColumn } from './entries.ts';
import { moment, severity, startsWithYes } from './prompts.ts';
import { mountRegister } from './register.ts';

/** Incidents and near misses, from raising to closing. */

interface Incident extends RegisterItem {
  type?: string;
  incident_type?: string;
  reference?: string;
  number?: string;
  occurred_at?: string;
  location?: string;
  work_area?: string;
  reported_by?: string;
  people_involved?: string | string[];
  description?: string;
  severity?: string;
  investigation_required?: boolean;
  investigation_owner?: string;
  notes_count?: number;
  attachments_count?: number;
}

const kinds = {
  NEAR_MISS: 'Near Miss',
  ACCIDENT_INJURY: 'Accident / Injury',
  DANGEROUS_OCCURRENCE: 'Dangerous Occurrence',
  ENVIRONMENTAL_INCIDENT: 'Environmental Incident',
  PROPERTY_DAMAGE: 'Property / Asset Damage',
};

const missingRef = 'Missing incident ref';

/** What is asked about an incident, with what is known already. */
const questions = (known: Incident, timeText: string): Prompt[] => [
  { name: 'reference', label: 'Reference/number (optional):', value: asText(known.reference || known.number) },
  { name: 'occurred_at', label: timeText, ...moment(known.occurred_at) },
  { name: 'location', label: 'Location (optional):', isShort: true, value: asText(known.location) },
  { name: 'work_area', label: 'Work area (optional):', isShort: true, value: asText(known.work_area) },
  { name: 'reported_by', label: 'Reported by (optional):', value: asText(known.reported_by) },
  {
    name: 'people_involved',
    label: 'People involved (comma separated, optional):',
    value: [known.people_involved ?? ''].flat().join(', '),
  },
  { name: 'description', label: 'Description (optional):', type: 'lines', value: asText(known.description) },
  severity(known.severity),
  {
    name: 'investigation_required',
    label: 'Investigation required? (yes/no):',
    value: known.investigation_required ? 'yes' : 'no',
    choices: ['yes', 'no'],
    read: startsWithYes,
  },
];

const incidentRaisePrompt: Change<undefined> = {
  label: 'Raise incident',
  path: 'create',
  prompts: () => [
    {
      name: 'type',
      label: 'Type (Near Miss / Accident / Injury / Dangerous Occurrence / Environmental Incident / Property Damage):',
      value: 'Near Miss',
      choices: ['Near Miss', 'Accident / Injury', 'Dangerous Occurrence', 'Environmental Incident', 'Property Damage'],
      required: 'Type is required',
    },
    ...questions(
      {
        occurred_at: new Date().toISOString(),
        reported_by: ownName(),
        severity: 'Low',
        investigation_required: true,
      },
      'Date/time (ISO or free text, optional):',
    ),
  ],
  fields: () => ({ status: 'OPEN' }),
  progress: 'Creating…',
  done: 'Incident raised.',
  failure: 'Create failed:',
};

const incidentEditPrompt: Change<Incident> = {
  label: 'Edit',
  verb: 'Save',
  path: 'update',
  isEdit: true,
  prompts: (incident) => questions(incident, 'Date/time (optional):'),
  progress: 'Saving…',
  done: 'Updated.',
  failure: 'Edit failed:',
};

const incidentAssignPrompt: Change<Incident> = {
  label: 'Assign investigation',
  path: 'assign',
  prompts: () => [{ name: 'owner', label: 'Assign investigation owner (name/email):', required: 'Owner is required' }],
  progress: 'Assigning…',
  done: 'Assigned (status set to UNDER_INVESTIGATION).',
  failure: 'Assign failed:',
};

const incidentAddNotePrompt: Change<Incident> = {
  label: 'Add note/action',
  path: 'note',
  prompts: () => [{ name: 'note', label: 'Add note / action:', type: 'lines', required: 'Note is required' }],
  progress: 'Saving…',
  done: 'Note added.',
  failure: 'Note failed:',
  reloads: ['list'],
};

const incidentAttachPrompt: Change<Incident> = {
  label: 'Link evidence',
  path: 'attach',
  accept: '.pdf,.doc,.docx,.png,.jpg,.jpeg',
  progress: 'Uploading…',
  done: 'Evidence linked.',
  failure: 'Upload failed:',
  reloads: ['list'],
};

const incidents: Register<Incident> = {
  path: 'incidents',
  title: 'Incidents register',
  id: 'moduleIncidentsRegister',
  prefix: 'incidents',
  filter: {
    key: 'incidents_filter',
    options: {
      all: 'All',
      open: 'Open',
      under_investigation: 'Under investigation',
      closed: 'Closed',
      near_misses: 'Near misses',
      accidents: 'Accidents / injuries',
      high_severity: 'High severity',
    },
  },
  limit: 200,
  emptyText: 'No incidents found for this site.',
  missingRef,
  folder: safetyFolder,
  create: incidentRaisePrompt,
  viewLabel: 'View',
  buttons: [
    incidentEditPrompt,
    incidentAssignPrompt,
    incidentAddNotePrompt,
    incidentAttachPrompt,
    setStatus('Close', 'CLOSED', 'incident', missingRef),
  ],
  missingStatus: 'OPEN',
  titleOf: (item) =>
    [kindLabel(item.type || item.incident_type, kinds, 'Incident'), item.reference || item.number]
      .filter(Boolean)
      .join(' · '),
  smallPrint: (item) => [
    ['Occurred', fmtIso(item.occurred_at || item.saved_at)],
    ['Location', item.location],
    ['Work area', item.work_area],
    ['Reported by', item.reported_by],
    ['Owner', item.investigation_owner],
    ['Notes', item.notes_count ?? 0],
    ['Attachments', item.attachments_count ?? 0],
  ],
  columns: [
    severityColumn,
    { heading: 'Investigation', cell: (item) => (item.investigation_required ? 'Required' : 'Not required') },
  ],
};

export const mount = mountRegister(incidents);
