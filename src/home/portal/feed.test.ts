/*
 * Checks the feed's order, filters, small print and length against records with fixed times, and
 * that the counters work from the records and not from the narrowed feed.
 */
import { expect, test } from 'vitest';
import { countDemoRecords, type DemoRecords } from './demo-records.ts';
import { feedOf } from './feed.ts';

/**
 * Minute 5 becomes 10:05; the padding keeps the time in a form that Date.parse reads, and minutes
 * have to stay below 60.
 */
const at = (minute: number) => `2026-03-01T10:${String(minute).padStart(2, '0')}:00Z`;
const records: DemoRecords = {
  forms: [
    { site: 'Mill Lane', status: 'pending', type: 'hse', updatedAt: at(5), createdAt: at(1) },
    { site: 'Harbour Road', status: 'draft', title: 'Handover', due: '2026-03-04', createdAt: at(2) },
  ],
  tasks: [{ site: 'Mill Lane', title: 'Barrier', ownerRole: 'Site Manager', priority: 'urgent', createdAt: at(3) }],
  plant: [{ site: 'Mill Lane', plantNo: 'EXC-014', status: 'open', createdAt: at(4) }],
};
const titles = (site: string, search = '') => feedOf(records, site, search).map(({ title }) => title);

test('the newest comes first, by its last change', () => {
  // The untitled form was created at minute 1 but changed at minute 5, so it leads; the others
  // follow at 4, 3 and 2.
  expect(titles('all')).toEqual(['Form: Untitled', 'Plant: EXC-014 defect', 'Task: Barrier', 'Form: Handover']);
});

test('site and search narrow the feed, not the counters', () => {
  expect(titles('Harbour Road')).toEqual(['Form: Handover']);
  expect(titles('all', ' exc-014 ')).toEqual(['Plant: EXC-014 defect']);
  // The word stands only in the task's priority, which the search does not look at.
  expect(titles('all', 'urgent')).toEqual([]);
  // The task has no status, so it is not counted as open.
  expect(countDemoRecords(records)).toEqual({ drafts: 1, pendingSignatures: 1, openTasks: 0, plantDefects: 1 });
});

test('the small print names what is known and no more than twelve items show', () => {
  // The form has no type, which leaves an empty part between two bars.
  expect(feedOf(records, 'Harbour Road', '')[0]?.meta).toBe('Harbour Road | draft |  | Due: 2026-03-04');
  const many = {
    ...records,
    forms: Array.from({ length: 20 }, (_, minute) => ({ title: `${minute}`, createdAt: at(minute) })),
  };
  const feed = feedOf(many, 'all', '');
  expect([feed.length, feed[0]?.title]).toEqual([12, 'Form: 19']);
});
