import { html, nothing, render } from 'lit-html';
import { badge, type Tone } from '../ui/badge.ts';
import { byId } from '../ui/by-id.ts';
import { toast } from '../ui/toast.ts';
import {
  A8_EAV,
  A8_ELV,
  type BandStatus,
  type DailyFigure,
  type ExposureRow,
  figureOf,
  highestA8,
  secondsWithoutTool,
  sumOf,
  wholeDay,
} from './records.ts';

/** How the vibration screens put figures, times and news. */

export const withDecimals = (value: unknown, decimals = 2) => figureOf(value)?.toFixed(decimals) ?? '—';

/** Each screen is as exact as its reader needs: a supervisor does not count seconds, nor a single session hours. */
export function fmtDur(value: unknown, reader: 'operative' | 'supervisor' | 'session') {
  const total = figureOf(value) ?? 0;
  if (total <= 0) return reader === 'session' ? '0s' : '0m';
  const minutes = Math.floor(total / 60);
  const seconds = `${Math.round(total % 60)}s`;
  if (minutes === 0) return seconds;
  if (minutes >= 60 && reader !== 'session') return `${Math.floor(minutes / 60)}h ${minutes % 60}m`;
  return reader === 'supervisor' ? `${minutes}m` : `${minutes}m ${seconds}`;
}

/** Without a tool nothing is known of the points, which is not the same as none. */
export const fmtPoints = (points: unknown, rows: ExposureRow[]) =>
  !figureOf(points) && rows.some(secondsWithoutTool) ? '—' : withDecimals(figureOf(points) ?? 0);

/** The time itself is in the figures, its points are not. */
export function tellOfTimeWithoutTool(id: string, rows: ExposureRow[]) {
  const seconds = sumOf(rows.map(secondsWithoutTool));
  const news = html`${fmtDur(seconds, 'supervisor')} without a tool add no points yet.
    <a href="/operative/pending-tool">Pending tools</a>`;
  render(seconds > 0 ? news : nothing, byId(id));
}

/** A time as the backend keeps it, in UTC. */
export const storedTime = (time?: string | null) => (time ? String(time).replace('T', ' ').replace('Z', '') : '—');

export function verdictOn(a8: number | undefined) {
  if (a8 === undefined) return 'No A(8) estimate recorded yet.';
  if (a8 >= A8_ELV) return 'At/above ELV (action required).';
  return a8 >= A8_EAV ? 'At/above EAV (review controls).' : 'Below EAV.';
}

/** The card shows the highest site's A(8), which may be below a value that the day's sites reach together. */
export function verdictOnDay(rows: DailyFigure[]) {
  const together = wholeDay(rows).daily_a8_estimate ?? undefined;
  const verdict = verdictOn(together);
  return verdict === verdictOn(highestA8(rows))
    ? verdict
    : `All sites together: A(8) ${withDecimals(together)}. ${verdict}`;
}

export const bandTones = { green: 'good', unknown: '', amber: 'warn', red: 'bad' } as const;

export const bandBadge = (band: BandStatus) => badge(band.toUpperCase(), bandTones[band]);

/** Writes a text into its place and colours it. What is there already is left alone: some are told 25 times a second. */
export function show(id: string, text: string, tone: Tone = '') {
  const place = byId(id);
  if (place.textContent !== text) place.textContent = text;
  for (const name of ['good', 'warn', 'bad', 'blue']) place.classList.toggle(name, name === tone);
}

let removeLastToast: (() => void) | undefined;

/** The newest takes the place of the one before. */
export function say(title: string, tone?: Exclude<Tone, ''>) {
  removeLastToast?.();
  removeLastToast = toast({ title, tone });
}
