import { expect, test } from 'vitest';
import { belowDrawings, fileNameFor, isWebAddress, parseHazards, parseSequence } from './records.ts';

test('steps lose their numbers and blank lines', () => {
  const titles = parseSequence(' 1) Set up \r\n\n12 Dig\n3. Lay\nClean down').map(({ title }) => title);
  expect(titles).toEqual(['Set up', 'Dig', '. Lay', 'Clean down']);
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

test.each([
  ['/uploads/rams/a.txt', true],
  ['https://other.example/a', true],
  [' Java\tScript:alert(1)', false],
  ['data:text/html,x', false],
  ['blob:https://site.example/1', false],
])('"%s" may be a link: %s', (address, isAllowed) => {
  expect(isWebAddress(address, 'https://site.example/page')).toBe(isAllowed);
});
