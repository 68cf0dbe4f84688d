import { asText } from '../../runtime/text.ts';
import { fmtIso } from '../../ui/dates.ts';
import { type Change, ownName, type Prompt, startsWithYes } from './changes.ts';
import type { Register, RegisterItem } from './definition.ts';
import { safetyFolder, setStatus } from './documents.ts';
import { firstOf, kindLabel, statusText } from './entries.ts';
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
  { field: 'reference', text: 'Reference/number (optional):', answer: asText(known.reference || known.number) },
  { field: 'occurred_at', text: timeText, answer: asText(known.occurred_at) },
  { field: 'location', text: 'Location (optional):', answer: asText(known.location) },
  { field: 'work_area', text: 'Work area (optional):', answer: asText(known.work_area) },
  { field: 'reported_by', text: 'Reported by (optional):', answer: asText(known.reported_by) },
  {
    field: 'people_involved',
    text: 'People involved (comma separated, optional):',
    answer: [known.people_involved ?? ''].flat().join(', '),
  },
  { field: 'description', text: 'Description (optional):', answer: asText(known.description) },
  { field: 'severity', text: 'Severity (Low / Medium / High, optional):', answer: asText(known.severity) },
  {
    field: 'investigation_required',
    text: 'Investigation required? (yes/no):',
    answer: known.investigation_required ? 'yes' : 'no',
    read: startsWithYes,
  },
];

const incidentRaisePrompt: Change<undefined> = {
  label: 'Raise incident',
  path: 'create',
  prompts: () => [
    {
      field: 'type',
      text: 'Type (Near Miss / Accident / Injury / Dangerous Occurrence / Environmental Incident / Property Damage):',
      answer: 'Near Miss',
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
  path: 'update',
  prompts: (incident) => questions(incident, 'Date/time (optional):'),
  progress: 'Saving…',
  done: 'Updated.',
  failure: 'Edit failed:',
};

const incidentAssignPrompt: Change<Incident> = {
  label: 'Assign investigation',
  isRare: true,
  path: 'assign',
  prompts: () => [{ field: 'owner', text: 'Assign investigation owner (name/email):', required: 'Owner is required' }],
  progress: 'Assigning…',
  done: 'Assigned (status set to UNDER_INVESTIGATION).',
  failure: 'Assign failed:',
};

const incidentAddNotePrompt: Change<Incident> = {
  label: 'Add note/action',
  path: 'note',
  prompts: () => [{ field: 'note', text: 'Add note / action:', required: 'Note is required' }],
  progress: 'Saving…',
  done: 'Note added.',
  failure: 'Note failed:',
  reloads: ['list'],
};

const incidentAttachPrompt: Change<Incident> = {
  label: 'Link evidence',
  isRare: true,
  path: 'attach',
  file: { accept: '.pdf,.doc,.docx,.png,.jpg,.jpeg' },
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
  entryText: (item) => {
    const reference = item.reference || item.number;
    return {
      title: [kindLabel(item.type || item.incident_type, kinds, 'Incident'), reference].filter(Boolean).join(' · '),
      status: statusText(item.status, 'OPEN'),
      facts: [
        [
          `Occurred ${fmtIso(item.occurred_at || item.saved_at)}`,
          `Location ${firstOf(item.location)}`,
          `Work area ${firstOf(item.work_area)}`,
          `Reported by ${firstOf(item.reported_by)}`,
          `Severity ${firstOf(item.severity)}`,
        ],
        [
          `Investigation ${item.investigation_required ? 'Required' : 'Not required'}`,
          `Owner ${firstOf(item.investigation_owner)}`,
          `Notes ${item.notes_count ?? 0}`,
          `Attachments ${item.attachments_count ?? 0}`,
        ],
      ],
    };
  },
};

export const mount = mountRegister(incidents);
