import { readStoredRecords } from '../../runtime/stored.ts';
import { asText, counted } from '../../runtime/text.ts';
import { grid } from '../blocks/grid.ts';
import { photoList } from '../blocks/photo-list.ts';
import { isUnsigned } from '../blocks/signature.ts';
import { buttons, siteField, staysFilled } from '../common.ts';
import type { FormDefinition, FormPage } from '../engine/definition.ts';
import {
  anyChecked,
  anyDefectsSelected,
  askToDescribe,
  declaration,
  inspectedToday,
  isBlank,
  notesOf,
  STATUS_OPTIONS,
  statusColumn,
  statusesOf,
  takeBackQuestion,
} from './plant.ts';

const DAILY_ITEMS = [
  'Engine Oil Level',
  'Fuel Level/Leaks',
  'Coolant Level',
  'Hydraulic Oil Level',
  'System Leaks',
  'Condition of Operating Controls',
];

const WEEKLY_ITEMS = [
  'Wheel Nut tightness',
  'System Leaks',
  'Battery and Terminals Condition',
  'Wiring for Chaffing/Damage',
  'Operating Controls',
  'Lubricate all Grease Points',
];

const notes = { label: 'Notes / Action', placeholder: 'Notes / action (if needed)...' };

// What was answered in a table that the mode hides still counts.
const isDefectSelected = (page: FormPage) => anyDefectsSelected(page, 'daily', 'weekly');
const isDefectLogged = (page: FormPage) => isDefectSelected(page) || Boolean(page.text('defects_desc'));

function scanForDefects(page: FormPage) {
  if (!isDefectSelected(page)) return page.toast('No defects selected.');
  page.set('fleet_manager_advised', true);
  askToDescribe(page, 'Defects indicated in checklist: please describe affected item(s), severity and action taken.');
  page.toast('Defects found - Fleet Manager advised ticked.');
}

const MODES = [
  ['DAILY', 'DAILY (operative fast)'],
  ['WEEKLY', 'WEEKLY (policy/manufacturer)'],
  ['BOTH', 'DAILY + WEEKLY (full)'],
] as const;

function applyMode(page: FormPage) {
  const mode = page.value('inspection_mode');
  page.show('dailySection', mode !== 'WEEKLY');
  page.show('weeklySection', mode !== 'DAILY');
}

interface PlantPolicyEntry {
  fleet_number?: string | number;
  default_mode?: string;
  company_override_mode?: string;
}

const comparable = (fleetNumber: unknown) => asText(fleetNumber).toLowerCase();

function applyPolicyFromLibrary(page: FormPage) {
  const fleetNumber = comparable(page.value('fleet_number'));
  if (!fleetNumber) return page.toast('Enter Fleet Number first to apply policy.');
  const policy = readStoredRecords<PlantPolicyEntry>('plantLibrary').find(
    (entry) => comparable(entry.fleet_number) === fleetNumber,
  );
  if (!policy) return;
  const wanted = String(policy.company_override_mode || policy.default_mode || '').toUpperCase();
  const mode = MODES.some(([value]) => value === wanted) ? wanted : 'DAILY';
  page.set('inspection_mode', mode);
  applyMode(page);
  page.toast(`Applied plant policy: ${mode}`);
}

export const form020: FormDefinition = {
  code: 'FORM_020',
  formName: 'FORM_020_RAMAX_Checksheet',
  element: 'form020',
  pageTitle: 'Brontavel - FORM 020 RAMAX Checksheet',
  title: 'FORM 020 - RAMAX Checksheet',
  subtitle: 'Configurable: Daily / Weekly / Daily+Weekly + Defect Photos (camera)',
  machine: { number: 'fleet_number', stays: ['competent_name', 'site_depot', 'inspected_by'] },
  sections: [
    {
      parts: [
        {
          kind: 'note',
          text: 'Weekly checks only show when the policy requires it (or if you switch to Weekly mode). Defects should be escalated to the Fleet Manager as needed.',
        },
        { name: 'competent_name', label: "Competent Person's Name", required: true },
        {
          name: 'fleet_number',
          label: 'Fleet Number',
          required: true,
          hint: 'Auto mode can load from plantLibrary by fleet number.',
          width: 3,
        },
        { name: 'model', label: 'Model', width: 3 },
        siteField('site_depot', 'Site / Depot'),
        {
          name: 'inspection_date',
          label: 'Inspection Date',
          type: 'date',
          required: true,
          line: 'timeStampMini',
        },
      ],
    },
    {
      heading: 'Inspection Mode',
      aside: 'Driven by plant/subcontractor policy',
      parts: [
        {
          name: 'inspection_mode',
          label: 'Select mode for this record',
          type: 'choice',
          options: MODES,
          hint: 'Can be picked automatically from the list plantLibrary on this device, by fleet number.',
          width: 6,
        },
        {
          ...buttons(['applyPolicyFromLibrary', 'Apply Plant Policy'], ['scanForDefects', 'Scan for Defects']),
          label: 'Quick actions',
        },
      ],
    },
    {
      id: 'dailySection',
      heading: 'Daily Pre-Use Recorded Checks',
      aside: 'OK / N/A / DEFECT',
      parts: [
        grid({
          name: 'daily',
          heading: 'Daily Check Item',
          items: DAILY_ITEMS,
          columns: statusColumn,
          options: STATUS_OPTIONS,
          notes,
        }),
      ],
    },
    {
      id: 'weeklySection',
      hidden: true,
      heading: 'Weekly Recorded Checks',
      aside: 'Only when policy requires',
      parts: [
        grid({
          name: 'weekly',
          heading: 'Weekly Check Item',
          items: WEEKLY_ITEMS,
          columns: statusColumn,
          options: STATUS_OPTIONS,
          notes,
        }),
      ],
    },
    {
      heading: 'Defects & Escalation',
      aside: 'Fleet Manager to be advised of defects',
      parts: [
        { name: 'fleet_manager_advised', label: 'Fleet Manager Advised', type: 'tick', width: 6 },
        { name: 'machine_isolated', label: 'Isolated / Tagged Out', type: 'tick', width: 6 },
        {
          name: 'defects_desc',
          label: 'Defect/s Description',
          type: 'textarea',
          placeholder: 'Describe defects found, location, severity, isolations applied...',
          width: 6,
        },
        {
          name: 'response_given',
          label: 'Response Given',
          type: 'textarea',
          placeholder: 'Fleet manager response / engineer instruction / action taken...',
          width: 6,
        },
      ],
    },
    {
      heading: 'Defect Photo Evidence',
      aside: 'Take photo or upload',
      parts: [
        {
          kind: 'note',
          text: 'Add photos of defects, serial plates, damage, leaks, isolations, etc. Works offline and syncs later.',
        },
        photoList({
          name: 'defect_photos',
          label: 'Add Photos',
          hint: 'On mobile this opens the camera. On desktop it opens file picker.',
          cameraLabel: 'Quick Camera',
          cameraHint: 'If camera permission is blocked, use Add Photos.',
          galleryLabel: 'Attachments',
          ids: {
            picker: 'defect_photos',
            count: 'defectCount',
            live: 'cameraVideo',
            still: 'cameraCanvas',
            status: 'cameraStatus',
          },
          full: 'Max 12 photos per form. Please remove some first.',
          clearQuestion: 'Clear all defect photos?',
          insistent: true,
          countOf: (photos) => counted(photos, 'photo'),
          camera: {
            failed: 'Camera: blocked or not available',
            failedAlert: 'Camera not available. Use Add Photos instead.',
            notOpen: 'Open the camera first, or use Add Photos.',
          },
        }),
      ],
    },
    declaration(),
  ],
  dates: inspectedToday,
  gates: [
    { when: isBlank('inspection_date'), alert: 'Inspection date is required.' },
    anyChecked('daily', 'weekly'),
    { when: isUnsigned('signature_base64'), alert: 'Signature required.' },
    {
      when: (page) => isDefectLogged(page) && page.block('defect_photos').collect().length === 0,
      confirm: 'Defect selected but no photos attached. Continue anyway?',
    },
  ],
  members: (page) => ({
    fields: {
      ...page.pick('competent_name', 'fleet_number', 'model', 'site_depot', 'inspection_date', 'inspection_mode'),
      statuses: statusesOf(page, 'daily', 'weekly'),
      notes: notesOf(page, 'daily', 'weekly'),
      defects_present: isDefectLogged(page),
      ...page.pick(
        'fleet_manager_advised',
        'machine_isolated',
        'defects_desc',
        'response_given',
        'defect_photos',
        'inspected_by',
      ),
      signature: page.value('signature_base64'),
    },
  }),
  submitLabel: 'Save / Submit FORM 020',
  saved: 'FORM 020 saved successfully!',
  ...staysFilled,
  actions: { scanForDefects, applyPolicyFromLibrary },
  start(page) {
    applyMode(page);
    page.field('fleet_number').addEventListener('blur', () => applyPolicyFromLibrary(page));
  },
  changed(page, name, { target }) {
    if (name === 'inspection_mode') applyMode(page);
    const isStatus = target instanceof HTMLSelectElement && (name === 'daily' || name === 'weekly');
    if (isStatus && target.value === 'DEFECT') {
      askToDescribe(page, 'Defect indicated: please describe item, location and action taken.');
    }
    if (isStatus) takeBackQuestion(page, 'daily', 'weekly');
  },
  reset: applyMode,
};
