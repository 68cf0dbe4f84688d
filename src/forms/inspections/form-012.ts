import { localTime, utcDay } from '../../ui/dates.ts';
import { isUnsigned, signature } from '../blocks/signature.ts';
import { buttons, siteField } from '../common.ts';
import type { FormDefinition } from '../engine/definition.ts';
import { addHAVSRow, exposureRows, refreshTools, reloadTools } from '../vibration-sheet/log.ts';

export const form012: FormDefinition = {
  code: 'FORM_012',
  formName: 'FORM_012_HAVs_Record_Sheet',
  element: 'form012',
  pageTitle: 'Brontavel - FORM 012 HAVs Record Sheet',
  title: 'FORM 012 - HAVs Record Sheet',
  subtitle: 'Tool library | AI auto-fill | EAV/ELV auto-calcs | Ready for HAVS bands',
  sections: [
    {
      parts: [
        {
          kind: 'note',
          text: 'This is the daily or weekly HAVS log: pick a tool, enter the minutes, and EAV and ELV are flagged at once. They count this sheet alone: what an earlier sheet or the watch has for the same day comes on top. The tools come from your company’s tool list.',
        },
        siteField('site'),
        { name: 'log_date', label: 'Date', type: 'date', required: true, width: 3 },
        { name: 'log_time', label: 'Time', type: 'time', required: true, width: 3 },
      ],
    },
    {
      heading: 'HAVs Record Keeping Log',
      aside: 'Fast for operatives',
      parts: [exposureRows, buttons(['addHAVSRow', 'Add Row'], ['reloadTools', 'Reload tools'])],
    },
    {
      heading: 'Supervisor Sign-off',
      aside: 'Required',
      parts: [
        { name: 'supervisor', label: 'Supervisor', placeholder: 'Full name', required: true },
        { name: 'supervisor_date', label: 'Date', type: 'date', required: true, width: 3 },
        { name: 'supervisor_time', label: 'Time', type: 'time', required: true, width: 3 },
        signature({
          name: 'signature_dataurl',
          label: 'Supervisor Signature (finger / stylus)',
          surface: 'sigCanvas',
          status: 'sigStatus',
        }),
        {
          name: 'comments',
          label: 'Comments',
          type: 'textarea',
          placeholder: 'Any additional notes...',
          width: 12,
        },
      ],
    },
  ],
  dates: [
    { field: 'log_date', value: utcDay },
    { field: 'supervisor_date', value: utcDay },
    { field: 'log_time', value: localTime },
    { field: 'supervisor_time', value: localTime },
  ],
  gates: [{ when: isUnsigned('signature_dataurl'), alert: 'Supervisor signature required before submitting.' }],
  members: (page) => ({
    fields: {
      ...page.pick('site', 'log_date', 'log_time', 'supervisor', 'supervisor_date', 'supervisor_time'),
      supervisor_signature_dataurl: page.value('signature_dataurl'),
      ...page.pick('comments'),
    },
    rows: page.answer('rows'),
  }),
  submitLabel: 'Submit HAVs Log',
  saved: 'HAVs log submitted successfully!',
  afterSaving: 'reset',
  messageMs: 3800,
  actions: { addHAVSRow, reloadTools },
  start: refreshTools,
  changed(page, name, { type }) {
    if (name === 'site' && type === 'change') void refreshTools(page);
  },
  reset: (page) => void refreshTools(page),
};
