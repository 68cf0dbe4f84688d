import type { QualityForm, Table } from '../definition.ts';
import {
  choice,
  enoughPhotos,
  keptHere,
  listed,
  longText,
  nameOf,
  noneFailed,
  number,
  passOrFail,
  save,
  select,
  text,
  ticks,
  told,
} from '../parts.ts';

const measurements = (...items: [item: string, specification: string][]): Table => ({
  kind: 'table',
  headings: ['Inspection Item', 'Specification', 'Measured Value', 'Pass/Fail'],
  rows: items.map(([item, specification]) => [
    item,
    specification,
    text('Measured Value', { name: nameOf(`measured ${item}`), spoken: `Measured Value: ${item}` }),
    choice('Pass/Fail', [...passOrFail, ['na', 'N/A']], {
      name: nameOf(`result ${item}`),
      spoken: `Pass/Fail: ${item}`,
    }),
  ]),
});

export const highway: QualityForm = {
  code: 'ISO-09-001',
  standards: ['ISO 9001:8.5', 'DMRB CD 227'],
  title: 'Highway Quality Inspection',
  icon: 'traffic-cone',
  subtitle: 'Photo Evidence • Measurements • Surface, Marking & Drainage • Daily',
  strip: {
    siteLabel: 'Site/Highway',
    siteFallback: 'A1234 Highway Works',
    personLabel: 'Inspector',
    personFallback: 'Highway Inspector',
  },
  sections: [
    {
      heading: 'Highway Information',
      icon: 'signpost',
      parts: [
        text('Highway/Road Reference*'),
        text('Chainage/Location*', { placeholder: 'e.g. CH 1+200 to 1+450' }),
        choice('Carriageway*', [
          select,
          'Mainline Northbound',
          'Mainline Southbound',
          'Mainline Eastbound',
          'Mainline Westbound',
          'Slip Road (On)',
          'Slip Road (Off)',
          'Hard Standing/Shoulder',
          'Cycle Track',
          'Footway/Footpath',
        ]),
        choice('Work Type*', [
          select,
          'Road Surfacing (Asphalt/Concrete)',
          'Road Marking',
          'Sign Installation',
          'Drainage Works',
          'Safety Barriers/Fencing',
          'Street Lighting',
          'Utilities Installation',
          'Other',
        ]),
        text('Contractor*'),
        choice('Weather During Works', ['Dry', 'Rain', 'Snow', 'Windy']),
      ],
    },
    {
      heading: 'Road Surfacing Quality (Asphalt/Concrete)',
      icon: 'layers',
      parts: [
        measurements(
          ['Surface Regularity (3m Straightedge)', '±10mm (DMRB)'],
          ['Surface Texture Depth (Sand Patch)', '1.0-1.5mm'],
          ['Layer Thickness (Core Sample)', 'Per design (±10mm)'],
          ['Compaction (% Air Voids)', '4-10% typical'],
          ['Crossfall (Gradient)', '2.5% ±0.5%'],
          ['Joint Quality (Longitudinal/Transverse)', 'Tight, no segregation'],
        ),
        longText('Surface Finish Comments'),
      ],
    },
    {
      heading: 'Road Marking Quality',
      icon: 'paint-roller',
      parts: [
        measurements(
          ['Line Width (Centre/Edge Lines)', '100mm/150mm ±5mm'],
          ['Retroreflectivity (mcd/m²/lux)', 'White: 300 min, Yellow: 250 min'],
          ['Drying Time (min)', 'As per product spec'],
          ['Alignment/Straightness', '±25mm from design line'],
          ['Glass Bead Application', 'Uniform coverage'],
        ),
        longText('Marking Comments'),
      ],
    },
    {
      heading: 'Highway Drainage Quality',
      icon: 'droplets',
      parts: [
        ticks(undefined, [
          'Gullies/Catchpits clean and operational',
          'Pipework correctly installed and bedded',
          'Falls/gradients correct for drainage',
          'No ponding or standing water',
          'CCTV survey completed (where required)',
        ]),
        longText('Drainage Test Results'),
      ],
    },
    {
      heading: 'Photo Evidence (Min. 5 Photos)',
      icon: 'camera',
      parts: [
        {
          kind: 'photos',
          title: 'Upload Highway Quality Photos',
          hint: 'Surface finish • Marking close-up • Measurement • Drainage • Overall view',
          labels: { suggested: 'Surface finish', fallback: 'Highway photo' },
        },
      ],
    },
    {
      heading: 'Overall Inspection Result',
      icon: 'badge-check',
      parts: [
        choice(
          'Overall Highway Quality Assessment*',
          [
            select,
            ['accept', '✅ ACCEPT - Meets DMRB/Spec'],
            ['accept-minor', '⚠️ ACCEPT - Minor remedial work required'],
            ['reject', '❌ REJECT - Major defects/non-compliance'],
          ],
          { width: 12 },
        ),
        longText('Defects/Actions Required'),
        choice(
          'Test Certificates Received?',
          [
            ['yes', '✅ Yes - All certs received'],
            ['pending', '⏳ Pending'],
            ['na', '➖ N/A'],
          ],
          { width: 6 },
        ),
        number('Works Completed (%)', { min: 0, max: 100, width: 6 }),
      ],
    },
  ],
  submitLabel: 'Submit Highway Inspection',
  draft: save,
  checks: [
    enoughPhotos(5, '❌ Please upload at least 5 photos for highway works'),
    noneFailed('overallHighwayQualityAssessment', 'accept', 'Meets DMRB/Spec'),
  ],
  success: told('✅ Highway Inspection submitted!', listed('Compliance:', 'DMRB CD 227', 'ISO 9001'), keptHere),
};
