/*
 * Pins down the rules for events, warnings, tool matching and daily totals with worked figures,
 * most of them at or beside a limit. Figures go straight into the functions and results are
 * compared, with no page or device involved. The tallies behind the warning cases keep state
 * between calls, so each of those rows counts for a wearer of its own. Elsewhere the rows of a
 * table are independent of one another.
 */
import { expect, test } from 'vitest';
import { todayLocalISODate } from '../../ui/dates.ts';
import { wholeDay, worstBand } from '../records.ts';
import { fmtDur, verdictOn, verdictOnDay } from '../words.ts';
import { thresholdReachedBy } from './alerts.ts';
import { finalisingEvent, offEvent, sessionStats } from './events.ts';
import { noFigures } from './metrics.ts';
import { count, noteTold, warningsDueTo } from './tallies.ts';
import * as rules from './tool-rules.ts';

test('a closing event is complete on its own', () => {
  const session = { start: Date.UTC(2025, 0, 31, 8), wearer: '', guess: null, metrics: [40, 10, NaN, 30, 20] };
  // The 12.5 seconds round up to a duration of 13, and 100 mg becomes 0.1 * 9.80665 = 0.980665
  // m/s². The empty address and the site 'Mill' must come out as null in their fields.
  const at = { now: session.start + 12_500, company: 'C1', email: '', site: 'Mill', device: null, dynRmsMg: 100 };
  const closing = {
    event_type: 'havs_state',
    state: 'OFF',
    observed_at: '2025-01-31T08:00:12.500Z',
    start_ts: '2025-01-31T08:00:00.000Z',
    end_ts: '2025-01-31T08:00:12.500Z',
    duration_seconds: 13,
    dyn_rms_mg: 100,
    intensity: expect.closeTo(0.980665, 6),
    needs_tool_confirm: true,
    company_id: 'C1',
    operative_email: null,
    tool_id: null,
    tool_source: null,
    tool_confidence: null,
    site_pk: null,
    device_identifier: null,
    vibration_ms2: null,
    source: 'watch_connect',
  };
  // NaN is left out, so 10, 20, 30 and 40 remain: the median is 25, the 95th percentile 40 and the
  // burstiness 40 / 25 = 1.6.
  const session_stats = { median_rms_mg: 25, p95_rms_mg: 40, burstiness: 1.6 };
  expect(offEvent(session, at)).toStrictEqual({ ...closing, session_stats, tool_guess: null });
  // Strict equality also proves what is absent: a finalising event carries a reason but neither
  // the statistics nor the tool guess.
  expect(finalisingEvent(session, at, 'stop stream')).toStrictEqual({ ...closing, reason: 'stop stream' });
  expect(Object.values(sessionStats([]))).toEqual([null, null, null]);
});

// The first figure of a row raises nothing, even at 120 or 450. A jump from 90 to 450 raises only
// the higher alert, and once that is out a fall to 0 and a new rise raise neither again.
test.each([
  [
    [90, 100, 399, 400],
    ['eav', 'elv'],
  ],
  [[90, 450], ['elv']],
  [[120, 390, 410], ['elv']],
  [[450, 460], []],
  [[0, 400, 0, 100, 400], ['elv']],
])('the points %j raise %j', (figures, alerts) => {
  // The row's own figures serve as the wearer's name, such as '90,450', which keeps its tally
  // apart from those of the other rows.
  const wearer = figures.join();
  const warned = figures.flatMap((points, index) => {
    count({ wearer, day: todayLocalISODate() }, points, index === 0);
    const due = warningsDueTo(wearer);
    // Noted before the next figure is counted; otherwise the same warning would be due again.
    for (const tally of due) noteTold(tally, tally.points);
    return due.map((tally) => thresholdReachedBy(tally.points));
  });
  expect(warned).toEqual(alerts);
});

test.each([
  [{ spike: 12, hpMg: 35 }, 'breaker', 0.75, 'impacty spike=12.0 hp=35.0'],
  [{ hpMg: 85, hpFlat: 2.6 }, 'breaker', 0.7, 'very_high_hp hp=85.0'],
  [{ hpMg: 60, spike: 7, hpFlat: 2 }, 'grinder', 0.65, 'steady_mid_hp hp=60.0 spike=7.0'],
  [{ hpMg: 60, spike: 8, hpFlat: 2 }, 'drill', 0.6, 'mid_hp hp=60.0 spike=8.0'],
  [{ hpMg: 30, dynMg: 91 }, 'drill', 0.45, 'mid_hp hp=30.0 spike=0.0 dynMinusHp=61.0'],
  [{ hpMg: 24, spike: 5 }, 'unknown', 0.45, 'default'],
])('%o feels like a %s', (figures, category, confidence, reason) => {
  // noFigures fills in whatever a row leaves out, which is why the fifth reason reads spike=0.0
  // and 91 - 30 gives dynMinusHp=61.0.
  expect(rules.classifyToolLocally({ ...noFigures, ...figures })).toEqual({ category, confidence, reason });
});

const allowed = [
  { id: 7, name: 'Beta', category: 'Grinder' },
  { id: 9, name: 'alpha', category: 'drill and grind' },
  { id: 8, name: 'Alpha', category: 'angle grinder' },
  { id: 6, name: 'SDS', category: 'hammer drill' },
];

// Confidence 0.85 and 20 seconds just suffice; 0.849 or 19 do not, while an unknown duration does
// not stand in the way. For 'grinding', 8 must win over 7, which is also a grinder but later by
// name, and over 9, whose category names drilling as well.
test.each([
  ['grinding', 0.85, 20, 8],
  ['grind or drill', 0.9, undefined, 6],
  ['grinding', 0.849, 20, undefined],
  ['grinding', 0.9, 19, undefined],
  ['breaker', 0.9, 60, undefined],
])('the hint "%s" at %d after %s seconds', (tool, confidence, seconds, id) => {
  const hints = [
    { tool: 'drill', confidence: 0.1 },
    { tool, confidence },
  ];
  expect(rules.pickToolFromSuggestions(allowed, hints, seconds)?.tool.id).toBe(id);
});

// The name decides, without regard to case or outer spaces, and the number only settles a tie.
// Thus 'breaker ' with number 5 finds tool 2, although 5 exists under another name.
test.each([
  ['by name, not by number', { id: 5, name: 'breaker ' }, 2],
  ['by number where two share a name', { id: 4, name: 'Grinder' }, 4],
  ['not at all where nobody can tell which', { id: 9, name: 'Grinder' }, undefined],
  ['not at all by the number alone', { id: 2, name: 'Drill' }, undefined],
])('a tool is found in another list %s', (_, tool, id) => {
  const company = [
    { id: 2, name: 'Breaker' },
    { id: 3, name: 'Grinder' },
    { id: 4, name: 'Grinder' },
    { id: 5, name: 'HF poker' },
  ];
  expect(rules.sameToolIn(company, tool)?.id).toBe(id);
});

test('the last tool is remembered for an hour', () => {
  // An age of -1 means a stored time in the future, which is refused; exactly one hour is still
  // accepted.
  const isTakenAfter = (age: number) => Boolean(rules.recentTool({ id: '2', name: 'Breaker', ts: 1000 }, 1000 + age));
  expect([-1, 0, 3_600_000, 3_600_001].map(isTakenAfter)).toEqual([false, true, true, false]);
});

test('a day on two sites is one day', () => {
  // Points add up, 144 + 256 = 400, but the A(8) values combine as the root of their squares: √(9
  // + 16) = 5. The empty record adds nothing, and a day without any figure stays null instead of
  // becoming 0.
  const day = wholeDay([{ daily_points: 144, daily_a8_estimate: 3 }, { daily_points: 256, daily_a8_estimate: 4 }, {}]);
  expect(day).toEqual({ daily_points: 400, daily_a8_estimate: 5 });
  expect(wholeDay([{ daily_points: null }])).toEqual({ daily_points: null, daily_a8_estimate: null });
  expect(worstBand(['amber', 'RED', 'purple'].map((band_status) => ({ band_status })))).toBe('red');
  expect([2.49, 2.5, 5].map(verdictOn)).toEqual([
    'Below EAV.',
    'At/above EAV (review controls).',
    'At/above ELV (action required).',
  ]);
});

// Seconds are rounded without a carry, so 59.6 reads '60s'. The session reader gets no hours, and
// the supervisor no seconds once there are minutes.
test.each([
  [null, ['0m', '0s', '0m']],
  [59.6, ['60s', '60s', '60s']],
  [125, ['2m 5s', '2m 5s', '2m']],
  [3725, ['1h 2m', '62m 5s', '1h 2m']],
])('%s seconds for each reader', (seconds, texts) => {
  expect((['operative', 'session', 'supervisor'] as const).map((reader) => fmtDur(seconds, reader))).toEqual(texts);
});

test('two sites that reach the action value together are not called below it', () => {
  const sites = (...estimates: number[]) => estimates.map((daily_a8_estimate) => ({ daily_a8_estimate }));
  // √(4 + 4) = 2.83 passes 2.5 although neither site does alone, so the text gives the joint
  // figure. With 3.1 one site reaches the value by itself, and the plain verdict is enough.
  expect(verdictOnDay(sites(2, 2))).toBe('All sites together: A(8) 2.83. At/above EAV (review controls).');
  expect(verdictOnDay(sites(2, 3.1))).toBe('At/above EAV (review controls).');
});
