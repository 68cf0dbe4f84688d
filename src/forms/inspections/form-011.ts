import { localTime, utcDay } from '../../ui/dates.ts';
import { evidence } from '../blocks/evidence.ts';
import { rows } from '../blocks/rows.ts';
import {
  buttons,
  comments,
  inspectedBy,
  inspectorRoles,
  inspectorSignature,
  signed,
  siteField,
  statement,
} from '../common.ts';
import type { FormDefinition, FormPage, Row } from '../engine/definition.ts';

/** A tool that failed is taken out of use, unless somebody has decided otherwise. */
function suggestAction(row: Row, page: FormPage) {
  const action = row.value('remedial_action');
  if (row.value('inspection_satisfactory') === 'no') {
    if (action === '' || action === 'none') row.set('remedial_action', 'quarantine');
    row.field('defects').focus();
    page.toast('AI assist: set Remedial Action to Quarantine (Satisfactory = N).');
  }
  if (row.value('inspection_satisfactory') === 'yes' && !row.text('defects') && !action) {
    row.set('remedial_action', 'none');
  }
}

export const form011: FormDefinition = {
  code: 'FORM_011',
  formName: 'FORM_011_PUWER_Register',
  element: 'form011',
  pageTitle: 'Brontavel - FORM 011 PUWER Register',
  title: 'FORM 011 - PUWER Register',
  subtitle: 'Weekly tool/work equipment checks | Audit trail | Photos | Offline',
  sections: [
    {
      parts: [
        siteField('location'),
        { name: 'inspection_date', label: 'Inspection Date', type: 'date', required: true, width: 3 },
        { name: 'inspection_time', label: 'Time', type: 'time', required: true, width: 3 },
        {
          kind: 'note',
          text: 'This weekly inspection schedule supports compliance with PUWER 1998 (Regulations 5 & 6) with a clear audit trail.',
        },
      ],
    },
    {
      heading: 'PUWER Register (Weekly)',
      aside: 'Inspect tools and work equipment | Record defects and actions',
      parts: [
        rows({
          name: 'register',
          rowName: 'Tool',
          add: { addToolRow: 1 },
          remove: 'removeToolRow',
          itemNumber: 'tool_id',
          lastRowAlert: 'At least one tool row must remain.',
          parts: [
            {
              name: 'tool_id',
              label: 'Tools / ID Mark or Number',
              placeholder: 'e.g. Stihl Saw / ID 0123',
              required: true,
            },
            {
              name: 'inspection_satisfactory',
              label: 'Inspection Satisfactory (Y/N)',
              type: 'choice',
              required: true,
              options: [
                ['', 'Select...'],
                ['yes', 'Y'],
                ['no', 'N'],
              ],
              hint: 'If N, add the defects and a remedial action.',
            },
            {
              name: 'defects',
              label: 'Details of Found Defects',
              type: 'textarea',
              placeholder: 'Describe defects found...',
              width: 12,
            },
            {
              name: 'remedial_action',
              label: 'Remedial Action (Quarantine / Dispose / Return to Head Office)',
              type: 'choice',
              required: true,
              options: [
                ['', 'Select...'],
                ['none', 'None'],
                ['quarantine', 'Quarantine'],
                ['dispose', 'Dispose'],
                ['return_ho', 'Return to Head Office'],
              ],
              hint: 'AI assist will suggest Quarantine if Satisfactory = N.',
              width: 12,
            },
            evidence('Evidence (Photos / Docs)'),
          ],
          changed(row, name, page, { type }) {
            if (name === 'inspection_satisfactory' && type === 'change') suggestAction(row, page);
          },
        }),
        buttons(['addToolRow', 'Add Tool']),
      ],
    },
    {
      heading: 'Declaration',
      aside: 'Signature required',
      parts: [
        statement,
        inspectedBy,
        { name: 'inspector_role', label: 'Role', type: 'choice', options: inspectorRoles, required: true },
        { name: 'signature_date', label: 'Signature Date', type: 'date', required: true },
        inspectorSignature(),
        comments(),
      ],
    },
  ],
  dates: [
    { field: 'inspection_date', value: utcDay },
    { field: 'signature_date', value: utcDay },
    { field: 'inspection_time', value: localTime },
  ],
  gates: [signed],
  members: (page) => ({
    fields: page.pick(
      'location',
      'inspection_date',
      'inspection_time',
      'inspected_by',
      'inspector_role',
      'signature_date',
      'signature_dataurl',
      'comments',
    ),
    register: page.answer('register'),
  }),
  submitLabel: 'Submit PUWER Register',
  saved: 'PUWER Register submitted successfully!',
  afterSaving: 'reset',
  messageMs: 3500,
};
