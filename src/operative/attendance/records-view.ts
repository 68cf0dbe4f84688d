/*
 * Turns attendance records into two lit-html templates, a table with an edit button on each row
 * and a calendar of the current month. Nothing is stored or rendered here: the caller passes the
 * records in, puts the templates on the page and calls again after a change. Both views rely on
 * the records' own `date` and `hours` strings.
 */
import { html, nothing } from 'lit-html';
import { localDay, localTime, readDate } from '../../ui/dates.ts';
import { emptyList } from '../../ui/list-card.ts';
import { headline, recordTable } from '../../ui/table.ts';
import { type AttendanceRecord, weeksOf } from './hours.ts';

/**
 * A moment that `readDate` cannot read gives an empty text, which also leaves the edit form's
 * field blank.
 */
export function clockTime(moment: string) {
  const time = readDate(moment);
  return time ? localTime(time) : '';
}

export const attendanceTable = (rows: AttendanceRecord[], edit: (record: AttendanceRecord) => unknown) =>
  rows.length === 0
    ? emptyList('No attendance records yet')
    : recordTable({
        label: 'Recent Attendance',
        rows,
        columns: [
          { heading: 'Date', cell: ({ date, site }) => headline(date, site) },
          { heading: 'Clock In', cell: ({ clockIn }) => clockTime(clockIn) },
          { heading: 'Clock Out', cell: ({ clockOut }) => clockTime(clockOut) },
          { heading: 'Hours', cell: ({ hours }) => `${hours}h`, is: 'number' },
          {
            heading: 'Edit',
            cell: (record) => html`<button class="bv-btn small" @click=${() => edit(record)}>Edit</button>`,
            is: 'actions',
          },
        ],
      });

export function calendar(records: AttendanceRecord[], today: Date) {
  const cell = (day?: Date) => {
    // Undefined for the gaps before the first of the month; the check of `day` below keeps those
    // cells blank.
    const date = day && localDay(day);
    const shifts = records.filter((record) => record.date === date);
    // New shifts are put at the front of the stored list, so the last match was added first.
    const oldest = shifts.at(-1);
    // Hours are text: '7.50' and '1.25' add up to 8.75, and unreadable ones count as 0.
    const total = shifts.reduce((sum, { hours }) => sum + (Number(hours) || 0), 0);
    return day && oldest
      ? html`<td class="good" title="${oldest.site}: ${oldest.hours}h">
          ${day.getDate()}<small>${total.toFixed(2)}h</small>
        </td>`
      : html`<td>${day?.getDate() ?? nothing}</td>`;
  };
  return html`<table class="calendar">
    <caption>
      ${today.toLocaleDateString('en-GB', { month: 'long', year: 'numeric' })}
    </caption>
    <tr>
      ${['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'].map((name) => html`<th class="bv-meta" scope="col">${name}</th>`)}
    </tr>
    ${weeksOf(today).map(
      (week) =>
        html`<tr>
          ${week.map(cell)}
        </tr>`,
    )}
  </table>`;
}
