/*
 * Tries `objection` on pairs of paths in allowed and forbidden directions, and checks whether it
 * objects, not in which words.
 */
import { expect, test } from 'vitest';
import { objection } from './import-direction.ts';

test.each([
  ['src/sites/hub/list.ts', 'src/ui/table.ts', true],
  ['src/sites/hub/list.ts', 'src/drive/records.ts', true],
  ['src/sites/hub/list.ts', 'src/drive/start.ts', false],
  ['src/ui/table.ts', 'src/sites/records.ts', false],
  ['src/runtime/me.ts', 'src/ui/toast.ts', false],
  ['src/sites/records.ts', 'local/store.ts', false],
  ['local/area.ts', 'src/sites/records.ts', true],
  ['local/area.ts', 'src/runtime/settings.ts', false],
])('%s may import %s: %s', (importer, imported, isAllowed) => {
  // `false` means that values are imported; for types alone the last row would be allowed.
  expect(objection(importer, imported, false) === undefined).toBe(isAllowed);
});
