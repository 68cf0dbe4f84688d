export interface Check {
  id: string;
  question: string;
  help: string;
}

const check = (id: string, question: string, help: string): Check => ({ id, question, help });

export const TEMPLATE = [
  {
    title: 'Health & Safety Checks (ISO 45001 style)',
    checks: [
      check(
        's1',
        'PPE compliance (hi-vis, boots, helmet, eye protection as required)',
        'Evidence: photos, brief records, signage.',
      ),
      check(
        's2',
        'Excavations protected (edge protection, barriers, access/egress, inspections)',
        'ISO 45001 style: hazard controls & monitoring.',
      ),
      check(
        's3',
        'Plant interface controlled (banksman, exclusion zones, reversing controls)',
        'Evidence: TM plan, banksman brief, separation.',
      ),
      check(
        's4',
        'RAMS briefed and accessible (latest revision on site)',
        'Evidence: sign sheet, tablet access, doc revision.',
      ),
      check(
        's5',
        'Emergency readiness (first aid, fire points, nearest A&E known)',
        'Evidence: site board, first aider list.',
      ),
    ],
  },
  {
    title: 'Quality Checks (ISO 9001 style)',
    checks: [
      check('q1', 'ITP / inspection records up to date (hold points signed)', 'Evidence: QA forms, photos, approvals.'),
      check(
        'q2',
        'Materials conformity (delivery tickets, certs, batch trace)',
        'Evidence: tickets stored in site folder.',
      ),
      check(
        'q3',
        'Works match drawings/spec (latest issue for construction)',
        'Evidence: drawing register, marked-up checks.',
      ),
      check('q4', 'Defects managed (snags logged and closed)', 'Evidence: snag list + photos.'),
    ],
  },
  {
    title: 'Environmental Checks (ISO 14001 style)',
    checks: [
      check(
        'e1',
        'Spill control (spill kits present, fuels contained)',
        'Evidence: spill kits, bunding, refuelling controls.',
      ),
      check('e2', 'Waste segregation and removal records', 'Evidence: waste transfer notes, skips labelled.'),
      check('e3', 'Dust/noise controls applied where required', 'Evidence: damping down, barriers, logs.'),
      check('e4', 'Protection of drains/watercourses (silt control)', 'Evidence: silt socks, drain covers.'),
    ],
  },
];

export const allChecks = TEMPLATE.flatMap(({ checks }) => checks);

export const SCORE_OPTIONS = [
  { value: 'pass', label: 'Pass / Good' },
  { value: 'obs', label: 'Observation' },
  { value: 'ncr', label: 'NCR (Nonconformance)' },
  { value: 'na', label: 'N/A' },
];

export const auditTypes = [
  { value: 'safety', label: 'Health & Safety', tag: 'H&S' },
  { value: 'quality', label: 'Quality', tag: 'Quality' },
  { value: 'environment', label: 'Environment', tag: 'Env' },
  { value: 'combined', label: 'Combined (SQE)', tag: 'SQE' },
];
