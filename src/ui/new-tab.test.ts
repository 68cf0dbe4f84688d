import { expect, test } from 'vitest';
import { isWebAddress } from './new-tab.ts';

test.each([
  ['/uploads/rams/a.txt', true],
  ['https://other.example/a', true],
  [' Java\tScript:alert(1)', false],
  ['data:text/html,x', false],
  ['blob:https://site.example/1', false],
])('"%s" may be a link: %s', (address, isAllowed) => {
  expect(isWebAddress(address)).toBe(isAllowed);
});
