/*
 * Checks the rule tables by what they return for sample answers, questions, file names and
 * presets. Rows are counted exactly, so adding or removing one in rules.ts means changing the
 * numbers here.
 */
import { expect, test } from 'vitest';
import { flattenFolders } from './folders.ts';
import {
  type Answers,
  answerAI,
  buildChecks,
  buildDrainageHazards,
  buildDrainageMethod,
  runFakePrescan,
} from './rules.ts';

/**
 * The base for the cases below, with the services risk as its only one. Each case replaces at most
 * one answer, so a changed count can be traced to it.
 */
const plain: Answers = {
  workType: 'Kerbing & paving',
  environment: 'Footway / shared space',
  depth: 'TBC',
  services: 'Unknown (need CAT & Genny)',
  traffic: 'Lane closure',
  lifting: 'No',
  confined: 'No',
  concrete: 'No',
  constraints: 'None stated.',
};

// The numbers are hazards, steps and checks. Cleared services swap one hazard for another and drop
// a check, giving 6, 8, 3; a confined space adds a hazard and a check but no step, giving 7, 8, 5.
test.each<[Partial<Answers>, string, number[]]>([
  [{}, 'Underground services strike', [6, 8, 4]],
  [{ services: 'No - clear area confirmed' }, 'Residual services risk', [6, 8, 3]],
  [{ lifting: 'Yes - pipe / materials' }, 'Lifting operations', [7, 9, 5]],
  [{ confined: 'Yes - possible entry to chamber' }, 'Confined space entry / asphyxiation', [7, 8, 5]],
  [{ concrete: 'Yes - bedding / surround' }, 'Cement burns / COSHH', [7, 9, 5]],
])('%j brings "%s", with its steps and checks', (given, hazard, counts) => {
  const answers = { ...plain, ...given };
  expect(buildDrainageHazards(answers).map(([name]) => name)).toContain(hazard);
  expect([buildDrainageHazards, buildDrainageMethod, buildChecks].map((build) => build(answers).length)).toEqual(
    counts,
  );
});

// The first question matches two rows: dig brings three lines and lights two, five in all. Its
// capitals show that case is ignored. The last matches none and gets the two general lines.
test.each([
  ['Can we DIG under the lights?', 5, 'permits to dig'],
  ['An audit after a change', 4, 'ISO Vault'],
  ['Hello', 2, 'Upload drawings'],
])('the assistant answers "%s" in %i lines', (question, count, first) => {
  const lines = answerAI(question).split('\n');
  expect(lines).toHaveLength(count);
  expect(lines[0]).toContain(first);
});

// Address contains the letters dr and so counts as a drawing, while yard has them the other way
// round and falls through to the general line.
test('the pre-scan goes by pieces of file names', () => {
  expect(runFakePrescan([{ name: 'Address.pdf' }, { name: 'SPEC.pdf' }])).toMatch(
    /^- Detected drawings.*\n- Contract\/spec.*$/,
  );
  expect(runFakePrescan([{ name: 'yard.png' }])).toMatch(/^- General.*$/);
});

// The last four entries are the added group itself and its three subfolders.
test('a preset adds its group after the seven, and an unknown one adds none', () => {
  expect(
    flattenFolders('chass')
      .slice(-4)
      .map(({ path }) => path),
  ).toEqual(['/8. CHAS', '/8. CHAS/Policies', '/8. CHAS/Evidence', '/8. CHAS/Audit']);
  expect(flattenFolders('other')).toEqual(flattenFolders('default'));
});
