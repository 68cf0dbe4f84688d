/*
 * Scores the text of a RAMS by looking for words: first for the subjects in musts, then for the
 * regulations of the topics that the text names. Each miss becomes a finding, costs turns the
 * findings into points, and the capped points decide the verdict. The cap lies at 69, so
 * "rejected" and "revise" are the only outcomes.
 */
import type { FindingSeverity, RamsReview, RamsReviewFinding } from '../../../src/rams/records.ts';
import { standInNotice } from '../../paper.ts';
import { topicsNamedIn } from '../toolbox/records.ts';

/** A review by words alone: what a RAMS must speak of, and what it costs when it does not. */

const musts: [subject: string, words: RegExp, severity: FindingSeverity, advice: string][] = [
  ['Hazards', /hazard|risk assessment/i, 'critical', 'List each hazard and who could be harmed.'],
  ['Controls', /control/i, 'critical', 'Give the controls for each hazard.'],
  [
    'Emergency arrangements',
    /emergenc|first aid|rescue/i,
    'critical',
    'Name the first aider, the muster point and the nearest A&E.',
  ],
  ['Sequence of works', /sequence|method|step/i, 'major', 'Describe the work step by step.'],
  ['PPE', /\bppe\b|protective/i, 'major', 'Say which protective equipment is worn for which task.'],
  [
    'Supervision and competence',
    /supervis|competen|train/i,
    'major',
    'Name the supervisor and the training that is needed.',
  ],
  ['Briefing and sign-off', /brief|\bsign/i, 'minor', 'Add a sheet on which the team signs.'],
];

const costs: Record<FindingSeverity, number> = { critical: 20, major: 10, minor: 4 };

export function judge(text: string): RamsReview & { findings: RamsReviewFinding[] } {
  // The patterns carry no g flag, so test remembers no position and the shared table gives the
  // same answer on each call.
  const gaps = musts
    .filter(([, words]) => !words.test(text))
    .map(([subject, , severity, advice]) => ({
      severity,
      category: 'Content',
      title: `${subject} not found`,
      detail: 'No passage of the document speaks of this.',
      recommendation_text: advice,
    }));
  // One regulation named is enough for a topic. Its name must appear letter for letter, whereas
  // the patterns in musts ignore case.
  const uncited = topicsNamedIn(text)
    .filter(({ regulations }) => !regulations.some((name) => text.includes(name)))
    .map(({ title, regulations, controls }) => ({
      severity: 'minor' as const,
      category: 'Legal',
      title: `${title}: no regulations named`,
      detail: `The work involves this. Check that it covers:\n${controls.join('\n')}`,
      recommendation_text: `Refer to the ${regulations.join(' and the ')}.`,
    }));
  const findings = [...gaps, ...uncited];
  // Without PPE and sign-off, 100 - 10 - 4 = 86 is capped to 69. Without hazards alone, 80 is
  // capped to 45 and rejected. All of musts missing costs 94, so two uncited topics more would
  // fall below 0 but for the floor.
  const points = Math.max(0, 100 - findings.reduce((sum, { severity }) => sum + costs[severity], 0));
  // Nothing else makes up for a critical gap, and words that were found accept nothing.
  const score = Math.min(points, findings.some(({ severity }) => severity === 'critical') ? 45 : 69);
  return {
    score,
    verdict: score < 50 ? 'rejected' : 'revise',
    summary_text: `${musts.length - gaps.length} of ${musts.length} required subjects were found. Only words were looked for. Nobody has judged whether the controls are safe. ${standInNotice}`,
    findings,
  };
}
