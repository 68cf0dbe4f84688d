/*
 * Checks the exposure figures where a mistake would change the advice: at the thresholds, at
 * halves that must round upward, and with input that is missing. Chosen rows fix the exact texts,
 * and a sweep then compares states and limits with the same rules worked out in whole numbers. The
 * last tests add up several uses.
 */
import { expect, test } from 'vitest';
import { exposureOf, exposureTogether, minutesToHM } from './exposure.ts';

// At 5.0 m/s² the action value is reached after (2.5 / 5)² × 480 = 120 minutes, its 75 % after 90
// and the limit value after 480, so neighbouring rows lie one minute apart. Unreadable minutes
// count as none, but an unreadable magnitude leaves both limits empty.
test.each([
  // magnitude, minutes, state, text, time to the action value, time to the limit value
  [3.3, 60, 'ok', 'Under limits (22% EAV). | A(8) ≈ 1.17 m/s²', '4h 35m', '18h 21m'],
  [4.0, 0, 'ok', 'Under limits (?% EAV). | A(8) ≈ 0.00 m/s²', '3h 07m', '12h 30m'],
  [5.0, 89, 'ok', 'Under limits (74% EAV). | A(8) ≈ 2.15 m/s²', '2h 00m', '8h 00m'],
  [5.0, 90, 'warn', 'Approaching EAV (75% EAV). Monitor. | A(8) ≈ 2.17 m/s²', '2h 00m', '8h 00m'],
  [5.0, 119, 'warn', 'Approaching EAV (99% EAV). Monitor. | A(8) ≈ 2.49 m/s²', '2h 00m', '8h 00m'],
  [5.0, 120, 'warn', 'Over EAV (100% EAV). Controls / rotate. | A(8) ≈ 2.50 m/s²', '2h 00m', '8h 00m'],
  [5.0, 479, 'warn', 'Over EAV (399% EAV). Controls / rotate. | A(8) ≈ 4.99 m/s²', '2h 00m', '8h 00m'],
  [5.0, 480, 'bad', 'OVER ELV (100% ELV). STOP / ROTATE. | A(8) ≈ 5.00 m/s²', '2h 00m', '8h 00m'],
  [13, 120, 'bad', 'OVER ELV (169% ELV). STOP / ROTATE. | A(8) ≈ 6.50 m/s²', '17 mins', '1h 11m'],
  [20, 7, 'warn', 'Approaching EAV (93% EAV). Monitor. | A(8) ≈ 2.42 m/s²', '7 mins', '30 mins'],
  // Halves go upward: 24.5 % of the action value, and an A(8) of 0.825.
  [1.4, 375, 'ok', 'Under limits (25% EAV). | A(8) ≈ 1.24 m/s²', '25h 30m', '102h 02m'],
  [3.3, 30, 'ok', 'Under limits (11% EAV). | A(8) ≈ 0.83 m/s²', '4h 35m', '18h 21m'],
  // 74.7 % is shown rounded, but is not yet the early warning.
  [3.0, 249, 'ok', 'Under limits (75% EAV). | A(8) ≈ 2.16 m/s²', '5h 33m', '22h 13m'],
  [0, 60, 'warn', 'Enter magnitude (m/s²).', '', ''],
  [-3, 60, 'warn', 'Enter magnitude (m/s²).', '', ''],
  [Number.NaN, 60, 'warn', 'Enter magnitude (m/s²).', '', ''],
  [5.0, Number.NaN, 'ok', 'Under limits (?% EAV). | A(8) ≈ 0.00 m/s²', '2h 00m', '8h 00m'],
])('%s m/s² for %s minutes is %s', (magnitude, minutes, state, text, eavLimit, elvLimit) => {
  expect(exposureOf(magnitude, minutes)).toEqual({ state, text, eavLimit, elvLimit });
});

test('no rounding of the computer moves a use across a threshold', () => {
  // The same rules in whole numbers: magnitudes in tenths, and 2.5² × 480 minutes = 3000.
  const wrong: string[] = [];
  for (let tenths = 1; tenths <= 400; tenths++) {
    // Squared tenths are a hundred times the square in m/s², so 3000 becomes 300,000 and the
    // limit's 12,000 becomes 1,200,000. For 5.0 m/s²: 300,000 / 50² = 120 minutes.
    const square = tenths ** 2;
    const eavLimit = minutesToHM(Math.floor(300_000 / square));
    const elvLimit = minutesToHM(Math.floor(1_200_000 / square));
    for (let minutes = 0; minutes <= 720; minutes++) {
      const dose = square * minutes;
      // 225,000 is 75 % of 300,000. Past the action value the state is still 'warn', so it needs
      // no step of its own here.
      const state = dose >= 1_200_000 ? 'bad' : dose >= 225_000 ? 'warn' : 'ok';
      const found = exposureOf(tenths / 10, minutes);
      if (found.state !== state || found.eavLimit !== eavLimit || found.elvLimit !== elvLimit) {
        // Mismatches are gathered, so a failure lists all the uses that went wrong and not just
        // the first.
        wrong.push(`${tenths / 10} m/s², ${minutes} min: ${JSON.stringify(found)}, ${state} ${eavLimit} ${elvLimit}`);
      }
    }
  }
  expect(wrong).toEqual([]);
});

// One use is 5² × 88 = 2200 of 3000, or 73 %. Two make 4400, or 147 %, and six make 13,200 of the
// limit's 12,000, or 110 %.
test.each([
  [1, 'ok', 'All tools together: A(8) ≈ 2.14 m/s². Under limits (73% EAV).'],
  [2, 'warn', 'All tools together: A(8) ≈ 3.03 m/s². Over EAV (147% EAV). Controls / rotate.'],
  [6, 'bad', 'All tools together: A(8) ≈ 5.24 m/s². OVER ELV (110% ELV). STOP / ROTATE.'],
])('%s uses that are each under the limits are %s together', (uses, state, text) => {
  expect(exposureTogether(Array(uses).fill({ magnitude: 5, minutes: 88 }))).toEqual({ state, text });
});

test('nobody is under the limits while one of their tools is unknown', () => {
  // A magnitude of 0 adds nothing to the dose, and the known use alone is 250 of 3000, which would
  // be 'ok'.
  const unknown = { magnitude: 0, minutes: 60 };
  expect(exposureTogether([{ magnitude: 5, minutes: 10 }, unknown]).state).toBe('warn');
});
