import { describe, expect, it } from 'vitest';
import { freshFields } from './fresh-fields.ts';

describe('freshFields', () => {
  const held = { status: 'open', checker: '', people: ['Ann'] };
  const entered = { status: 'open', checker: 'Bob', people: ['Ann'] };
  const colleagues = { status: 'checked', checker: 'Cal', people: ['Ann', 'Dee'] };

  it.each([
    [
      'takes over what a colleague changed, but for what was touched here',
      async () => colleagues,
      { ...colleagues, checker: 'Bob' },
    ],
    ['saves as it stands when the record cannot be read', () => Promise.reject(new Error('No connection.')), entered],
    ['saves as it stands when the record is gone', async () => undefined, entered],
    ['keeps a field that the reply lacks', async () => ({ status: 'checked' }), { ...entered, status: 'checked' }],
  ])('%s', async (_, read, saved) => {
    expect(await freshFields(entered, held, read)).toEqual(saved);
  });

  it('sends a first value that is put back after a save without an answer', async () => {
    const first = { status: 'open', checker: '' };
    const arrived = await freshFields({ ...first, status: 'closed' }, first, async () => first);
    expect(await freshFields({ ...first }, first, async () => ({ ...arrived, checker: 'Cal' }))).toEqual({
      status: 'open',
      checker: 'Cal',
    });
  });
});
