import { localTime, utcDay } from '../../ui/dates.ts';
import { evidence } from '../blocks/evidence.ts';
import { rows } from '../blocks/rows.ts';
import { buttons, inspectorDeclaration, signed, siteField } from '../common.ts';
import type { FormDefinition } from '../engine/definition.ts';

export const form006: FormDefinition = {
  code: 'FORM_006',
  formName: 'FORM_006_Register_of_Crane_Lifting_Equipment',
  element: 'form006',
  pageTitle: 'Brontavel - FORM 006 Register of Crane Lifting Equipment',
  title: 'FORM 006 - Register of Crane Lifting Equipment',
  subtitle: 'LOLER cert register | Photos | Offline sync | Signature',
  sections: [
    {
      parts: [
        siteField('location'),
        { name: 'register_date', label: 'Register Date', type: 'date', required: true, width: 3 },
        { name: 'register_time', label: 'Time', type: 'time', required: true, width: 3 },
        {
          kind: 'note',
          text: 'Clearly describe identifying features. Enter ID numbers and certification dates. Mark inspection satisfactory as Yes/No. Status: Offsite / Quarantined / Destroyed.',
        },
      ],
    },
    {
      heading: 'Register',
      aside: 'Add as many items as needed',
      parts: [
        rows({
          name: 'register',
          rowName: 'Item',
          add: { addEquipRow: 1 },
          remove: 'removeEquipRow',
          itemNumber: 'id_no',
          lastRowAlert: 'At least one item must remain.',
          parts: [
            {
              name: 'description',
              label: 'Description',
              placeholder: 'Clearly describe identifying features',
              required: true,
              width: 12,
            },
            { name: 'id_no', label: 'ID No', placeholder: 'ID No', required: true, width: 4 },
            { name: 'loler_start', label: 'LOLER Cert Start Date', type: 'date', required: true, width: 4 },
            { name: 'loler_end', label: 'LOLER Cert End Date', type: 'date', required: true, width: 4 },
            {
              name: 'inspection_satisfactory',
              label: 'Inspection Satisfactory',
              type: 'choice',
              required: true,
              options: [
                ['', 'Select...'],
                ['yes', 'Yes'],
                ['no', 'No'],
              ],
              hint: 'If “No”, mark Status as Quarantined.',
            },
            {
              name: 'status',
              label: 'Status',
              type: 'choice',
              required: true,
              options: [
                ['', 'Select...'],
                ['onsite', 'Onsite'],
                ['offsite', 'Offsite'],
                ['quarantined', 'Quarantined'],
                ['destroyed', 'Destroyed'],
              ],
            },
            evidence('Evidence (Photos / Docs)'),
          ],
          changed(row, name, page) {
            const hasFailed = name === 'inspection_satisfactory' && row.value(name) === 'no';
            if (!hasFailed || row.value('status') === 'quarantined') return;
            row.set('status', 'quarantined');
            page.toast('AI assist: set Status to Quarantined (Inspection = No).');
          },
        }),
        buttons(['addEquipRow', 'Add Item']),
      ],
    },
    inspectorDeclaration,
  ],
  dates: [
    { field: 'register_date', value: utcDay },
    { field: 'inspection_date', value: utcDay },
    { field: 'register_time', value: localTime },
  ],
  gates: [signed],
  members: (page) => ({
    fields: page.pick(
      'location',
      'register_date',
      'register_time',
      'inspected_by',
      'inspection_date',
      'inspector_role',
      'signature_dataurl',
      'comments',
    ),
    register: page.answer('register'),
  }),
  submitLabel: 'Submit Register',
  saved: 'Register submitted successfully!',
  afterSaving: 'reset',
  messageMs: 3500,
};
