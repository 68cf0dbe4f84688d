/*
 * Turns three kinds of record into one shape, filters them by site and words, sorts them newest
 * first, cuts the list to its length and drops the fields used only for filtering. The cut comes
 * last, so older matches can still fill the list.
 */
import type { DemoRecords } from './demo-records.ts';

/** The latest forms, tasks and plant defects in one list. */

export interface FeedItem {
  when: string;
  title: string;
  meta: string;
}

const longestFeed = 12;

export function feedOf({ forms, tasks, plant }: DemoRecords, site: string, search: string): FeedItem[] {
  // Blank input becomes '', which every text includes, so nothing is filtered out.
  const words = search.trim().toLowerCase();
  const items = [
    ...forms.map((form) => ({
      site: form.site,
      searched: [form.title, form.site, form.status, form.type],
      when: form.updatedAt || form.createdAt || '',
      title: `Form: ${form.title || 'Untitled'}`,
      meta: [form.site, form.status, form.type, due(form)],
    })),
    ...tasks.map((task) => ({
      site: task.site,
      searched: [task.title, task.site, task.status, task.ownerRole],
      when: task.createdAt ?? '',
      title: `Task: ${task.title ?? ''}`,
      meta: [task.site, task.status, `Owner role: ${task.ownerRole ?? ''}`, due(task)],
    })),
    ...plant.map((defect) => ({
      site: defect.site,
      searched: [defect.plantNo, defect.site, defect.status, defect.defect],
      when: defect.createdAt ?? '',
      title: `Plant: ${defect.plantNo ?? ''} defect`,
      meta: [defect.site, defect.status, due(defect)],
    })),
  ];
  return items
    .filter((item) => site === 'all' || item.site === site)
    .filter(({ searched }) => searched.join(' ').toLowerCase().includes(words))
    .sort((one, other) => timeOf(other.when) - timeOf(one.when))
    .slice(0, longestFeed)
    .map(({ when, title, meta }) => ({ when, title, meta: meta.join(' | ') }));
}

/**
 * A missing or empty date gives 'Due: -'.
 */
const due = (record: { due?: string }) => `Due: ${record.due || '-'}`;
/**
 * A missing or unreadable date parses to NaN, which would upset the sort's subtraction. As 0 it
 * counts as the start of 1970 and sinks below recent items.
 */
const timeOf = (when: string) => Date.parse(when) || 0;
