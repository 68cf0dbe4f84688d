import { grid } from '../blocks/grid.ts';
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

const CHECK_ITEMS = [
  'Transmission, Axles and Steering - Coolant Quality and Level',
  'Transmission, Axles and Steering - Oil Level',
  'Transmission, Axles and Steering - Fuel Water Separator',
  'Transmission, Axles and Steering - Air Filter',
  'Transmission, Axles and Steering - Start Engine - Unusual Noises?',
  'Transmission, Axles and Steering - Transmission Oil Level',
  'Transmission, Axles and Steering - Axles Oil Level',
  'Transmission, Axles and Steering - Tyre Pressures and Condition',
  'Transmission, Axles and Steering - Wheel Nut Security',
  'Transmission, Axles and Steering - Wheel Alignment',
  'Transmission, Axles and Steering - Steering Operation',
  'Hydraulics - Oil Level',
  'Hydraulics - Lift Arm Safety Lock-Out Levers',
  'Brakes - Check Brake Operation',
  'Electrics - Battery Terminal for Condition and Tightness',
  'Electrics - Windscreen Wipers',
  'Electrics - Lights and Beacons',
  'Electrics - Horn',
  'Bodywork and Cab - Check Auto-Lube or Grease All Points Manually',
  'Bodywork and Cab - Wing Mirrors Condition and Security',
  'Bodywork and Cab - Cab Glass is Clean',
  'Bodywork and Cab - Windscreen Washer Fluid Bottle',
  'Bodywork and Cab - Seatbelts',
  'Bodywork and Cab - Cab is Clean and Tidy',
  'P.T.O (if applicable)',
];

function scanForDefects(page: FormPage) {
  if (!anyDefectsSelected(page, 'check')) return page.toast('No defects selected.');
  askToDescribe(
    page,
    'Defects indicated in checklist: please describe affected item(s), location, severity, and whether isolated/tagged out.',
  );
  page.set('engineer_advised', true);
  page.toast('Defects detected from selections.');
}

export const form019: FormDefinition = {
  code: 'FORM_019_DAILY',
  formName: 'FORM_019_Telehandler_Daily_Inspection',
  element: 'form019',
  pageTitle: 'Brontavel - FORM 019 Telehandler Daily Inspection',
  title: 'FORM 019 - Telehandler Daily Inspection',
  subtitle: 'One day per form (fast). OK / N/A / DEFECT per check + defects + signature.',
  machine: { number: 'fleet_number', stays: ['competent_name', 'site_depot', 'inspected_by'] },
  sections: [
    {
      parts: [
        {
          kind: 'note',
          text: 'This is the daily version of FORM 019: the checks of the weekly sheet, logged one day at a time.',
        },
        { name: 'competent_name', label: "Competent Person's Name", required: true },
        { name: 'fleet_number', label: 'Fleet Number', required: true, width: 3 },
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
      heading: 'Daily Pre-Use Recorded Checks',
      aside: 'OK / N/A / DEFECT',
      parts: [
        grid({
          name: 'check',
          heading: 'Check Item',
          items: CHECK_ITEMS,
          columns: statusColumn,
          options: STATUS_OPTIONS,
          notes: { label: 'Notes / Action', placeholder: 'Notes / action (if needed)...' },
        }),
        buttons(['scanForDefects', 'Scan for Defects']),
      ],
    },
    {
      heading: 'List Any Defects Below',
      aside: 'Only if defects exist',
      parts: [
        { name: 'machine_isolated', label: 'Machine Isolated / Tagged Out', type: 'tick', width: 6 },
        { name: 'engineer_advised', label: 'Engineer / Supervisor Advised', type: 'tick', width: 6 },
        { name: 'defects_desc', label: 'Defect/s Description', type: 'textarea', width: 6 },
        { name: 'response_given', label: 'Response Given', type: 'textarea', width: 6 },
      ],
    },
    declaration(),
  ],
  dates: inspectedToday,
  gates: [
    { when: isBlank('inspection_date'), alert: 'Inspection date is required.' },
    {
      when: (page) => anyDefectsSelected(page, 'check') && !page.text('defects_desc'),
      confirm: 'Defects selected but no defect description entered. Continue anyway?',
    },
    anyChecked('check'),
    { when: isUnsigned('signature_base64'), alert: 'Signature required.' },
  ],
  members: (page) => ({
    fields: {
      ...page.pick('competent_name', 'fleet_number', 'model', 'site_depot', 'inspection_date'),
      check_statuses: statusesOf(page, 'check'),
      check_notes: notesOf(page, 'check'),
      defects_present: anyDefectsSelected(page, 'check') || Boolean(page.text('defects_desc')),
      ...page.pick('machine_isolated', 'engineer_advised', 'defects_desc', 'response_given', 'inspected_by'),
      signature: page.value('signature_base64'),
    },
  }),
  submitLabel: 'Save / Submit DAILY FORM 019',
  saved: 'Daily FORM 019 saved successfully!',
  ...staysFilled,
  actions: { scanForDefects },
  changed(page, name) {
    if (name === 'check') takeBackQuestion(page, 'check');
  },
};
