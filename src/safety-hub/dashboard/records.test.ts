import { expect, test } from 'vitest';
import { counters, fmtDate, iconForType, severityStyles, typeIcons } from './records.ts';

test.each([
  ['2026-01-14', '2026-01-14'],
  ['2026-01-14T23:30:00-02:00', '2026-01-15'],
  ['Area 3', 'Area 3'],
  ['2026-13-45T00:00', '2026-13-45T00:00'],
  [undefined, ''],
])('the date %s is shown as "%s"', (text, shown) => expect(fmtDate(text)).toBe(shown));

test('severities and types are read in any case', () => {
  expect(['Critical', 'HIGH', 'medium', 'urgent'].map((severity) => severityStyles(severity).label)).toEqual([
    'High',
    'High',
    'Med',
    'Low',
  ]);
  expect(['Temporary RAMS', 'Permit'].map(iconForType)).toEqual([typeIcons.rams, typeIcons['']]);
});

test('counters add texts as numbers, and count only exact types as gaps', () => {
  const documents = [{ pending_signatures: '2' }, { pending_signatures: 1, review_due: true }, {}];
  const alerts = [{ type: 'Quality' }, { type: 'ISO evidence' }];
  expect(counters({ documents, alerts, feed: [] })).toEqual({ documents: 3, signatures: 3, reviews: 1, gaps: 1 });
});
