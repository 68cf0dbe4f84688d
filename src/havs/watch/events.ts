import {
  figureOf,
  type FinalisingReason,
  type SessionStats,
  type ToolGuess,
  type ToolSource,
  type WearableEvent,
} from '../records.ts';

/** The events of a session. Each is built whole at its moment, so nothing that is chosen later can change it. */

export interface Session {
  start: number;
  /** Empty while nobody has been named. */
  wearer: string;
  guess: ToolGuess | null;
  /** The latest values of the detection metric. */
  metrics: number[];
  /** Known once the backend has answered this session's ON event. */
  backendId?: number;
}

/** Who works where with what, at the moment of an event. */
export interface Circumstances {
  now: number;
  company: string;
  email: string;
  site: string;
  device: string | null;
  dynRmsMg: number;
  tool?: { id: number; source: ToolSource; magnitude: number | null };
}

const gravity = 9.80665;
const iso = (time: number) => new Date(time).toISOString();

export function sessionStats(metrics: number[]): SessionStats {
  const sorted = metrics.filter(Number.isFinite).sort((one, other) => one - other);
  const n = sorted.length;
  if (n === 0) return { median_rms_mg: null, p95_rms_mg: null, burstiness: null };
  const median = (sorted[(n - 1) >> 1]! + sorted[n >> 1]!) / 2;
  const p95 = sorted[Math.floor(n * 0.95)]!;
  return { median_rms_mg: median, p95_rms_mg: p95, burstiness: median > 0 ? p95 / median : null };
}

const eventOf = (state: WearableEvent['state'], { start, wearer }: Session, at: Circumstances): WearableEvent => ({
  event_type: 'havs_state',
  state,
  observed_at: iso(at.now),
  start_ts: iso(start),
  ...(state === 'OFF' && { end_ts: iso(at.now), duration_seconds: Math.max(0, Math.round((at.now - start) / 1000)) }),
  dyn_rms_mg: at.dynRmsMg,
  intensity: (at.dynRmsMg * gravity) / 1000,
  needs_tool_confirm: !at.tool || (state === 'ON' && at.tool.source === 'last_used_unconfirmed'),
  company_id: at.company,
  operative_email: wearer || at.email || null,
  tool_id: at.tool?.id ?? null,
  tool_source: at.tool?.source ?? null,
  tool_confidence: null,
  site_pk: figureOf(at.site) ?? null,
  device_identifier: at.device,
  vibration_ms2: at.tool?.magnitude ?? null,
  source: 'watch_connect',
});

export const onEvent = (session: Session, at: Circumstances): WearableEvent => ({
  ...eventOf('ON', session, { ...at, now: session.start }),
  tool_guess: session.guess,
});

export const offEvent = (session: Session, at: Circumstances): WearableEvent => ({
  ...eventOf('OFF', session, at),
  session_stats: sessionStats(session.metrics),
  tool_guess: session.guess,
});

/** Closes a session whose tool was not felt to stop. */
export const finalisingEvent = (session: Session, at: Circumstances, reason: FinalisingReason): WearableEvent => ({
  ...eventOf('OFF', session, at),
  reason,
});
