import { expect, test } from 'vitest';
import { belowDrawings, fileNameFor, parseHazards, parseSequence } from './records.ts';

test('steps lose their numbers and blank lines', () => {
  const titles = parseSequence(' 1) Set up \r\n\n12 Dig\n3. Lay\nClean down').map(({ title }) => title);
  expect(titles).toEqual(['Set up', 'Dig', '. Lay', 'Clean down']);
});

test.each(['110V tools only', '2.5 m from the edge', '600 mm clear', '110 V only', '1,000 kg at most', '2 banksmen'])(
  'the step "%s" keeps its figure, numbered or not',
  (title) => expect(parseSequence(`${title}\n2) ${title}`)).toMatchObject([{ title }, { title }]),
);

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
