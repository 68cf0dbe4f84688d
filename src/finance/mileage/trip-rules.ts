import { greatCircle } from '../../ui/position.ts';
import type { MileageTrip, TripPlace } from '../records.ts';

/** When a trip starts and stops by itself, and how far it went. No clock, storage or request in here. */

export interface TrackFix extends TripPlace {
  speed_mps: number | null;
  ts_ms: number;
}

export interface StoredMileageTrip {
  id: number | string;
  started_at?: string;
  start_location: TripPlace | null;
  auto: boolean;
  auto_miles: number;
  /** The last position that was counted for `auto_miles`. */
  last_fix: { lat: number; lng: number; ts_ms: number } | null;
}

/** A trip that has been asked for, and has no id yet. */
export type TripStart = Omit<StoredMileageTrip, 'id'> & { started_at: string };

export interface AutoState {
  /** Since when the device has been fast enough to start, or slow enough to stop. */
  candidateStartAtMs?: number;
  candidateStopAtMs?: number;
  lastFix?: TrackFix;
}

export interface Step {
  state: AutoState;
  trip?: StoredMileageTrip;
  command?: 'start' | 'stop';
}

const AUTO_START_SPEED_MPH = 12;
const AUTO_START_SUSTAIN_MS = 15_000;
const AUTO_STOP_SPEED_MPH = 3;
const AUTO_STOP_SUSTAIN_MS = 120_000;
const AUTO_MIN_POINT_INTERVAL_MS = 5000;
const longestStepMiles = 20;
const mphPerMetrePerSecond = 2.236936;

type Point = Pick<TripPlace, 'lat' | 'lng'>;

const haversineMiles = (from: Point, to: Point) => greatCircle(from, to) * 3958.7613;

function speedMphFromFix(fix: TrackFix, previous?: TrackFix) {
  if (fix.speed_mps !== null && fix.speed_mps >= 0) return fix.speed_mps * mphPerMetrePerSecond;
  if (!previous || fix.ts_ms <= previous.ts_ms) return 0;
  return (haversineMiles(previous, fix) * 3_600_000) / (fix.ts_ms - previous.ts_ms) || 0;
}

export function maybeAutoStartOrStop({ state, trip }: Step, fix: TrackFix): Step {
  const speed = speedMphFromFix(fix, state.lastFix);
  const calm = { lastFix: fix };
  if (trip && !trip.auto) return { state: calm, trip };

  if (!trip) {
    if (speed < AUTO_START_SPEED_MPH) return { state: calm };
    const { candidateStartAtMs = fix.ts_ms } = state;
    const hasHeld = fix.ts_ms - candidateStartAtMs >= AUTO_START_SUSTAIN_MS;
    return hasHeld ? { state: calm, command: 'start' } : { state: { ...calm, candidateStartAtMs } };
  }

  const driven = updateActiveAutoTripMileage(trip, fix);
  if (speed > AUTO_STOP_SPEED_MPH) return { state: calm, trip: driven };
  const { candidateStopAtMs = fix.ts_ms } = state;
  const hasHeld = fix.ts_ms - candidateStopAtMs >= AUTO_STOP_SUSTAIN_MS;
  return hasHeld
    ? { state: calm, trip: driven, command: 'stop' }
    : { state: { ...calm, candidateStopAtMs }, trip: driven };
}

function updateActiveAutoTripMileage(trip: StoredMileageTrip, { lat, lng, ts_ms }: TrackFix): StoredMileageTrip {
  const { last_fix } = trip;
  if (last_fix && ts_ms - last_fix.ts_ms < AUTO_MIN_POINT_INTERVAL_MS) return trip;
  const step = last_fix ? haversineMiles(last_fix, { lat, lng }) : 0;
  // A jump is not counted, but counting goes on from its end: else the rest of the trip would be lost too.
  const counted = step <= longestStepMiles ? step : 0;
  return { ...trip, auto_miles: (Number(trip.auto_miles) || 0) + counted, last_fix: { lat, lng, ts_ms } };
}

/** What was typed, else what was added up on the way. A locked phone misses miles: no drive is shorter than the straight line. */
export function milesOf(trip: StoredMileageTrip, end: Point | null, typed?: number): number | null {
  if (typed) return typed;
  const reached = end ?? trip.last_fix;
  const straight = trip.start_location && reached ? haversineMiles(trip.start_location, reached) : NaN;
  const miles = Math.max(trip.auto_miles || 0, straight || 0);
  return miles > 0 || (end && straight === 0) ? miles : null;
}

export const listed = (trip: StoredMileageTrip, trips: readonly MileageTrip[]) =>
  trips.find(({ id }) => String(id) === String(trip.id));

/** Trip times are UTC, whether or not the backend writes the zone. */
const utcMs = (time = '') => Date.parse(`${time.slice(0, 19).replace(' ', 'T')}Z`);

/** The open trip that began with this start, give or take the backend's clock. Others may run on another device. */
export const tripBegunBy = (start: Pick<TripStart, 'started_at'>, trips: readonly MileageTrip[]) =>
  trips.find(
    ({ started_at, stopped_at, duration_seconds }) =>
      !stopped_at && !duration_seconds && Math.abs(utcMs(started_at) - utcMs(start.started_at)) <= 60_000,
  );

export function fmtDurSeconds(value: number) {
  const seconds = Math.max(0, Math.floor(value) || 0);
  const minutes = Math.floor(seconds / 60);
  if (minutes >= 60) return `${Math.floor(minutes / 60)}h ${minutes % 60}m`;
  return minutes > 0 ? `${minutes}m` : `${seconds}s`;
}
