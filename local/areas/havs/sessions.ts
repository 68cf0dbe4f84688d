import { figureOf, type SessionStats, type ToolSuggestion, wholeDay } from '../../../src/havs/records.ts';
import { asText } from '../../../src/runtime/text.ts';
import { area, found, refuse } from '../../area.ts';
import { localDayOf, toTheSecond } from '../../days.ts';
import type { Saved } from '../../store.ts';
import { sitesOf } from '../sites/records.ts';
import { type AskedByWearer, forWearers, operativeMeant } from './callers.ts';
import { dailyRows } from './days.ts';
import { type Session, toolsOf, wearableMappings, wearableSessions } from './records.ts';

/** Events from the wrist become sessions. Events may come twice, late or in the wrong order. */

const refusal = (status: number, message: string) => refuse(status, message, { message });

function timeIn(body: Record<string, unknown>, field: string) {
  const time = new Date(asText(body[field]));
  if (Number.isNaN(time.getTime())) throw refusal(400, `${field} must be a time`);
  return time.toISOString();
}

/** In place of a trained model: bands of the session's median. */
export function suggestionsFor(stats?: SessionStats | null): ToolSuggestion[] {
  const median = figureOf(stats?.median_rms_mg) ?? 0;
  const hint = (kind: string, confidence: number) => ({ tool: `${kind} (stand-in)`, confidence });
  if (median >= 85) return [hint('breaker', median >= 100 ? 0.9 : 0.7), hint('grinder', 0.1)];
  if (median >= 45) return [hint('grinder', 0.7), hint('saw', 0.2), hint('drill', 0.1)];
  return median >= 20 ? [hint('drill', 0.6), hint('saw', 0.3)] : [];
}

/** The tool that the request names, else the one on which the reporting sensor is mounted. */
function toolNamed(asked: AskedByWearer) {
  const { tool_id, tool_source = null, vibration_ms2, device_identifier } = asked.body;
  const sensor = { device_identifier: asText(device_identifier).toUpperCase(), active: true };
  const id = figureOf(tool_id) ?? wearableMappings(asked).first(sensor)?.tool_id ?? null;
  const magnitude = id === null ? null : (toolsOf(asked).get(id)?.vibration_ms2 ?? figureOf(vibration_ms2) ?? null);
  return { tool_id: id, tool_source, vibration_ms2: magnitude };
}

function endIn(body: AskedByWearer['body'], start_ts: string) {
  const end_ts = timeIn(body, 'end_ts');
  const duration_seconds = Math.max(0, Math.round((Date.parse(end_ts) - Date.parse(start_ts)) / 1000));
  const session_stats = body.session_stats ?? null;
  const tool_suggestions = suggestionsFor(session_stats);
  return { status: 'closed' as const, end_ts, duration_seconds, session_stats, tool_suggestions };
}

function takeEvent(asked: AskedByWearer): Saved<Session> {
  const { body } = asked;
  if (body?.event_type !== 'havs_state' || !['ON', 'OFF'].includes(body.state)) throw refusal(400, 'Unknown event');
  const identity = { operative_email: operativeMeant(asked, body.operative_email), start_ts: timeIn(body, 'start_ts') };
  const end = body.state === 'OFF' ? endIn(body, identity.start_ts) : undefined;
  const sessions = wearableSessions(asked);
  const known = sessions.first(identity);
  if (known && !end) return known;
  // A phone that seemed dead may tell later that the work went on. The tool has been settled by then.
  if (known?.end_ts) return end!.end_ts > known.end_ts ? sessions.change(known.id, end!)! : known;

  const tool = toolNamed(asked);
  const session: Session = {
    ...identity,
    ...tool,
    device_identifier: asText(body.device_identifier) || null,
    site_pk: sitesOf(asked).get(body.site_pk)?.id ?? null,
    needs_tool_confirm: tool.vibration_ms2 === null,
    status: 'open',
    end_ts: null,
    duration_seconds: null,
    ...end,
  };
  return known ? sessions.change(known.id, session)! : sessions.add(session);
}

function assignTool(asked: AskedByWearer): Saved<Session> {
  const session = found(wearableSessions(asked).get(asked.params.id!), 'Session');
  operativeMeant(asked, session.operative_email ?? 'nobody');
  const tool = toolNamed(asked);
  if (tool.tool_source !== 'skipped' && tool.vibration_ms2 === null) {
    throw refusal(422, 'This tool’s vibration magnitude is not known, so it would give no exposure');
  }
  return wearableSessions(asked).change(session.id, { ...tool, needs_tool_confirm: false })!;
}

function replyAbout(asked: AskedByWearer, { id, start_ts, operative_email, tool_suggestions }: Saved<Session>) {
  const rows = dailyRows(asked, localDayOf(start_ts)).filter((row) => row.operative_email === operative_email);
  const derived_exposure = rows.length > 0 ? { daily: wholeDay(rows) } : undefined;
  return { success: true, session: { id }, tool_suggestions, derived_exposure };
}

/** Newest first. Without a name, whoever reaches everybody gets everybody's. */
function listed(asked: AskedByWearer, isWanted: (session: Session) => boolean = () => true) {
  const named = asked.query.get('operative_email');
  const isForAll = !named && asked.reachesEverybody;
  const items = wearableSessions(asked)
    .all(isForAll ? {} : { operative_email: operativeMeant(asked, named) })
    .filter(isWanted)
    .sort((one, other) => other.start_ts.localeCompare(one.start_ts));
  const shown = items.slice(0, Number(asked.query.get('limit')) || 50).map((session) => ({
    ...session,
    start_ts: toTheSecond(session.start_ts),
    end_ts: session.end_ts && toTheSecond(session.end_ts),
  }));
  return { success: true, items: shown };
}

/** Whoever skipped the question can still answer it: until then that time is in no figure. */
const isWithoutTool = ({ needs_tool_confirm, vibration_ms2, duration_seconds }: Session) =>
  Boolean(duration_seconds) && (needs_tool_confirm || vibration_ms2 === null);

export default area({
  routes: {
    'POST /api/wearables/events': forWearers((asked) => replyAbout(asked, takeEvent(asked))),
    'POST /api/wearables/sessions/:id{[0-9]+}/assign-tool': forWearers((asked) => replyAbout(asked, assignTool(asked))),
    'GET /api/wearables/sessions/recent': forWearers((asked) => listed(asked)),
    'GET /api/wearables/sessions/pending-tool': forWearers((asked) => listed(asked, isWithoutTool)),
  },
});
