import { byId, write } from '../../../ui/by-id.ts';
import type { QualityForm, QualityPage, Section } from '../definition.ts';
import {
  choice,
  date,
  keptHere,
  longText,
  noneFailed,
  number,
  save,
  select,
  text,
  tick,
  today,
  told,
} from '../parts.ts';

const trade = (name: string, heading: string, icon: string, ...items: string[]): Section => ({
  heading,
  icon,
  parts: [{ kind: 'marks', name, items, answers: { pass: 'Pass', fail: 'Fail', na: 'N/A' } }],
});

function updateSummary(page: QualityPage) {
  for (const mark of ['pass', 'fail', 'na']) {
    write(`${mark}Count`, page.root.querySelectorAll(`.answers [value="${mark}"]:checked`).length);
  }
  write('photoTotal', page.photos().length);
}

export const dailyQuality: QualityForm = {
  code: 'ISO-13-002',
  standards: ['ISO 9001:8.5'],
  title: 'Daily Quality Inspection Report',
  pageTitle: 'ISO-13-002 - Daily Quality Inspection',
  icon: 'search-check',
  subtitle: '📸 Multi-Photo Evidence • ✅ Multi-Trade Checks • 📊 Quality Dashboard • Daily',
  strip: { personLabel: 'Inspector', personFallback: 'Quality Inspector' },
  sections: [
    {
      heading: 'Inspection Details',
      icon: 'clipboard-list',
      parts: [
        date('Inspection Date*', { prefill: today }),
        choice('Weather Conditions*', [select, 'Dry', 'Rain', 'Snow', 'Windy', 'Cold (<5°C)', 'Hot (>30°C)']),
        number('Temperature (°C)', { min: -50 }),
        text('Area/Location Inspected*', { width: 6 }),
        choice(
          'Primary Trade Being Inspected*',
          [
            select,
            'Groundworks',
            'Concrete/Formwork',
            'Brickwork/Masonry',
            'Structural Steel',
            'Roofing',
            'Cladding',
            'Electrical',
            'Plumbing/HVAC',
            'Joinery',
            'Finishes',
            'Highways',
          ],
          { width: 6 },
        ),
      ],
    },
    trade(
      'concrete',
      'Concrete & Formwork Quality',
      'construction',
      'Formwork clean and correctly positioned',
      'Reinforcement spacing & cover correct (per drawings)',
      'Concrete finish acceptable (no honeycombing/voids)',
      'Curing methods in place (covers/spray)',
      'Pour records & cube tests completed',
    ),
    trade(
      'masonry',
      'Brickwork & Masonry Quality',
      'brick-wall',
      'Bricks/blocks correct specification (as per schedule)',
      'Joints consistent (10mm ±3mm) and well-tooled',
      'Plumb, level, and alignment within tolerance',
      'Wall ties/restraints installed correctly',
      'DPC installed and correctly lapped',
    ),
    trade(
      'finishes',
      'Finishes & Decoration Quality',
      'paint-roller',
      'Surface preparation adequate (clean, dry, smooth)',
      'Plaster/render finish smooth, no cracks/hollows',
      'Paint finish even with no runs/sags',
      'Sealant/mastic neat and consistent',
      'No damage to adjacent works',
    ),
    trade(
      'services',
      'MEP (Electrical/Plumbing/HVAC) Quality',
      'cable',
      'Cable/pipe runs neat, secure, and protected',
      'Correct materials/components as per spec',
      'Connections/joints made correctly',
      'Labelling/identification in place',
      'Testing/commissioning records available',
    ),
    {
      heading: 'Photo Evidence (Unlimited)',
      icon: 'camera',
      parts: [
        {
          kind: 'photos',
          title: 'Upload Quality Photos',
          hint: 'Photo each trade area • Before/After • Defects • Good work • Progress',
          labels: { suggested: 'Concrete finish', fallback: 'Quality photo' },
        },
      ],
    },
    {
      heading: 'Issues & Defects Identified',
      icon: 'triangle-alert',
      parts: [
        choice(
          'Defects Found?',
          [
            ['no', '✅ No - All work acceptable'],
            ['yes', '❌ Yes - Issues identified'],
          ],
          { width: 6 },
        ),
        {
          kind: 'group',
          id: 'defectsSection',
          hidden: true,
          fields: [
            longText('Describe Defects/Non-Conformances'),
            choice(
              'Action Required',
              [
                '🔴 Immediate - Stop Work',
                '🟠 Urgent - Fix within 24hrs',
                '🟡 Planned - Fix within week',
                '🟢 Monitor only',
              ],
              { width: 6 },
            ),
            text('Responsible Contractor/Person', { width: 6 }),
            tick('NCR (Non-Conformance Report) Raised'),
          ],
        },
      ],
    },
    {
      heading: 'Daily Quality Summary',
      icon: 'chart-column',
      parts: [
        {
          kind: 'figures',
          items: [
            { id: 'passCount', label: '✅ PASSED', tone: 'good' },
            { id: 'failCount', label: '❌ FAILED', tone: 'bad' },
            { id: 'naCount', label: '➖ N/A' },
            { id: 'photoTotal', label: '📸 PHOTOS', tone: 'blue' },
          ],
        },
      ],
    },
  ],
  submitLabel: '🔍 Submit Daily Inspection',
  draft: save,
  checks: [noneFailed('defectsFound', 'no', 'All work acceptable')],
  success: told('✅ Daily Quality Inspection submitted!', keptHere),
  update(page) {
    updateSummary(page);
    byId('defectsSection').hidden = page.value('defectsFound') !== 'yes';
  },
};
