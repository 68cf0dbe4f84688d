import type { QualityForm } from '../definition.ts';
import { allRequired, choice, date, keptHere, longText, number, select, signed, text, ticks, told } from '../parts.ts';

export const electricalInstallation: QualityForm = {
  code: 'FORM-E01',
  title: 'Electrical Installation Certificate',
  subtitle: '⚡ Electrical Work Completion • BS 7671 Compliant • AS-NEEDED',
  showsLogo: true,
  strip: { personLabel: 'Inspector', showsTime: true },
  sections: [
    {
      heading: 'Installation Details',
      icon: 'house-plug',
      parts: [
        text('Installation Address*', { width: 12 }),
        choice('Type of Installation*', [
          select,
          'New Installation',
          'Addition/Alteration',
          'Rewire',
          'Consumer Unit Replacement',
          'New Circuit',
          'Other',
        ]),
        text('Contract Reference'),
        date('Date of Installation*'),
      ],
    },
    {
      heading: 'Supply Details',
      icon: 'zap',
      parts: [
        number('Supply Voltage (V)*', { initial: '230', width: 3 }),
        number('Supply Frequency (Hz)*', { initial: '50', width: 3 }),
        number('External Earth Fault Loop Impedance (Ze) Ω*', { step: 0.01, width: 6 }),
        choice('Supply Type*', [select, 'TN-S', 'TN-C-S (PME)', 'TT', 'IT'], { width: 6 }),
        number('Main Switch/Fuse Rating (A)*', { width: 6 }),
      ],
    },
    {
      heading: 'Circuit Details',
      icon: 'cable',
      parts: [
        longText('Circuit Description*'),
        choice('Protective Device Type*', [select, 'MCB', 'RCBO', 'Fuse', 'RCD']),
        number('Rating (A)*'),
        number('Cable Size (mm²)*', { step: 0.01 }),
      ],
    },
    {
      heading: 'Test Results',
      icon: 'gauge',
      parts: [
        number('Insulation Resistance (MΩ)*', { step: 0.01 }),
        number('Earth Continuity (Ω)*', { step: 0.01 }),
        number('RCD Test (ms)'),
        choice('Polarity Test*', [select, ['pass', '✅ PASS'], ['fail', '❌ FAIL'], ['na', 'N/A']]),
        number('Maximum Measured Zs (Ω)*', { step: 0.01 }),
      ],
    },
    {
      heading: 'Inspection & Certification',
      icon: 'badge-check',
      parts: [
        ticks(undefined, [
          'Visual inspection completed satisfactorily*',
          'All testing completed and results comply with BS 7671*',
          'Installation is safe for continued service*',
          'Test certificates and records provided*',
        ]),
        longText('Additional Notes/Observations'),
      ],
    },
    {
      heading: 'Qualified Electrician Signature',
      icon: 'signature',
      parts: [
        text('Name & Registration Number*'),
        text('Company*'),
        date('Date*'),
        { kind: 'signature', label: 'Signature', signer: 'nameRegistrationNumber' },
      ],
    },
  ],
  submitLabel: '✅ Submit Certificate',
  marksMissing: true,
  checks: [allRequired, signed('❌ Please add your signature')],
  success: told('✅ Electrical Installation Certificate submitted successfully!', keptHere),
};
