import { laterBy, localDay } from '../../ui/dates.ts';
import type { Point } from '../../ui/map/view.ts';
import { greatCircle } from '../../ui/position.ts';

export interface GeofenceSite extends Point {
  name: string;
  /** Metres. */
  radius: number;
}

export const SITES: GeofenceSite[] = [
  { name: 'Central Plaza Site', lat: 51.5074, lng: -0.1278, radius: 200 },
  { name: 'Riverside Development', lat: 51.505, lng: -0.09, radius: 200 },
];

export interface AttendanceRecord {
  /** The local day of the clock-in. */
  date: string;
  clockIn: string;
  clockOut: string;
  /** With two decimals. */
  hours: string;
  site: string;
}

const earthRadius = 6_371_000;
const getDistanceFromLatLonInM = (from: Point, to: Point) => greatCircle(from, to) * earthRadius;

export const checkProximity = (position: Point) =>
  SITES.find((site) => getDistanceFromLatLonInM(position, site) <= site.radius);

export const attendance = (site: string, start: Date, end: Date): AttendanceRecord => ({
  date: localDay(start),
  clockIn: start.toISOString(),
  clockOut: end.toISOString(),
  hours: ((end.getTime() - start.getTime()) / 3_600_000).toFixed(2),
  site,
});

/** The record with other times (HH:MM). An end before the start is a night shift's, on the next day. */
export function withTimes({ date, site }: AttendanceRecord, from: string, until: string) {
  const start = new Date(`${date}T${from}`);
  const lastDay = until < from ? localDay(laterBy(1, start)) : date;
  return attendance(site, start, new Date(`${lastDay}T${until}`));
}

/** The days of the month in weeks from Sunday, with gaps before the first. */
export function weeksOf(today: Date): (Date | undefined)[][] {
  const first = new Date(today.getFullYear(), today.getMonth(), 1);
  const length = new Date(today.getFullYear(), today.getMonth() + 1, 0).getDate();
  const cells = Array.from({ length: first.getDay() + length }, (_, cell) =>
    cell < first.getDay() ? undefined : laterBy(cell - first.getDay(), first),
  );
  return Array.from({ length: Math.ceil(cells.length / 7) }, (_, week) => cells.slice(week * 7, week * 7 + 7));
}
