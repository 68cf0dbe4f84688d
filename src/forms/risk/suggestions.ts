/** Wording that a risk assessment suggests for its ticked hazards. Each form has its own. */

export const HAZARDS = [
  'Work at Height',
  'Hand Tools',
  'Hot Works',
  'Confined Space',
  'Third Party Interface',
  'Hydraulic Systems',
  'Lifting Operations',
  'Housekeeping',
  'Edge Protection',
  'Moving Plant',
  'Buried Services',
  'Temporary Works',
  'Manual Handling',
  'Flammable Substances',
  'Excavations',
  'Electrical Systems',
  'Hazardous Substances',
  'Labouring',
] as const;

export type Hazard = (typeof HAZARDS)[number];

interface ControlRule {
  /** The lines are suggested when one of these is ticked. */
  hazards: readonly Hazard[];
  lines: readonly string[];
}

interface MethodStep {
  /** Stays when other steps are left out. */
  number: number;
  /** Without a hazard the step belongs to every job. */
  hazard?: Hazard;
  text: string;
}

export interface RiskWording {
  controls: readonly ControlRule[];
  /** "{task}" stands for the task. */
  steps: readonly MethodStep[];
}

const HAZARD_CONTROL_RULES: readonly ControlRule[] = [
  {
    hazards: ['Work at Height'],
    lines: [
      'Use suitable access equipment (inspected) and prevent overreach',
      'Edge protection / harness where required',
      'Exclusion zone below; lanyard tools where needed',
    ],
  },
  {
    hazards: ['Moving Plant'],
    lines: ['Plant/people segregation; banksman as required', 'Pre-start checks; agreed routes; exclusion zones'],
  },
  {
    hazards: ['Buried Services'],
    lines: ['Permit to dig if required; CAT & Genny scan; mark out', 'Trial holes/hand dig in service zones'],
  },
  {
    hazards: ['Excavations'],
    lines: [
      'Assess ground; batter or support; barriers; safe access/egress',
      'Daily excavation inspection by competent person',
    ],
  },
  {
    hazards: ['Lifting Operations'],
    lines: [
      'Lift plan where required; certified accessories only; exclusion zone',
      'Competent supervision and communications',
    ],
  },
  {
    hazards: ['Hot Works'],
    lines: ['Hot works permit if required; fire watch; extinguishers; post checks'],
  },
  {
    hazards: ['Confined Space'],
    lines: ['Permit + rescue plan; atmosphere testing; trained operatives; standby'],
  },
  {
    hazards: ['Electrical Systems'],
    lines: ['110v/battery where possible; RCD; PAT tested; cable management'],
  },
  {
    hazards: ['Manual Handling'],
    lines: ['Use mechanical aids; team lifts; plan route; rotate tasks'],
  },
  {
    hazards: ['Hazardous Substances', 'Flammable Substances'],
    lines: ['COSHH assessment briefed; correct PPE; safe storage; spill kit'],
  },
  {
    hazards: ['Housekeeping'],
    lines: ['Keep work area tidy; remove waste; keep access/egress clear'],
  },
];

const METHOD_STEP_RULES: readonly MethodStep[] = [
  { number: 1, text: 'Brief operatives: confirm scope for "{task}", review method statement + addendum + RA.' },
  { number: 2, hazard: 'Buried Services', text: 'Services: drawings + CAT/Genny + mark out + trial holes if needed.' },
  {
    number: 3,
    hazard: 'Excavations',
    text: 'Excavation controls: support/batter, barriers, safe access/egress, daily checks.',
  },
  {
    number: 4,
    hazard: 'Moving Plant',
    text: 'Plant operations: banksman, exclusion zones, agreed routes, pre-start checks.',
  },
  {
    number: 5,
    hazard: 'Lifting Operations',
    text: 'Lifting: plan where required, certified gear, exclusion zone, competent supervision.',
  },
  { number: 6, hazard: 'Work at Height', text: 'WAH: inspected access equipment, edge protection where needed.' },
  {
    number: 7,
    hazard: 'Hot Works',
    text: 'Hot works: permit if required, fire watch, extinguishers, post-work checks.',
  },
  { number: 8, text: 'Completion: tidy area, remove waste, record evidence, close out & sign off.' },
];

export const addendumWording: RiskWording = { controls: HAZARD_CONTROL_RULES, steps: METHOD_STEP_RULES };

const workpointLines: Partial<Record<Hazard, readonly string[]>> = {
  'Work at Height': [
    'Use suitable access equipment (inspected) and prevent overreach',
    'Edge protection / fall restraint where required',
    'Exclusion zone below; secure tools/materials',
  ],
  'Moving Plant': [
    'Plant/people segregation; banksman as required',
    'Agreed routes; exclusion zones; pre-start checks',
  ],
  'Buried Services': [
    'Permit to dig if required; CAT & Genny scan; mark out services',
    'Hand dig/trial holes in service zones',
  ],
  Excavations: ['Assess ground; support/batter; barriers; safe access/egress', 'Daily inspection by competent person'],
  'Lifting Operations': [
    'Lift plan where required; certified accessories only; exclusion zone',
    'Competent supervision & communications',
  ],
};

const workpointSteps: Record<number, string> = {
  1: 'Brief operatives: confirm scope for "{task}", review RA and controls.',
  3: 'Excavation: support/batter, barriers, safe access/egress, daily checks.',
  4: 'Plant: banksman, exclusion zones, agreed routes, pre-start checks.',
  6: 'WAH: inspected access equipment; edge protection where required.',
  8: 'Completion: tidy, remove waste, record evidence, close out & sign off.',
};

export const workpointWording: RiskWording = {
  controls: HAZARD_CONTROL_RULES.map((rule) => ({
    ...rule,
    lines: workpointLines[rule.hazards[0]!] ?? rule.lines,
  })),
  steps: METHOD_STEP_RULES.map((step) => ({ ...step, text: workpointSteps[step.number] ?? step.text })),
};

export function suggestedControls({ controls }: RiskWording, ticked: readonly string[]): string {
  const lines = controls
    .filter(({ hazards }) => hazards.some((hazard) => ticked.includes(hazard)))
    .flatMap(({ lines }) => lines);
  return (lines.length > 0 ? lines : ['Tick hazards and Brontavel will suggest controls.'])
    .map((line) => `- ${line}`)
    .join('\n');
}

export const suggestedMethodology = ({ steps }: RiskWording, ticked: readonly string[], task: string): string =>
  steps
    .filter(({ hazard }) => !hazard || ticked.includes(hazard))
    .map(({ number, text }) => `${number}) ${text.replace('{task}', () => task || 'the task')}`)
    .join('\n\n');

export const harmSentence =
  'Potential harm includes: falls from height, struck-by moving plant, contact with buried services, ' +
  'excavation collapse, crush injuries, burns from hot works, manual handling strains, ' +
  'exposure to hazardous substances, slips/trips from poor housekeeping.';

export const sequenceStarter = [
  '- Confirm scope, drawings, permits and approvals',
  '- Brief operatives on method statement + addendum + RA',
  '- Establish exclusion zones, signage, and housekeeping controls',
  '- Execute works in planned steps (see Methodology)',
  '- Inspect/record outputs and remove waste',
  '- Close out and sign off',
].join('\n');

export const cleanedUp = (text: string) =>
  text
    .replaceAll('\r', '')
    .replace(/[ \t]+\n/g, '\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim();
