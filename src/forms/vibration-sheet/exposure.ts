import { A8_EAV, A8_ELV } from '../../havs/records.ts';
import { twoDigits } from '../../ui/dates.ts';

/**
 * Daily hand-arm vibration exposure of one tool use. People decide by these figures when to put a tool down:
 * A(8) = a × √(T / 8), with a the tool's vibration magnitude in m/s² and T the trigger time in hours.
 */

const referenceMinutes = 8 * 60;
const earlyWarning = 75;

export type ExposureState = 'ok' | 'warn' | 'bad';

export const exposureLabels: Record<ExposureState, string> = { ok: 'OK', warn: 'EAV/Monitor', bad: 'ELV/STOP' };

export interface Exposure {
  state: ExposureState;
  text: string;
  /** Empty while the tool's magnitude is not known. */
  eavLimit: string;
  elvLimit: string;
}

/** Trigger minutes at which a tool of that magnitude reaches the threshold. */
const calcLimitMinutes = (threshold: number, magnitude: number): number | null =>
  magnitude > 0 ? (threshold / magnitude) ** 2 * referenceMinutes : null;

const calcA8 = (magnitude: number, minutes: number): number | null =>
  magnitude > 0 ? magnitude * Math.sqrt((minutes || 0) / referenceMinutes) : null;

export function minutesToHM(minutes: number): string {
  const whole = Math.max(0, Math.round(minutes));
  if (whole < 60) return `${whole} mins`;
  return `${Math.floor(whole / 60)}h ${twoDigits(whole % 60)}m`;
}

/** Binary fractions turn 24.5 into 24.499…: it must still round upward, and 100 must still be at the threshold. */
const exact = (figure: number) => Number(figure.toPrecision(12));

/** How much of the threshold's time has been used. */
const percentageOf = (threshold: number, magnitude: number, minutes: number) =>
  exact((magnitude ** 2 * minutes * 100) / (threshold ** 2 * referenceMinutes));

const twoDecimals = (figure: number) => (Math.round(exact(figure * 100)) / 100).toFixed(2);

export function exposureOf(magnitude: number, minutes: number): Exposure {
  const eavMinutes = calcLimitMinutes(A8_EAV, magnitude);
  const elvMinutes = calcLimitMinutes(A8_ELV, magnitude);
  if (eavMinutes === null || elvMinutes === null) {
    return { state: 'warn', text: 'Enter magnitude (m/s²).', eavLimit: '', elvLimit: '' };
  }
  const used = Math.max(0, minutes || 0);
  return { ...verdict(magnitude, used), eavLimit: minutesToHM(eavMinutes), elvLimit: minutesToHM(elvMinutes) };
}

function verdict(magnitude: number, minutes: number): Pick<Exposure, 'state' | 'text'> {
  const ofEav = percentageOf(A8_EAV, magnitude, minutes);
  const ofElv = percentageOf(A8_ELV, magnitude, minutes);
  const eav = `${Math.round(ofEav)}% EAV`;
  const a8 = `A(8) ≈ ${twoDecimals(calcA8(magnitude, minutes) ?? 0)} m/s²`;

  if (ofElv >= 100) return { state: 'bad', text: `OVER ELV (${Math.round(ofElv)}% ELV). STOP / ROTATE. | ${a8}` };
  if (ofEav >= 100) return { state: 'warn', text: `Over EAV (${eav}). Controls / rotate. | ${a8}` };
  if (ofEav >= earlyWarning) return { state: 'warn', text: `Approaching EAV (${eav}). Monitor. | ${a8}` };
  return { state: 'ok', text: `Under limits (${ofEav === 0 ? '?% EAV' : eav}). | ${a8}` };
}
