import { A8_EAV, A8_ELV } from '../../havs/records.ts';
import { twoDigits } from '../../ui/dates.ts';

/**
 * Daily hand-arm vibration exposure, of one tool use and of all that a person has made. People decide by these figures when to put a tool down:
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

/** Rounded down: nobody may be told of a minute in which the limit has already passed. */
export function minutesToHM(minutes: number): string {
  const whole = Math.max(0, Math.floor(exact(minutes)));
  if (whole < 60) return `${whole} mins`;
  return `${Math.floor(whole / 60)}h ${twoDigits(whole % 60)}m`;
}

/** Binary fractions turn 24.5 into 24.499…: it must still round upward, and 100 must still be at the threshold. */
const exact = (figure: number) => Number(figure.toPrecision(12));

export interface ToolTime {
  magnitude: number;
  minutes: number;
}

/** What several tools do to a hand adds up in squares. */
const doseOf = (uses: readonly ToolTime[]) =>
  uses.reduce((sum, { magnitude, minutes }) => sum + Math.max(0, magnitude) ** 2 * Math.max(0, minutes || 0), 0);

/** How much of the threshold's dose has been taken. */
const percentageOf = (threshold: number, dose: number) => exact((dose * 100) / (threshold ** 2 * referenceMinutes));

const twoDecimals = (figure: number) => (Math.round(exact(figure * 100)) / 100).toFixed(2);
const calcA8 = (dose: number) => `A(8) ≈ ${twoDecimals(Math.sqrt(dose / referenceMinutes))} m/s²`;

export function exposureOf(magnitude: number, minutes: number): Exposure {
  const eavMinutes = calcLimitMinutes(A8_EAV, magnitude);
  const elvMinutes = calcLimitMinutes(A8_ELV, magnitude);
  if (eavMinutes === null || elvMinutes === null) {
    return { state: 'warn', text: 'Enter magnitude (m/s²).', eavLimit: '', elvLimit: '' };
  }
  const dose = doseOf([{ magnitude, minutes }]);
  const { state, text } = verdict(dose);
  return {
    state,
    text: `${text} | ${calcA8(dose)}`,
    eavLimit: minutesToHM(eavMinutes),
    elvLimit: minutesToHM(elvMinutes),
  };
}

/** The limits hold for all that one person has worked with on the day. */
export function exposureTogether(uses: readonly ToolTime[]): Pick<Exposure, 'state' | 'text'> {
  const dose = doseOf(uses);
  const { state, text } = verdict(dose);
  const isPartUnknown = uses.some(({ magnitude, minutes }) => minutes > 0 && !(magnitude > 0));
  if (isPartUnknown && state === 'ok') {
    return { state: 'warn', text: 'All tools together: not known until each has its magnitude (m/s²).' };
  }
  return { state, text: `All tools together: ${calcA8(dose)}. ${text}` };
}

function verdict(dose: number): Pick<Exposure, 'state' | 'text'> {
  const ofEav = percentageOf(A8_EAV, dose);
  const ofElv = percentageOf(A8_ELV, dose);
  const eav = `${Math.round(ofEav)}% EAV`;

  if (ofElv >= 100) return { state: 'bad', text: `OVER ELV (${Math.round(ofElv)}% ELV). STOP / ROTATE.` };
  if (ofEav >= 100) return { state: 'warn', text: `Over EAV (${eav}). Controls / rotate.` };
  if (ofEav >= earlyWarning) return { state: 'warn', text: `Approaching EAV (${eav}). Monitor.` };
  return { state: 'ok', text: `Under limits (${ofEav === 0 ? '?% EAV' : eav}).` };
}
