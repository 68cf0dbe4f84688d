import { expect, test } from 'vitest';
import { getAllJobsAndFoldersStructured, stateIn, withFolder } from './job-folders.ts';
import { coloursOf, packFrom, renamed } from './pack.ts';

test.each([
  ['5.0 TEMPORARY WORKS', ' TW DESIGNS ', '5.0 TW DESIGNS'],
  ['DRAWINGS', 'PLANS', 'PLANS'],
  ['DRAWINGS', ' ', 'DRAWINGS'],
])('"%s" renamed to "%s" is "%s"', (id, entry, title) => expect(renamed(id, entry)).toBe(title));

test('a stored pack cannot break the tree or bring styles of its own', () => {
  expect(packFrom([{}])).toHaveLength(9);
  const [folder] = packFrom([{ id: 'A', color: 'url(//other.example)' }]);
  expect([folder!.sub, coloursOf(folder!).background]).toEqual([[], '#f1f5f9']);
});

test('job folders are live by the word, and know their site', () => {
  const known = stateIn('{"sites":[{"id":"S-1","tenderNo":"T-7"}]}')!;
  const state = withFolder(withFolder(known, 'T-7', 'Delivery  Notes'), 'BV-1', 'LIVE works');
  expect(getAllJobsAndFoldersStructured(state)).toMatchObject({
    'Live sites': [{ jobNumber: 'BV-1', label: 'LIVE works' }],
    Tender: [{ folders: [{ path: 'AI-ROOT/T-7_Delivery_Notes', siteId: 'S-1' }] }],
  });
  expect(stateIn('{broken')).toBeUndefined();
});
