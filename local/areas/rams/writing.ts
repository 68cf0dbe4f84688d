import type { RamsHazardRow } from '../../../src/rams/records.ts';
import type { Paper, PaperSection } from '../../paper.ts';
import { allOf, regulationsOf, topicsFor, topicsNamedIn, warningFor } from '../toolbox/records.ts';

/** A RAMS from what somebody said of the work, filled up with what the stand-in knows of its topics. */

export interface Work {
  title: string;
  facts?: Paper['facts'];
  trade?: string;
  scope: string;
  steps?: readonly string[];
  hazards?: readonly (Pick<RamsHazardRow, 'hazard'> & Partial<RamsHazardRow>)[];
  more?: readonly PaperSection[];
}

const usualSteps = [
  'Brief the team and check permits',
  'Set up the exclusion zone',
  'Carry out the work',
  'Clear up and hand back',
];

const wordsOf = ({ scope, steps = [], hazards = [], more = [] }: Work) =>
  [scope, ...steps, ...hazards.map(({ hazard }) => hazard), ...more.map(({ text }) => text)].join('\n');

export const topicsOfWork = (work: Work) => topicsFor(wordsOf(work), work.trade);
export const warningOf = (work: Work) => warningFor(wordsOf(work), work.trade);

const toBeAgreed = 'To be agreed before work starts';
const saysNone = /^(none|nil|n\/?a|tbc|-)?\.?$/i;

/** Each hazard that somebody named, with its controls and its risk, which was rated with the controls of the same line. */
export const namedHazards = ({ hazards = [] }: Work) =>
  hazards.map(({ hazard, controls = '', initial_risk, residual_risk }) =>
    saysNone.test(controls)
      ? [hazard, allOf(topicsNamedIn(hazard), 'controls').join('. ') || toBeAgreed, 'To be rated']
      : [hazard, controls, initial_risk ? `${initial_risk}, then ${residual_risk}` : 'To be rated'],
  );

export const ppeFor = (work: Work) => [
  ...allOf(topicsOfWork(work), 'ppe'),
  ...namedHazards(work).flatMap(([hazard, controls]) =>
    controls === toBeAgreed ? `${hazard}: to be agreed with its controls` : [],
  ),
];

function riskTable(work: Work) {
  const given = namedHazards(work);
  const covered = topicsNamedIn(given.map(([hazard]) => hazard).join('\n'));
  const added = topicsOfWork(work)
    .filter((topic) => !covered.includes(topic))
    .map(({ title, controls }) => [title, controls.join('. '), 'To be rated']);
  return [['Hazard', 'Controls', 'Risk'], ...given, ...added];
}

export function writeRams(work: Work): Paper {
  // A step that was numbered "1." arrives with its full stop in front.
  const steps = (work.steps ?? []).map((step) => step.replace(/^\.\s+/, ''));
  return {
    title: work.title,
    facts: { Warning: warningOf(work), ...work.facts, Trade: work.trade, Date: new Date().toLocaleDateString('en-GB') },
    sections: [
      { heading: 'Scope of works', text: work.scope || 'Not described yet.' },
      { heading: 'Sequence of works', steps: steps.length > 0 ? steps : usualSteps },
      { heading: 'Risk assessment', table: riskTable(work) },
      { heading: 'PPE', items: ppeFor(work) },
      {
        heading: 'Emergency arrangements',
        text: 'Stop work, raise the alarm and call the first aider or 999. Meet at the muster point.',
      },
      { heading: 'Legal requirements', items: regulationsOf(topicsOfWork(work)) },
      ...(work.more ?? []).filter(({ text, items, table }) => text || items?.length || table),
    ],
  };
}

/** Short lines that stand by themselves and are no sentences. */
export const headingsIn = (text: string) =>
  text
    .split('\n')
    .map((line) => line.replace(/[#*]/g, '').trim().replace(/:$/, ''))
    .filter((line) => /^[\p{L}\d].{1,50}[^.,;]$/u.test(line));

const sectionWords = [
  /scope|description/i,
  /sequence|method/i,
  /risk|hazard/i,
  /ppe|protective/i,
  /emergenc/i,
  /legal|legisl/i,
];

const titleWords = new Set(
  `our the of and for site job project task work works scope description sequence method statement steps risk risks hazard
  hazards assessment assessments control controls measures ppe personal protective equipment clothing emergency
  emergencies procedure procedures arrangements plan legal legislation requirements`.split(/\s+/),
);

/** The section that a heading is the title of. "No PPE needed in the cabin" is none: it would deny what stands below it. */
function sectionTitled(heading: string) {
  const words = heading.toLowerCase().match(/\p{L}{2,}/gu) ?? [];
  const named = sectionWords.filter((candidate) => candidate.test(heading));
  return named.length === 1 && words.every((word) => titleWords.has(word)) ? named[0] : undefined;
}

/** Sections take the template's headings and order. None is dropped because the template lacks it. */
export function inStyleOf(headings: readonly string[], paper: Paper): Paper {
  const placed = paper.sections.map((section) => {
    const words = sectionWords.find((candidate) => candidate.test(section.heading));
    const position = headings.findLastIndex((heading) => words && sectionTitled(heading) === words);
    return {
      ...section,
      heading: headings[position] ?? section.heading,
      position: position < 0 ? headings.length : position,
    };
  });
  return { ...paper, sections: placed.sort((one, other) => one.position - other.position) };
}
