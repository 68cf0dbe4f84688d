// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { safeArray, safeNumber } from '../runtime/text.ts';
import { fetchJson } from './dashboard.ts';

const shown = (id: string) => (document.getElementById(id)?.hidden ? '' : document.getElementById(id)?.textContent);
const answerWith = (body: string | null, status = 200) =>
  vi.stubGlobal('fetch', async () => new Response(body, { status }));

beforeEach(() => {
  document.body.innerHTML = `<p id="bvDashError" hidden><b data-bv-error-msg></b></p>
    <p id="bvAccessDenied" hidden>Access denied</p><main id="bvDashMain">Figures</main>`;
});
afterEach(() => vi.unstubAllGlobals());

test.each([
  [500, 'It broke', 'Data load failed (HTTP 500). It broke'],
  [500, '', 'Data load failed (HTTP 500). Request failed (HTTP 500)'],
  [502, '<html>Bad gateway</html>', 'Data load failed (HTTP 502). Request failed (HTTP 502)'],
  [404, '{"message":"No such company","error":"x"}', 'Data load failed (HTTP 404). No such company'],
  [409, '{"errors":["a","b"]}', 'Data load failed (HTTP 409). ["a","b"]'],
])('a refusal with %i %s is told and gives the default', async (status, body, banner) => {
  answerWith(body, status);
  expect(await fetchJson('/api/x', {}, { defaultValue: [] })).toEqual([]);
  expect(shown('bvDashError')).toBe(banner);
});

test('statuses that mean "nothing yet", and quiet reads, show nothing', async () => {
  answerWith('{}', 404);
  expect(await fetchJson('/api/x', {}, { suppressStatuses: [404] })).toBeNull();
  answerWith('{}', 500);
  expect(await fetchJson('/api/x', {}, { quiet: 'True' })).toBeNull();
  expect(shown('bvDashError')).toBe('');
});

test('a lost connection shows even on a quiet read, until the next read begins', async () => {
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')));
  await fetchJson('/api/x', {}, { quiet: true });
  expect(shown('bvDashError')).toBe('Data load failed. No connection. Check your signal and try again.');
  answerWith('{"ok":true}');
  expect(await fetchJson('/api/x')).toEqual({ ok: true });
  expect(shown('bvDashError')).toBe('');
});

test('a refused user sees the panel in place of the figures, or the banner where there is no panel', async () => {
  answerWith('', 403);
  await fetchJson('/api/x', {}, { suppressStatuses: [403], quiet: true });
  expect([shown('bvAccessDenied'), shown('bvDashMain')]).toEqual(['Access denied', '']);
  document.getElementById('bvAccessDenied')?.remove();
  await fetchJson('/api/x');
  expect(shown('bvDashError')).toBe('Access denied. You do not have permission to view this data.');
});

test('an empty answer is no data', async () => {
  answerWith('');
  expect(await fetchJson('/api/x', {}, { defaultValue: 'nothing' })).toBe('nothing');
  expect(await fetchJson('/api/x', {}, { defaultValue: undefined })).toBeUndefined();
});

test('safe readers', () => {
  expect([safeNumber('7'), safeNumber('x', '3'), safeNumber('x', 'y')]).toEqual([7, 3, 0]);
  expect([safeArray([1]), safeArray({ length: 1 })]).toEqual([[1], []]);
});
