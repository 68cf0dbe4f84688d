import { asText, firstText } from '../runtime/text.ts';

/** Tools, sessions and days of hand-arm vibration, as the screens and the backend exchange them. */

/** The exposure action and limit values of a day: as A(8) in m/s², and on the points scale. */
export const A8_EAV = 2.5;
export const A8_ELV = 5;
export const POINTS_EAV = 100;
export const POINTS_ELV = 400;

export interface ToolProfile {
  id: number;
  name?: string;
  category?: string;
  default_vibration_ms2?: number | null;
  /** To the site that was asked about. */
  assigned?: boolean;
  /** Older rows, and the built-in ones, have these in place of name, category and magnitude. */
  toolName?: string;
  havsClass?: string;
  vibrationMs2?: number;
}

export type ToolSource =
  'manual' | 'manual_override' | 'last_used_unconfirmed' | 'auto_detect' | 'auto_suggest' | 'skipped';

export interface ToolAssignment {
  company_id: string;
  tool_id: number | null;
  tool_source: ToolSource;
  tool_confidence: number;
  vibration_ms2?: number | null;
}

export interface ToolSuggestion {
  tool?: string;
  confidence?: number;
}

export interface ToolGuess {
  category: string;
  confidence: number;
  reason: string;
  /** Null when the site's allowed tools are not known. */
  approved: boolean | null;
  tool_id: number | null;
  tool_name: string | null;
}

export interface SessionStats {
  median_rms_mg: number | null;
  p95_rms_mg: number | null;
  burstiness: number | null;
}

export type FinalisingReason = 'disconnect' | 'manual disconnect' | 'stop stream';

/** A tool has started or stopped. An OFF event is complete on its own, whether or not its ON event arrived. */
export interface WearableEvent {
  event_type: 'havs_state';
  state: 'ON' | 'OFF';
  observed_at: string;
  start_ts: string;
  end_ts?: string;
  duration_seconds?: number;
  dyn_rms_mg: number;
  /** The same in m/s². */
  intensity: number;
  session_stats?: SessionStats;
  needs_tool_confirm: boolean;
  tool_guess?: ToolGuess | null;
  reason?: FinalisingReason;
  company_id: string;
  operative_email: string | null;
  tool_id: number | null;
  tool_source: ToolSource | null;
  tool_confidence: null;
  site_pk: number | null;
  device_identifier: string | null;
  vibration_ms2: number | null;
  source: 'watch_connect';
}

export interface WearableSession {
  id: number;
  device_identifier: string | null;
  operative_email: string | null;
  site_pk: number | null;
  start_ts: string;
  end_ts: string | null;
  duration_seconds: number | null;
  status: string;
  tool_id: number | null;
  tool_source?: ToolSource | null;
  tool_suggestions?: ToolSuggestion[];
  session_stats?: SessionStats | null;
}

/** A sensor that is mounted on a tool. */
export interface WearableMapping {
  device_identifier: string;
  tool_id: number;
  tool_name?: string;
  active?: boolean;
  created_at?: string;
}

/** From best to worst. Work with a tool that nobody has named may have been harmful, so its day is not known to be green. */
export const bands = ['green', 'unknown', 'amber', 'red'] as const;
export type BandStatus = (typeof bands)[number];

interface OnSite {
  site_id?: string;
  site_name?: string;
  total_seconds?: number;
  /** The part of them that gives no points, because its tool is not known. */
  seconds_without_tool?: number;
  band_status?: string;
}

export interface DailyFigure {
  daily_points?: number | null;
  daily_a8_estimate?: number | null;
}

/** One operative on one site and one day. */
export interface DailyExposureRow extends OnSite, DailyFigure {
  work_date: string;
  operative_email?: string | null;
}

export interface SiteExposureRow extends OnSite {
  operatives?: number;
  total_points?: number;
  max_a8?: number | null;
}

export type ExposureRow = OnSite & Partial<DailyExposureRow & SiteExposureRow>;

/** Where the backend does not say it, time that has given no points at all. */
export function secondsWithoutTool(row: ExposureRow): number {
  const figures = [row.daily_points, row.daily_a8_estimate, row.total_points, row.max_a8];
  return figureOf(row.seconds_without_tool) ?? (figures.some(figureOf) ? 0 : (figureOf(row.total_seconds) ?? 0));
}

export function bandOf(row: ExposureRow): BandStatus {
  const band = bands.find((known) => known === asText(row.band_status).toLowerCase()) ?? 'green';
  return band === 'green' && secondsWithoutTool(row) > 0 ? 'unknown' : band;
}

export const worstBand = (rows: ExposureRow[]) => bands[Math.max(0, ...rows.map((row) => bands.indexOf(bandOf(row))))]!;

export const siteOf = (row: OnSite) => firstText(row.site_name, row.site_id);

/** A figure that is missing is not 0. */
export function figureOf(value: unknown): number | undefined {
  const figure = Number(asText(value) || NaN);
  return Number.isFinite(figure) ? figure : undefined;
}

const knownOf = (values: unknown[]) => values.flatMap((value) => figureOf(value) ?? []);

export const sumOf = (values: unknown[]) => knownOf(values).reduce((sum, figure) => sum + figure, 0);

export function highestA8(rows: DailyFigure[]) {
  const known = knownOf(rows.map((row) => row.daily_a8_estimate));
  return known.length > 0 ? Math.max(...known) : undefined;
}

/** The hands do not know on which site they worked: points add up, and A(8) values as the root of their squares. */
export function wholeDay(rows: DailyFigure[]): DailyFigure {
  const points = knownOf(rows.map((row) => row.daily_points));
  const estimates = knownOf(rows.map((row) => row.daily_a8_estimate));
  return {
    daily_points: points.length > 0 ? sumOf(points) : null,
    daily_a8_estimate: estimates.length > 0 ? Math.hypot(...estimates) : null,
  };
}
