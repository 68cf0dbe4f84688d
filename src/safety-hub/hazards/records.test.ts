import { expect, test } from 'vitest';
import { countOpenActions, hazardFields, needsAction } from './records.ts';

test.each([
  [{ risk_badge: { label: 'HIGH' } }, true],
  [{ due_badge: { tone: 'BAD' } }, true],
  [{ due_badge: { tone: 'bad' }, status: 'Closed' }, false],
  [{ risk_badge: { label: 'Medium', tone: 'bad' } }, false],
])('%j needs action: %s', (hazard, isNeeded) => expect(needsAction({ id: 'H', ...hazard })).toBe(isNeeded));

test('only open actions raised from a hazard count against it', () => {
  const from = (source_type: string, status: string) => ({ id: 'A', source_id: 'H', source_type, status });
  const actions = [
    from('HAZARD', 'open'),
    from('hazard', 'in_progress'),
    from('hazard', 'closed'),
    from('audit', 'open'),
  ];
  expect([...countOpenActions(actions)]).toEqual([['H', 2]]);
});

test('a badge that is no rating leaves the risk as the record holds it', () => {
  expect(hazardFields({ id: 'H', risk_badge: { label: 'Very high' }, risk_rating: 'Severe' }).risk_rating).toBe(
    'Severe',
  );
});
