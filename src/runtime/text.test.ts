/*
 * Checks that withoutNulls drops nulls from records and their lists, yet keeps places among
 * figures.
 */
import { expect, test } from 'vitest';
import { withoutNulls } from './text.ts';

// An undefined field counts as absent for toEqual.
test.each([
  ['a text or list', { name: null, defects: null, count: 0, note: '' }, { count: 0, note: '' }],
  ['a gap among records', { items: [null, { id: 1, tags: [null] }] }, { items: [{ id: 1, tags: [] }] }],
  ['a gap among figures, whose places count', [0, null, 3], [0, undefined, 3]],
])('a null for %s is absent', (_, reply, read) => expect(withoutNulls(reply)).toEqual(read));
