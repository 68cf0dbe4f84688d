import { localTime, utcDay } from '../../ui/dates.ts';
import { answers, type CheckResult } from '../blocks/answers.ts';
import {
  buttons,
  comments,
  defectRows,
  inspectedBy,
  inspectorSignature,
  loggedDefects,
  signed,
  siteField,
  statement,
} from '../common.ts';
import type { FormDefinition, FormPage } from '../engine/definition.ts';

const isQuarantineChosen = (page: FormPage) => page.value('quarantine').startsWith('yes');
const isQuarantined = (page: FormPage) =>
  isQuarantineChosen(page) || page.value('overall_condition') === 'unacceptable';

let copiedName = '';

/** A declaration signs for what stands above it, unless somebody wrote something else. */
function ensureDeclDefaults(page: FormPage) {
  if (['', copiedName].includes(page.text('decl_name'))) {
    copiedName = page.text('inspected_by');
    page.set('decl_name', copiedName);
  }
  if (!page.text('decl_location')) page.set('decl_location', page.value('location'));
}

export const form004: FormDefinition = {
  code: 'FORM_004',
  formName: 'FORM_004_Ladder_Inspection',
  element: 'form004',
  pageTitle: 'Brontavel - FORM 004 Ladder Inspection',
  title: 'FORM 004 - Ladder Inspection (WAH Regs 2005)',
  subtitle: 'Offline-ready | Photos | Quarantine action | Signature',
  machine: { number: 'ladder_id', stays: ['location', 'ladder_desc', 'inspected_by', 'decl_location', 'decl_name'] },
  sections: [
    {
      parts: [
        siteField('location'),
        { name: 'inspection_date', label: 'Inspection Date', type: 'date', required: true, width: 3 },
        { name: 'inspection_time', label: 'Time', type: 'time', required: true, width: 3 },
        {
          name: 'ladder_desc',
          label: 'Description - What type of ladder?',
          placeholder: 'e.g. Timber pole ladder / extension / step ladder',
          required: true,
          width: 12,
        },
        { name: 'ladder_id', label: 'I.D', placeholder: 'e.g. No 1 / Asset tag', required: true },
        inspectedBy,
        {
          kind: 'note',
          text: 'Note: Ladders need to be tagged with a Ladder Tag. If unsafe, mark as Unacceptable and Quarantine.',
        },
      ],
    },
    {
      heading: 'Condition Check',
      aside: 'Pass / Fail / N/A + photo evidence',
      parts: [
        answers({
          name: 'checks',
          items: [
            'Are rungs missing or damaged?',
            'Are stiles straight and sturdy (no splits, bends, or distortion)?',
            'Are labels present and legible (rating, manufacturer, warnings)?',
            'Is there any excessive rust, corrosion, or contamination?',
            'Is the ladder tag present and up to date?',
          ],
          reason: 'notes',
          reasonLabel: 'Notes (optional)',
          placeholder: 'Notes (optional)',
        }),
        { kind: 'note', text: 'These checks are built from the condition line of the paper form.' },
        {
          name: 'overall_condition',
          label: 'Overall Condition',
          type: 'choice',
          required: true,
          options: [
            ['', 'Select...'],
            ['acceptable', 'Acceptable'],
            ['unacceptable', 'Unacceptable'],
          ],
        },
        {
          name: 'quarantine',
          label: 'Action Required - Quarantine ladder?',
          type: 'choice',
          required: true,
          options: [
            ['', 'Select...'],
            ['no', 'No'],
            ['yes', 'Yes - quarantined & replaced'],
            ['yes_tagged', 'Yes - quarantined & tagged (await replacement)'],
          ],
        },
        {
          kind: 'note',
          id: 'quarantineBanner',
          hidden: true,
          tone: 'bad',
          text: '**Quarantine Selected:** Ladder must be taken out of service immediately, tagged, and recorded as a defect.',
        },
      ],
    },
    {
      heading: 'Defects',
      aside: 'Log issues + photos/docs',
      parts: [
        defectRows({
          number: 'id',
          numberLabel: 'I.D / Tag',
          numberPlaceholder: 'e.g. No 1',
          label: 'Defect / Action',
          placeholder: 'Describe defect / action taken...',
          hint: 'Use Critical if ladder is unsafe.',
        }),
        buttons(['addDefectRow', 'Add Defect']),
      ],
    },
    {
      heading: 'Declaration',
      aside: 'Finger signature',
      parts: [
        statement,
        { name: 'decl_location', label: 'Location (confirm)', placeholder: 'Auto from site dropdown' },
        { name: 'decl_date', label: 'Inspection Date (confirm)', type: 'date', required: true },
        { name: 'decl_name', label: 'Name (confirm)', placeholder: 'Full name', required: true, width: 12 },
        inspectorSignature(),
        comments(),
      ],
    },
  ],
  dates: [
    { field: 'inspection_date', value: utcDay },
    { field: 'decl_date', value: utcDay },
    { field: 'inspection_time', value: localTime },
  ],
  gates: [
    { run: ensureDeclDefaults },
    signed,
    {
      when: (page) =>
        isQuarantined(page) && !loggedDefects(page, 'id').some(({ id, description }) => id || description),
      confirm: 'Quarantine selected but no defect logged. Submit anyway?',
    },
  ],
  members(page) {
    const checks = page.block('checks').collect() as CheckResult[];
    return {
      fields: page.pick(
        'location',
        'inspection_date',
        'inspection_time',
        'ladder_desc',
        'ladder_id',
        'inspected_by',
        'overall_condition',
        'quarantine',
        'decl_location',
        'decl_date',
        'decl_name',
        'signature_dataurl',
        'comments',
      ),
      checks,
      defects: loggedDefects(page, 'id'),
      flags: { any_fail: checks.some(({ result }) => result === 'fail'), quarantined: isQuarantined(page) },
    };
  },
  changed(page, name, { type }) {
    if (type !== 'change') return;
    if (name === 'location') page.set('decl_location', page.value('location'));
    if (name === 'inspected_by') ensureDeclDefaults(page);
    if (name === 'quarantine') page.show('quarantineBanner', isQuarantineChosen(page));
    if (name === 'overall_condition' && page.value(name) === 'unacceptable') page.show('quarantineBanner', true);
  },
  reset: (page) => page.show('quarantineBanner', false),
  submitLabel: 'Submit Inspection',
  saved: 'Form submitted successfully!',
  afterSaving: 'reset',
  messageMs: 3500,
};
