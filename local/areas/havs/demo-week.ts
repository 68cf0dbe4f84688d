import { area, type Demo } from '../../area.ts';
import { demoCompany } from '../../demo.ts';
import { randomHex } from '../../random.ts';
import { members } from '../sites/visits.ts';
import { ingestKeys, toolsOf, wearableSessions } from './records.ts';
import { suggestionsFor } from './sessions.ts';

/** Who, with what, and for how many minutes on each of the last seven days, today last. */
const week: [account: string, tool: string | null, minutes: number[]][] = [
  // One more minute with the breaker takes this operative over the action value.
  ['operative', 'Breaker, 10 kg', [8, 27, 0, 95, 35, 12, 18]],
  ['operative', 'Angle grinder, 125 mm', [20, 0, 45, 0, 30, 15, 21]],
  ['operative', null, [0, 0, 0, 0, 0, 4, 0]],
  ['ben.ashworth', 'Breaker, 10 kg', [60, 45, 100, 30, 70, 55, 98]],
  ['chidi.eze', 'SDS Max hammer drill', [25, 50, 40, 0, 65, 30, 52]],
  ['declan.murphy', 'Cut off saw, 300 mm', [90, 70, 0, 120, 60, 80, 75]],
  ['declan.murphy', null, [0, 0, 0, 0, 0, 0, 9]],
  ['ewa.kowalska', 'HF poker, 57 mm', [0, 110, 85, 40, 0, 95, 60]],
  ['harvey.stone', 'Plate compactor', [75, 0, 130, 90, 45, 105, 115]],
  ['ioana.popescu', 'Angle grinder, 125 mm', [30, 55, 20, 0, 40, 65, 35]],
];

/** In working hours; today's work is over by now. */
function startOf(daysAgo: number, turn: number, minutes: number) {
  const midnight = new Date();
  midnight.setDate(midnight.getDate() - daysAgo);
  midnight.setHours(0, 0, 0, 0);
  const planned = midnight.getTime() + (8 * 60 + (turn % 3) * 110 + daysAgo * 7) * 60_000;
  const latest = Math.floor(Date.now() / 60_000 - minutes - 30 * (turn % 3) - 5) * 60_000;
  return Math.max(midnight.getTime() + turn * 1000, Math.min(planned, latest));
}

function seed(demo: Demo) {
  ingestKeys(demo).add({ company_id: demo.company, key: randomHex(12) });
  week.forEach(([account, toolName, days], turn) => {
    const operative_email = `${account}@demo.example`;
    const tool = toolName ? toolsOf(demo).first({ name: toolName }) : undefined;
    const median = Math.round((tool?.vibration_ms2 ?? 4 + turn * 1.5) * 14);
    const session_stats = { median_rms_mg: median, p95_rms_mg: median * 1.3, burstiness: 1.3 };
    days.forEach((minutes, day) => {
      if (minutes === 0) return;
      const start = startOf(days.length - 1 - day, turn, minutes);
      wearableSessions(demo).add({
        operative_email,
        device_identifier: `S5-${account.slice(0, 3).toUpperCase()}`,
        site_pk: members(demo).first({ user_email: operative_email })?.site_pk ?? null,
        start_ts: new Date(start).toISOString(),
        end_ts: new Date(start + minutes * 60_000).toISOString(),
        duration_seconds: minutes * 60,
        status: 'closed',
        tool_id: tool?.id ?? null,
        tool_source: tool ? 'manual' : null,
        vibration_ms2: tool?.vibration_ms2 ?? null,
        needs_tool_confirm: !tool,
        session_stats,
        tool_suggestions: suggestionsFor(session_stats),
      });
    });
  });
}

export default area({
  after: ['havs/tools', 'sites/site-people'],
  routes: {},
  seed,
  greeting: (store) =>
    `Ingest key of the crew's shared phone, for "Advanced" on the watch page: ${ingestKeys({ store, company: demoCompany }).all()[0]?.key}`,
});
