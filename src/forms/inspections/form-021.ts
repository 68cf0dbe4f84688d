import { counted } from '../../runtime/text.ts';
import { badge, type BoundBadge, type Tone } from '../blocks/badge.ts';
import { photoList } from '../blocks/photo-list.ts';
import { type BoundRows, rows } from '../blocks/rows.ts';
import { isUnsigned } from '../blocks/signature.ts';
import { buttons, siteField, staysFilled } from '../common.ts';
import type { FormDefinition, FormPage, Row } from '../engine/definition.ts';
import { declaration, inspectedToday, isBlank } from './plant.ts';

const yesOrNo = [
  ['', '-'],
  ['YES', 'YES'],
  ['NO', 'NO'],
] as const;

const statuses = [
  ['', 'Select...'],
  ['IN USE', 'In use'],
  ['IN QUARANTINE', 'In quarantine'],
  ['OUT OF SERVICE', 'Out of service'],
] as const;

const isOutOfUse = (status: string) => status === 'IN QUARANTINE' || status === 'OUT OF SERVICE';

const statusBadgeFor = (status: string): Tone => (isOutOfUse(status) ? 'bad' : status === 'IN USE' ? 'good' : 'warn');

/** A tagged item is in quarantine, and what is out of use was not found satisfactory. */
function syncStatusUI(row: Row) {
  if (row.ticked('quarantine')) row.set('status', 'IN QUARANTINE');
  const status = row.value('status');
  row.block<BoundBadge>('statusBadge').show(`Status: ${status || '-'}`, statusBadgeFor(status));
  if (isOutOfUse(status)) row.set('inspection_satisfactory', 'NO');
}

const registerItems = rows({
  name: 'register_items',
  rowName: 'Item',
  add: { addRow: 1, addThreeRows: 3 },
  remove: 'removeRow',
  itemNumber: 'id_no',
  rowsAfterReset: 0,
  parts: [
    { name: 'id_no', label: 'ID No', placeholder: 'e.g. EX-01', verbatim: true, width: 4 },
    { name: 'loler_cert_start', label: 'LOLER Cert Start', type: 'date', width: 4 },
    { name: 'loler_cert_end', label: 'LOLER Cert End', type: 'date', width: 4 },
    {
      name: 'description',
      label: 'Description / Identifying Features',
      type: 'textarea',
      placeholder:
        'Clearly describe the identifying features (colour, serial plate, WLL, make/model, chain sling details etc.)',
      verbatim: true,
      width: 12,
    },
    { name: 'status', label: 'Status', type: 'choice', options: statuses },
    { name: 'inspection_satisfactory', label: 'Inspection Satisfactory', type: 'choice', options: yesOrNo },
    { name: 'quarantine', label: 'Quarantine / Tag Out', type: 'tick' },
    badge({ name: 'statusBadge', text: 'Status: -', tone: 'warn', width: 6 }),
    photoList({
      name: 'photos',
      label: 'Add photos',
      full: 'Max 12 photos per item.',
      galleryLabel: 'Evidence (Photos)',
      countOf: (photos) => counted(photos, 'photo'),
      camera: {
        failed: 'Camera: blocked/not available',
        failedAlert: 'Camera not available. Use upload instead.',
        notOpen: 'Open camera first.',
      },
    }),
  ],
  entry: (row) => ({
    row_id: `r${row.number}`,
    ...row.pick(
      'id_no',
      'description',
      'loler_cert_start',
      'loler_cert_end',
      'inspection_satisfactory',
      'status',
      'quarantine',
      'photos',
    ),
  }),
  changed(row, name) {
    if (name === 'status' || name === 'quarantine') syncStatusUI(row);
  },
  counted: (all, page) => page.block<BoundBadge>('rowCountBadge').show(counted(all.length, 'item')),
});

const items = (page: FormPage) => page.block<BoundRows>('register_items').rows();

const isMarkedSatisfactoryAllTheSame = (row: Row) =>
  (row.ticked('quarantine') || isOutOfUse(row.value('status'))) && row.value('inspection_satisfactory') === 'YES';

export const form021: FormDefinition = {
  code: 'FORM_021',
  formName: 'FORM_021_LOLER_Excavator_Lifting_Equipment',
  element: 'form021',
  pageTitle: 'Brontavel - FORM 021 LOLER Register',
  title: 'FORM 021 - LOLER Excavator Lifting Equipment Register',
  subtitle: 'Register + Photos + Offline Sync + Signature',
  sections: [
    {
      parts: [
        {
          kind: 'note',
          text: 'Register lifting accessories and attachments used with excavators (ID, LOLER dates, inspection status, quarantine/in use). This digital form matches your FORM 021 layout.',
        },
        siteField('location', 'Location'),
        { name: 'inspection_date', label: 'Inspection Date', type: 'date', required: true, line: 'timeStampMini' },
      ],
    },
    {
      heading: 'Register',
      parts: [
        badge({ name: 'rowCountBadge', text: '0 items' }),
        registerItems,
        buttons(['addRow', 'Add Item'], ['addThreeRows', 'Add 3']),
        { kind: 'note', text: 'Tip: Use photos for ID plates/serials, certs, defects, quarantined tags.' },
      ],
    },
    declaration('sigStatusBadge'),
  ],
  dates: inspectedToday,
  gates: [
    { when: isBlank('inspection_date'), alert: 'Inspection date is required.' },
    { when: isBlank('location'), alert: 'Location is required.' },
    { when: isUnsigned('signature_base64'), alert: 'Signature required.' },
    { when: (page) => items(page).length === 0, alert: 'Add at least one item to the register.' },
    {
      when: (page) => items(page).some(isMarkedSatisfactoryAllTheSame),
      confirm: 'One or more items are quarantined/out of service but marked satisfactory YES. Continue anyway?',
    },
  ],
  members: (page) => ({
    fields: {
      ...page.pick('location', 'inspection_date', 'inspected_by'),
      signature: page.value('signature_base64'),
      ...page.pick('register_items'),
    },
  }),
  submitLabel: 'Save / Submit FORM 021',
  saved: 'FORM 021 saved successfully!',
  ...staysFilled,
};
