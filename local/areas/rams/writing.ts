import type { RamsHazardRow } from '../../../src/rams/records.ts';
import type { Paper, PaperSection } from '../../paper.ts';
import { allOf, regulationsOf, topicsFor, topicsNamedIn } from '../toolbox/records.ts';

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

export const topicsOfWork = ({ scope, steps = [], hazards = [], more = [], trade }: Work) =>
  topicsFor(
    [scope, ...steps, ...hazards.map(({ hazard }) => hazard), ...more.map(({ text }) => text)].join('\n'),
    trade,
  );

function riskTable(work: Work) {
  const given = (work.hazards ?? []).map(({ hazard, controls, initial_risk, residual_risk }) => [
    hazard,
    controls || allOf(topicsNamedIn(hazard), 'controls').join('. ') || 'To be agreed before work starts',
    initial_risk ? `${initial_risk}, then ${residual_risk}` : 'To be rated',
  ]);
  const covered = topicsNamedIn(given.map(([hazard]) => hazard).join('\n'));
  const added = topicsOfWork(work)
    .filter((topic) => !covered.includes(topic))
    .map(({ title, controls }) => [title, controls.join('. '), 'To be rated']);
  return [['Hazard', 'Controls', 'Risk'], ...given, ...added];
}

export function writeRams(work: Work): Paper {
  const named = topicsOfWork(work);
  // A step that was numbered "1." arrives with its full stop in front.
  const steps = (work.steps ?? []).map((step) => step.replace(/^\.\s+/, ''));
  return {
    title: work.title,
    facts: { ...work.facts, Trade: work.trade, Date: new Date().toLocaleDateString('en-GB') },
    sections: [
      { heading: 'Scope of works', text: work.scope || 'Not described yet.' },
      { heading: 'Sequence of works', steps: steps.length > 0 ? steps : usualSteps },
      { heading: 'Risk assessment', table: riskTable(work) },
      { heading: 'PPE', items: allOf(named, 'ppe') },
      {
        heading: 'Emergency arrangements',
        text: 'Stop work, raise the alarm and call the first aider or 999. Meet at the muster point.',
      },
      { heading: 'Legal requirements', items: regulationsOf(named) },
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

/** Sections take the template's headings and order. None is dropped because the template lacks it. */
export function inStyleOf(headings: readonly string[], paper: Paper): Paper {
  const placed = paper.sections.map((section) => {
    const words = sectionWords.find((candidate) => candidate.test(section.heading));
    const position = headings.findLastIndex((heading) => words?.test(heading));
    return {
      ...section,
      heading: headings[position] ?? section.heading,
      position: position < 0 ? headings.length : position,
    };
  });
  return { ...paper, sections: placed.sort((one, other) => one.position - other.position) };
}
