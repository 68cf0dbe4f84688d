import { expect, test } from 'vitest';
import { belowDrawings, fileNameFor, parseHazards, parseSequence } from './records.ts';

const titlesOf = (text: string) => parseSequence(text).map(({ title }) => title);

test('steps lose their numbers and blank lines', () => {
  expect(titlesOf(' 1) Set up \r\n\n12)Dig\n3. Lay\nClean down')).toEqual(['Set up', 'Dig', '. Lay', 'Clean down']);
  expect(titlesOf('1 Set up\n2  Dig\n3 Lay')).toEqual(['Set up', 'Dig', 'Lay']);
});

test.each([
  '110V tools only',
  '2.5 m from the edge',
  '600 mm clear',
  '110 Volt tools only',
  '1 Tonne crane on mats, no larger',
  '1,000 kg at most',
  '2 banksmen',
])('the step "%s" keeps its figure, numbered or not', (title) => {
  expect(titlesOf(title)).toEqual([title]);
  expect(titlesOf(`Brief\n${title}\n3) ${title}`)).toEqual(['Brief', title, title]);
});

test.each([
  ['Noise', 'Noise', ''],
  [' Noise |Plugs|  Breaks ', 'Noise', 'Plugs | Breaks'],
  ['| Plugs', '| Plugs', 'Plugs'],
])('the hazard line "%s"', (line, hazard, controls) => {
  expect(parseHazards(`\n${line}\n`, '')).toMatchObject([{ activity: 'Work activity', hazard, controls }]);
});

test('only folders below the drawings are asked for', () => {
  expect(['DRAWINGS/Drains', 'Drains', ''].map(belowDrawings)).toEqual([
    'DRAWINGS/Drains',
    'DRAWINGS/Drains',
    'DRAWINGS',
  ]);
});

test('a description becomes a short, plain file name', () => {
  expect(['Dig / lay (north)', '?! ', 'a'.repeat(60)].map(fileNameFor)).toEqual([
    'Dig_lay_north_',
    '_',
    'a'.repeat(40),
  ]);
});
