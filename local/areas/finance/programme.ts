/*
 * Reads a programme file into tasks and sorts those tasks into the three sections of a report.
 * tasksIn finds its columns by their headings and turns each date into year-month-day text;
 * sectionsOf relies on that form, since it compares days as plain text. A file is taken whole or
 * refused: one unreadable date in a named row stops it.
 */
import type { McrSections } from '../../../src/finance/records.ts';
import { refuse } from '../../area.ts';
import { isDay, oneDay, utcDayOf } from '../../days.ts';
import { csvRows, readText } from '../../reading.ts';
import { sheetRows } from './workbook.ts';

/** A job's programme: reading it from a file, and what it says about a month. */

export interface Task {
  name: string;
  location: string;
  start: string;
  finish: string;
  /** Percent, where the programme has that column. */
  progress?: number;
}

export async function tasksIn(file: File): Promise<Task[]> {
  const [headings = [], ...rows] = (await rowsOf(file)).filter((row) => row.some(Boolean));
  const column = (heading: RegExp) => headings.findIndex((text) => heading.test(text));
  // The negative lookahead passes over headings with the word "id", so that "Task ID" is not taken
  // for the name when "Task" follows it.
  const name = column(/^(?!.*\bid\b).*(task|activity|description|name)/i);
  const [location, progress] = [column(/location|area|zone/i), column(/progress|%|percent|\bcomplete\b/i)];
  const [start, finish] = [column(/start/i), column(/finish|\bend|end_/i)];
  if (name < 0 || start < 0 || finish < 0 || rows.length === 0) {
    throw refuse(
      422,
      'A programme needs tasks under the headings Task, Start and Finish, and may have Location and Progress.',
    );
  }
  // A spreadsheet keeps 40% as 0.4.
  const isFraction = /\.xlsx$/i.test(file.name) && rows.every((row) => Number(row[progress] || 0) <= 1);
  // Rows without a name go first, so that a note or subtotal without dates does not get the file
  // refused.
  return rows
    .filter((row) => row[name])
    .map((row) => ({
      name: row[name]!,
      location: row[location] || 'General',
      start: dayIn(row[start], row[name]!),
      finish: dayIn(row[finish], row[name]!),
      progress:
        progress < 0 ? undefined : Math.round((Number.parseFloat(row[progress] ?? '') || 0) * (isFraction ? 100 : 1)),
    }));
}

async function rowsOf(file: File) {
  if (/\.csv$/i.test(file.name)) return csvRows(readText(new Uint8Array(await file.arrayBuffer())));
  try {
    return sheetRows(Buffer.from(await file.arrayBuffer()));
  } catch {
    throw refuse(422, 'The local stand-in reads programmes as CSV or XLSX files only.');
  }
}

/** "2026-01-05", "5/1/2026", or the days since 1900 that a spreadsheet counts. */
function dayIn(cell = '', task: string) {
  // Day 0 is 30 December 1899, because spreadsheets count a 29 February 1900 that never was: 46027
  // gives 2026-01-05.
  if (/^\d{5}(\.\d+)?$/.test(cell)) return utcDayOf(Date.UTC(1899, 11, 30) + Number(cell) * oneDay);
  const day = cell
    .split('/')
    .reverse()
    .map((part) => part.padStart(2, '0'))
    .join('-');
  if (!isDay(day)) throw refuse(422, `"${task}" has a date that cannot be read: "${cell}"`);
  return day;
}

/** The report is written as of today, or of the month's nearest day when that lies in the past or the future. */
export function sectionsOf(tasks: Task[], month: string, today: string): Required<McrSections> {
  const first = `${month}-01`;
  // Day 0 of the following month is the last day of this one: "01" is passed as index 1, February,
  // and gives 31 January.
  const last = utcDayOf(Date.UTC(Number(month.slice(0, 4)), Number(month.slice(5)), 0));
  // Sorted as text, the middle one of the three is today held within the month: in March, a report
  // on 2026-01 is written as of 2026-01-31.
  const asOf = [first, today, last].sort()[1]!;
  const horizon = utcDayOf(Date.parse(asOf) + 28 * oneDay);
  const byLocation = (isWanted: (task: Task) => boolean) => [
    ...Map.groupBy(tasks.filter(isWanted), ({ location }) => location),
  ];
  const british = (day: string) => day.split('-').reverse().join('/');
  // A task that is under way can be both a current work and part of the look ahead. Without a
  // progress column a task can still show in the look ahead, but never as a concern, for there its
  // progress counts as 100.
  return {
    current_works: byLocation(({ start, finish }) => start <= asOf && finish >= first).map(([location, works]) => ({
      location,
      works: works.map(({ name, progress }) => (progress === undefined ? name : `${name} (${progress}% complete)`)),
    })),
    four_week_lookahead: byLocation(
      ({ start, finish, progress }) => start <= horizon && finish > asOf && progress !== 100,
    ).map(([location, ahead]) => ({
      location,
      tasks: ahead.map(({ name, start, finish }) => `${name}, ${british(start)} to ${british(finish)}`),
    })),
    concerns_issues: tasks
      .filter(({ finish, progress = 100 }) => finish < asOf && progress < 100)
      .map(({ name, location, finish, progress }) => ({
        description: `${name} (${location}) was due on ${british(finish)} and is ${progress}% complete.`,
      })),
  };
}
