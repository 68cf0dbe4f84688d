import { inspectorRoles } from '../common.ts';
import { equipmentInspection } from './equipment.ts';

export const form002 = equipmentInspection({
  code: 'FORM_002',
  formName: 'FORM_002_Alloy_Tower_Inspection_Checklist',
  element: 'tower-form',
  pageTitle: 'Brontavel - FORM 002 Alloy Tower / Podium Inspection',
  title: 'FORM 002 - Alloy Tower / Podium Inspection Checklist',
  refPrefix: 'BV-F002-',
  machine: {
    number: 'equipment_ids',
    stays: ['location', 'inspected_by', 'company', 'ref_no', 'inspector_role', 'signature_name', 'signature_role'],
  },
  ownFields: [
    {
      name: 'equipment_ids',
      label: 'Equipment No(s) - ID Tag',
      placeholder: 'e.g. AT-001, AT-002 (comma separated)',
      hint: "Tip: add multiple towers/podiums if you're checking more than one.",
    },
    { name: 'inspector_role', label: 'Inspector Role', type: 'choice', options: inspectorRoles },
  ],
  headerNote: {
    kind: 'note',
    text: 'Print double-sided. Record defects and close-outs below, with photos and notes.',
  },
  checks: [
    'Is the Podium/Tower the correct size and type for the task?',
    'Are all components available and in good condition?',
    'Is the floor surface sound and of a good construction?',
    'Are brakes in good condition and locked off?',
    'Do all display I.D tags and demonstrate regular inspection?',
    "Through visual checks does the equipment look like it's being used properly?",
    'Anything notable to add?',
  ],
  checksAside: 'Pass / Fail / N/A + explanation + evidence',
  checksHint: 'If you mark **Fail**, add explanation + photo evidence and log a defect below.',
  defects: {
    heading: 'Defects / Close-outs',
    label: 'Description of Defect / Close-out',
    numberPlaceholder: 'e.g. AT-001',
    placeholder: 'Describe defect / close-out...',
  },
  commentsPlaceholder: 'Any general remarks...',
});
