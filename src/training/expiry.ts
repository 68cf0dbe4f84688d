import { asText } from '../runtime/text.ts';
import { daysBetween, localDay, readDate } from '../ui/dates.ts';

export type ExpiryStatus = 'good' | 'warn' | 'bad' | 'na';

const WARNING_DAYS = 30;

/** Only what begins YYYY-MM-DD is a date here: a browser also finds one in "level 2099", and that card would be green. */
export function expiryStatus(expiry: unknown, today = new Date()): ExpiryStatus {
  const day = /^\d{4}-\d\d-\d\d/.exec(asText(expiry))?.[0];
  const end = readDate(day) && readDate(expiry);
  if (!end) return 'na';
  const days = daysBetween(today, end);
  if (days < 0) return 'bad';
  return days <= WARNING_DAYS ? 'warn' : 'good';
}

/** A 29 February that the year lacks becomes the 28th. */
export function yearsLater(years: number, day = new Date()) {
  const later = new Date(day.getFullYear() + years, day.getMonth(), day.getDate());
  if (later.getMonth() !== day.getMonth()) later.setDate(0);
  return localDay(later);
}
