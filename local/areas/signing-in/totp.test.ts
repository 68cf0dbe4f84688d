import { expect, test } from 'vitest';
import { codeAt } from './totp.ts';

test('codes are those of the published example', () => {
  const secret = 'GEZDGNBVGY3TQOJQGEZDGNBVGY3TQOJQ';
  expect([59, 1111111109, 20000000000].map((seconds) => codeAt(secret, seconds * 1000))).toEqual([
    '287082',
    '081804',
    '353130',
  ]);
});
