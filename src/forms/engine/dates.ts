import { laterBy, localDay, localTime, utcDay } from '../../ui/dates.ts';

/** The days and times that forms start with. Days that say when a record was made follow UTC, week days the device. */

export const utcDayLocalTime = (now: Date) => `${utcDay(now)} ${localTime(now)}`;
export const autoTimeLine = (now: Date) => `Auto time: ${now.toLocaleTimeString()}`;

/** Today, when it is a Sunday. */
export const comingSunday = (now: Date) => localDay(laterBy((7 - now.getDay()) % 7, now));
export const thisMonday = (now: Date) => localDay(laterBy(-((now.getDay() + 6) % 7), now));

/** The seven local days that end with the given one ("YYYY-MM-DD"). */
export function weekEndingOn(day: string): Date[] {
  const [year = 0, month = 1, date = 1] = day.split('-').map(Number);
  return [...Array(7).keys()].map((index) => new Date(year, month - 1, date - 6 + index));
}
