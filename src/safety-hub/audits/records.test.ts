import { expect, test } from 'vitest';
import { dayFromToday } from '../../ui/dates.ts';
import {
  auditsMatching,
  figuresOf,
  newAudit,
  outcomesSuggestedBy,
  rebuiltActions,
  type SqeAudit,
  statusOfAudit,
} from './records.ts';

const audit = (fields: Partial<SqeAudit>) => ({ ...newAudit('Mill Lane'), ...fields });
const action = (status: string, due: string) => ({ title: 'Fix', owner: 'Supervisor', severity: 'obs', status, due });

test('a raised action keeps its edits when its check changes, and stays when the check passes', () => {
  const [raised] = rebuiltActions(audit({ checks: { s2: 'ncr', q1: 'na' } }));
  expect(raised).toMatchObject({ owner: 'Site Manager', due: dayFromToday(2), severity: 'ncr' });
  const actions = [{ ...raised!, owner: 'Ann', status: 'closed' }];
  expect(rebuiltActions(audit({ actions, checks: { s1: 'obs', s2: 'obs' } }))).toMatchObject([
    { ...actions[0], severity: 'obs' },
    { due: dayFromToday(5) },
  ]);
  expect(rebuiltActions(audit({ actions, checks: { s2: 'pass' } }))).toEqual(actions);
});

test.each([
  [[], 'closed'],
  [[action('closed', '2020-01-01')], 'closed'],
  [[action('open', dayFromToday()), action('open', '')], 'open'],
  [[action('open', dayFromToday(-1))], 'overdue'],
])('the status follows from the actions: %j is %s', (actions, status) => {
  expect(statusOfAudit(audit({ actions }))).toBe(status);
});

test('keywords in the notes score their checks', () => {
  expect(outcomesSuggestedBy('EDGE of the trench, no eye protection')).toEqual({ s2: 'ncr', s1: 'obs' });
  expect(outcomesSuggestedBy('Skip full, old drawing')).toEqual({ e2: 'obs', q3: 'obs' });
});

test('a nonconformance counts as a check and as an action; an untouched check is no pass', () => {
  const scored = audit({ checks: { s2: 'ncr', s3: 'pass' } });
  expect(figuresOf([{ ...scored, actions: rebuiltActions(scored) }])).toEqual({ open: 1, overdue: 0, pass: 1, ncr: 2 });
});

test.each([
  [{ search: ' SUPERVISOR ' }, 1],
  [{ search: 'combined' }, 0],
  [{ status: 'open' }, 0],
  [{ status: 'overdue', site: 'Mill Lane', type: 'combined' }, 1],
])('the filters %j find %i', (filters, count) => {
  const audits = [audit({ actions: [action('open', '2020-01-01')] })];
  expect(auditsMatching(audits, { search: '', site: 'all', type: 'all', status: 'all', ...filters })).toHaveLength(
    count,
  );
});
