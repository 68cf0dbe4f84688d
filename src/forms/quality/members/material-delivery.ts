import { byId } from '../../../ui/by-id.ts';
import type { QualityForm, QualityPage } from '../definition.ts';
import {
  answered,
  choice,
  date,
  dateAndTime,
  enoughPhotos,
  keptHere,
  longText,
  noneFailed,
  saveDraft,
  select,
  text,
  thisMinute,
  today,
  told,
} from '../parts.ts';

const results = [
  { value: 'accept', offered: '✅ ACCEPT - Material conforming', banner: '✅ MATERIAL ACCEPTED', tone: 'good' },
  {
    value: 'accept-conditions',
    offered: '⚠️ ACCEPT WITH CONDITIONS - Minor issues noted',
    banner: '⚠️ ACCEPTED WITH CONDITIONS',
    tone: 'warn',
  },
  { value: 'reject', offered: '❌ REJECT - Material non-conforming', banner: '❌ MATERIAL REJECTED', tone: 'bad' },
  { value: 'hold', offered: '⏸️ HOLD - Awaiting clarification/certificates', banner: '⏸️ ON HOLD', tone: 'blue' },
];

function updateResultDisplay(page: QualityPage) {
  const result = results.find(({ value }) => value === page.value('overallInspectionResult'));
  Object.assign(byId('resultBanner'), {
    hidden: !result,
    textContent: result?.banner,
    className: `bv-note verdict ${result?.tone ?? ''}`,
  });
}

export const materialDelivery: QualityForm = {
  code: 'ISO-13-001',
  standards: ['ISO 9001:8.6'],
  title: 'Material Delivery Inspection',
  icon: 'package',
  subtitle: '📸 Photo Evidence • ✅ Conformance Check • 📋 Certification • Daily',
  strip: { personLabel: 'Inspector', personFallback: 'Site Inspector', dateLabel: 'Date & Time', showsTime: true },
  sections: [
    {
      heading: 'Delivery Information',
      icon: 'truck',
      parts: [
        dateAndTime('Delivery Date & Time*', { prefill: thisMinute }),
        text('Supplier Name*'),
        text('Delivery Note Number*'),
        text('Material Type/Description*'),
        text('Quantity Ordered*', { placeholder: 'With units, e.g. 12 t' }),
        text('Quantity Delivered*'),
        text('Vehicle Registration'),
        text('Driver Name'),
        text('Received By (Site)*'),
      ],
    },
    {
      heading: 'Material Inspection Checklist',
      icon: 'list-checks',
      parts: [
        {
          kind: 'marks',
          name: 'check',
          answers: { pass: '✅ Pass', fail: '❌ Fail', na: 'N/A' },
          remark: { label: 'Comments/Defects', type: 'textarea' },
          items: [
            '1. Quantity matches delivery note',
            '2. Material grade/specification correct',
            '3. Packaging intact/undamaged',
            '4. Material condition acceptable (no damage/corrosion)',
            '5. Certificates/test results provided',
            '6. Labels/identification markings clear',
            '7. Material stored correctly on site',
            '8. CE/UKCA marking present (if required)',
            '9. Safety Data Sheet (SDS) available',
            '10. Batch/lot numbers recorded',
          ],
        },
      ],
    },
    {
      heading: 'Photo Evidence (Minimum 3 Photos)',
      icon: 'camera',
      parts: [
        {
          kind: 'photos',
          title: 'Upload Delivery Photos',
          hint: 'Material condition • Packaging • Labels • Storage • Certificates',
        },
      ],
    },
    {
      heading: 'Test Certificates & Documentation',
      icon: 'file-check',
      parts: [
        choice(
          'Certificate Type',
          [
            select,
            'Mill Certificate (Steel)',
            'Concrete Mix Design',
            'CE/UKCA Certificate',
            'Material Test Report',
            'Declaration of Conformity',
            'Other',
          ],
          { width: 6 },
        ),
        text('Certificate Reference Number', { width: 6 }),
        date('Certificate Date', { width: 6 }),
        choice(
          'Certificate Uploaded to Kestrelbox?',
          [
            ['yes', '✅ Yes - Uploaded'],
            ['no', '❌ No - Pending'],
            ['na', '➖ N/A'],
          ],
          { width: 6 },
        ),
      ],
    },
    {
      heading: 'Inspection Result',
      icon: 'badge-check',
      parts: [
        choice(
          'Overall Inspection Result*',
          [select, ...results.map(({ value, offered }) => [value, offered] as const)],
          { width: 12 },
        ),
        { kind: 'note', id: 'resultBanner' },
        longText('Comments/Action Required'),
        text('Accepted By (Name)*'),
        text('Position/Role*'),
        date('Date*', { prefill: today }),
      ],
    },
  ],
  submitLabel: '📦 Submit Material Inspection',
  draft: saveDraft,
  checks: [
    enoughPhotos(3, '❌ Please upload at least 3 photos of the delivery'),
    answered('overallInspectionResult', '❌ Please select overall inspection result'),
    noneFailed('overallInspectionResult', 'accept', 'Material conforming'),
  ],
  success: told('✅ Material Inspection submitted!', keptHere),
  update: updateResultDisplay,
};
