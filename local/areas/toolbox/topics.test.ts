import { expect, test } from 'vitest';
import { topics, topicsFor, topicsNamedIn, warningFor } from './topics.ts';

const titlesIn = (text: string) => topicsNamedIn(text).map(({ title }) => title);

test('each hazard of the library finds its topic when somebody types it', () => {
  const isLost = (hazard: string, title: string) => !titlesIn(hazard.toLowerCase()).includes(title);
  expect(topics.flatMap(({ title, hazards }) => hazards.filter((hazard) => isLost(hazard, title)))).toEqual([]);
});

test.each([
  ['Stripping lagging from old pipes', ['Asbestos'], 'Only a licensed contractor removes lagging'],
  ['Take down insulation board and Artex', ['Asbestos'], 'Only a licensed contractor removes lagging'],
  ['Cleaning a diesel vessel', ['Confined spaces'], 'a permit, a gas monitor'],
  ['Cutting an old tank', ['Confined spaces', 'Hot work', 'Dust and silica'], 'tested free of gas'],
  ['Live electrical work', ['Electricity and isolation'], 'cannot reasonably be done dead'],
  ['We work live on the 400 V board', ['Electricity and isolation'], 'cannot reasonably be done dead'],
  ['Set posts under an overhead line', ['Lifting operations', 'Electricity and isolation'], 'far from overhead lines'],
  ['Burn pipes off with oxy-propane', ['Hot work'], 'hot work permit'],
  ['Rewire the flat from a stepladder', ['Work at height', 'Electricity and isolation'], 'lock off'],
  ['Cut a kerb with a saw', ['Dust and silica', 'Noise and vibration', 'Manual handling'], 'extraction on the tool'],
  ['Saw cut the old surface', ['Dust and silica', 'Noise and vibration'], 'extraction on the tool'],
  ['Open the slab with a disc cutter', ['Dust and silica', 'Noise and vibration'], 'least vibration'],
])('"%s" is known as %j', (work, titles, control) => {
  expect(titlesIn(work)).toEqual(titles);
  expect(topicsFor(work).flatMap(({ controls }) => controls)).toContainEqual(expect.stringContaining(control));
  expect(warningFor(work)).toBeUndefined();
});

test.each([
  ['Replacement of windows', '', 'every site'],
  ['Waterproof the digital sign', 'General', 'every site'],
  ['Carry out triple glazing in the plant room of a tower block', '', 'every site'],
  ['Fix a suspended ceiling', 'Mechanical', 'the trade'],
])('of "%s" nothing is known, and that is said', (work, trade, concerned) => {
  expect(titlesIn(work)).toEqual([]);
  expect(warningFor(work, trade)).toBe(
    `The rules know no hazard of this work. What follows concerns ${concerned}. List the hazards of this job before anybody starts.`,
  );
});

test('the name of a street is no hazard of the work', () => {
  expect(warningFor('Wash down the hoarding at 14 Mill Road')).toContain('What follows concerns the address.');
  expect(warningFor('Dig a trial hole in Mill Road')).toBeUndefined();
});
