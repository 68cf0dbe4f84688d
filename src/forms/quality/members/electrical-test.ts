import type { QualityForm } from '../definition.ts';
import {
  choice,
  date,
  inDays,
  keptHere,
  listed,
  longText,
  noneFailed,
  note,
  number,
  passOrFail,
  save,
  select,
  text,
  tick,
  ticked,
  ticks,
  today,
  told,
} from '../parts.ts';

export const electricalTest: QualityForm = {
  code: 'ISO-08-002',
  standards: ['BS 7671:2018', 'IET Wiring Regulations (18th Ed.)'],
  title: 'Electrical Installation Test Certificate',
  icon: 'zap',
  subtitle: '📸 Photo Evidence • 🔌 Full Test Results • ✅ Periodic Inspection',
  strip: {
    siteFallback: 'Construction Site',
    personLabel: 'Electrician/Tester',
    personFallback: 'Approved Electrician',
  },
  warning: note('Testing is for competent electricians only. The installation must comply with BS 7671:2018.', {
    tone: 'warn',
  }),
  sections: [
    {
      heading: 'Installation Details',
      icon: 'house-plug',
      parts: [
        text('Certificate Number*', { placeholder: 'e.g. EIC-2026-001' }),
        choice('Purpose of Certificate*', [
          select,
          'New Installation',
          'Addition to Installation',
          'Alteration to Installation',
          'Periodic Inspection',
        ]),
        date('Inspection Date*', { prefill: today }),
        text('Installation Address/Location*', { width: 12 }),
        text('Circuit Description*'),
        text('Distribution Board Reference*'),
        text('Electrical Contractor*'),
        text('Approved Electrician (Name)*', { width: 6 }),
        text('Registration Number (e.g. ECS, NICEIC)', { width: 6 }),
      ],
    },
    {
      heading: 'Supply Characteristics & Earthing',
      icon: 'plug-zap',
      parts: [
        choice(
          'Supply Type*',
          [
            select,
            'TN-S (Separate neutral and earth)',
            'TN-C-S (PME - Protective Multiple Earthing)',
            'TN-C (Combined neutral and earth)',
            'TT (Earth electrode at installation)',
            'IT (Isolated/Impedance earthed)',
          ],
          { width: 6 },
        ),
        number('Supply Voltage (V)*', { width: 3 }),
        number('Supply Frequency (Hz)*', { initial: '50', width: 3 }),
        number('Prospective Fault Current (kA)*', { step: 0.1 }),
        number('External Loop Impedance (Ze) Ω*', { step: 0.01 }),
        choice('Main Protective Device Type', [
          'BS 88 Fuse',
          'BS 1361 Fuse',
          'BS 3036 Fuse',
          'RCBO (Residual Current Breaker with Overload)',
          'MCB (Miniature Circuit Breaker)',
        ]),
      ],
    },
    {
      heading: 'Circuit Test Results (BS 7671 Regulation 612)',
      icon: 'gauge',
      parts: [
        {
          kind: 'rows',
          name: 'circuits',
          numbered: 'Circuit #',
          fields: [
            text('Description', { width: 12 }),
            number('MCB Rating (A)'),
            number('R1+R2 (Ω)', { step: 0.01 }),
            number('Zs (Ω)', { step: 0.01 }),
            number('Insulation Resistance (MΩ)', { step: 0.1 }),
            choice('Pass/Fail', passOrFail),
          ],
          add: '➕ Add Circuit',
        },
        {
          kind: 'note',
          tone: 'blue',
          title: 'Test Acceptance Criteria',
          items: [
            'R1+R2 is low enough for the circuit to meet its Zs.',
            'Zs is within the maximum for the protective device.',
            'Insulation resistance is at least 1 MΩ, preferably above 200 MΩ.',
            'Polarity is correct throughout.',
            'RCDs trip within the times below.',
          ],
        },
      ],
    },
    {
      heading: 'RCD (Residual Current Device) Test Results',
      icon: 'timer',
      parts: [
        {
          kind: 'rows',
          name: 'rcds',
          fields: [
            text('RCD Location', { width: 12 }),
            number('Rating (mA)', { initial: '30' }),
            number('0.5 × IΔn (ms)', { name: 'atHalf' }),
            number('1 × IΔn (ms)', { name: 'atRated' }),
            number('5 × IΔn (ms)', { name: 'atFiveTimes' }),
            choice('Pass/Fail', passOrFail),
          ],
          add: '➕ Add RCD Test',
        },
        {
          kind: 'note',
          tone: 'blue',
          title: 'RCD Test Criteria (BS 7671:2018):',
          items: [
            'At half the rated current: no trip.',
            'At the rated current: a trip within 300 ms, preferably under 40 ms.',
            'At five times the rated current: a trip within 40 ms.',
          ],
        },
      ],
    },
    {
      heading: 'Additional Tests',
      icon: 'list-checks',
      parts: [
        ticks(undefined, [
          'Continuity of protective conductors (R1+R2) on all circuits',
          'Polarity',
          'Ring final circuit continuity (end-to-end and figure-of-8)',
          'Functional testing (switches, RCDs, AFDDs, SPDs)',
          'Emergency lighting (3-hour duration test where required)',
          'Fire alarm system (where installed)',
        ]),
      ],
    },
    {
      heading: 'Photo Evidence',
      icon: 'camera',
      parts: [
        {
          kind: 'photos',
          title: 'Upload Electrical Test Photos',
          hint: 'Test meter readings • Distribution board • Circuit labels • Earthing • RCD test',
          labels: { suggested: 'Test meter reading', fallback: 'Electrical test' },
        },
      ],
    },
    {
      heading: 'Certificate Declaration',
      icon: 'badge-check',
      parts: [
        choice(
          'Overall Test Result*',
          [
            select,
            ['satisfactory', '✅ SATISFACTORY - Complies with BS 7671:2018'],
            ['unsatisfactory', '❌ UNSATISFACTORY - Does not comply (see defects)'],
          ],
          { width: 12 },
        ),
        longText('Defects/Observations', { placeholder: 'Defects coded C1, C2 or C3, and observations' }),
        date('Next Inspection Due*', { prefill: inDays(365) }),
        text('Test Instruments Used'),
        date('Calibration Due Date'),
        note(
          'I certify that the work described above has been inspected and tested in accordance with BS 7671:2018, and that it complies except for the defects listed.',
        ),
        tick('I confirm the above declaration*', { name: 'declared' }),
      ],
    },
  ],
  submitLabel: '⚡ Submit Test Certificate',
  draft: save,
  checks: [
    ticked('declared', '❌ You must confirm the declaration before submitting'),
    noneFailed('overallTestResult', 'satisfactory', 'Complies with BS 7671:2018'),
  ],
  success: (page) =>
    told(
      '✅ Electrical Test Certificate submitted!',
      listed('Compliance:', 'BS 7671:2018 (18th Edition)', 'IET Wiring Regulations'),
      keptHere,
      `Next inspection due: ${page.value('nextInspectionDue')}`,
    ),
};
