import { asText } from '../runtime/text.ts';

export const twoDigits = (number: number) => String(number).padStart(2, '0');

/** The day as it is on this device, as date fields and records write it: "2025-01-05". */
export const localDay = (day: Date) =>
  `${day.getFullYear()}-${twoDigits(day.getMonth() + 1)}-${twoDigits(day.getDate())}`;

export const todayLocalISODate = () => localDay(new Date());
export const utcDay = (now: Date) => now.toISOString().slice(0, 10);
export const dayFromToday = (days = 0) => utcDay(new Date(Date.now() + days * 86_400_000));
export const localTime = (now: Date) => `${twoDigits(now.getHours())}:${twoDigits(now.getMinutes())}`;

export const laterBy = (days: number, day: Date) => new Date(day.getFullYear(), day.getMonth(), day.getDate() + days);

export const isDayOnly = (value: unknown) => /^\d{4}-\d\d-\d\d$/.test(asText(value));

/** Undefined for what is no date. A day without a time is that day on this device, not midnight in Greenwich. */
export function readDate(value: unknown): Date | undefined {
  const text = asText(value);
  const date =
    value instanceof Date || typeof value === 'number'
      ? new Date(value)
      : new Date(isDayOnly(text) ? `${text}T00:00` : text);
  const isMadeUp = isDayOnly(text) && localDay(date) !== text;
  return Number.isNaN(date.getTime()) || isMadeUp ? undefined : date;
}

/** Whole calendar days from one day to another, also across a change of the clocks. */
export const daysBetween = (from: Date, to: Date) =>
  Math.round((laterBy(0, to).getTime() - laterBy(0, from).getTime()) / 86_400_000);

/** "05/01/2025". What is no date is shown as it came. */
export const formatDay = (value: unknown, missing = '—') =>
  readDate(value)?.toLocaleDateString('en-GB') ?? (asText(value) || missing);

export const timeOfDay = (time: Date) => time.toLocaleTimeString([], { hour: '2-digit', minute: '2-digit' });

const timeForm = { year: 'numeric', month: '2-digit', day: '2-digit', hour: '2-digit', minute: '2-digit' } as const;

/** Making a format takes longer than drawing a row of a table. */
let dayAndTime: Intl.DateTimeFormat | undefined;

/** Day and time; a day alone stays a day. What is no date is shown as it came. */
export function fmtIso(text: unknown, missing = '-'): string {
  const date = readDate(text);
  if (!date) return asText(text) || missing;
  if (isDayOnly(text)) return date.toLocaleString([], { ...timeForm, hour: undefined, minute: undefined });
  return (dayAndTime ??= new Intl.DateTimeFormat([], timeForm)).format(date);
}
