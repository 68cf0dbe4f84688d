/*
 * Drives the request functions against a stubbed `fetch` that records what is sent and answers
 * from a queue. Window, location and storage are stubbed too, so that a token is found and the
 * page has an origin to compare addresses with. The tables then cover how a reply is judged and
 * which words a failure is told in.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { apiData, apiFetch, newestWins } from './request.ts';

const replies: Response[] = [];
const sent: { path: string; options: RequestInit }[] = [];

beforeEach(() => {
  replies.length = sent.length = 0;
  const storage = { getItem: (key: string) => (key === 'firebaseIdToken' ? 'stored' : null) };
  const location = new URL('https://any.example/sites');
  vi.stubGlobal('location', location);
  vi.stubGlobal('window', { location, localStorage: storage, sessionStorage: storage });
  // Each request uses up one reply, and an empty queue yields undefined, so a test must queue a
  // reply for every request it causes.
  vi.stubGlobal('fetch', async (path: string, options: RequestInit) => {
    sent.push({ path, options });
    return replies.shift();
  });
});

test('a record goes as JSON with the stored token', async () => {
  replies.push(Response.json({ id: 7 }));
  expect(await apiData('/api/sites', { method: 'POST', body: { name: 'Mill Lane' } })).toEqual({ id: 7 });
  expect(sent[0]!.options).toMatchObject({
    body: '{"name":"Mill Lane"}',
    headers: { Authorization: 'Bearer stored', 'Content-Type': 'application/json' },
  });
});

// Covers the order in which a reason is sought: an empty `error` gives way to `message`, plain
// text is shown as it is, and markup is replaced by the status or, under a 200, by a hint about
// the connection.
test.each([
  [
    200,
    '<!doctype html><title>Guest network</title>',
    'Something other than the backend answered. Check your connection.',
  ],
  [502, '<html>Bad gateway</html>', 'HTTP 502'],
  [413, 'The picture is too large', 'The picture is too large'],
  [400, '{"error":"","message":"Name is missing"}', 'Name is missing'],
  [500, '', 'HTTP 500'],
  [401, '{"error":"Unauthorized"}', 'You are signed out. Sign in again in another tab, then try again here.'],
])('status %i with the body %j is a failure that says: %s', async (status, body, message) => {
  replies.push(new Response(body, { status }));
  await expect(apiData('/api/sites')).rejects.toMatchObject({ status, message });
});

test.each([
  [new TypeError('Failed to fetch'), 'No connection. Check your signal and try again.'],
  [new DOMException('signal timed out', 'TimeoutError'), 'No answer came in time. Check your signal and try again.'],
])('%s is told in words for people', async (failure, message) => {
  vi.stubGlobal('fetch', () => Promise.reject(failure));
  await expect(apiFetch('/api/sites')).rejects.toThrow(message);
});

// Empty text is not JSON, so it is read as `{ raw: '' }`; that is no markup, and the default
// verdict asks only for a good status.
test('an empty success is a success', async () => {
  replies.push(new Response('', { status: 200 }));
  expect(await apiFetch('/api/sites')).toMatchObject({ ok: true });
});

test('only the newest request’s answer is wanted', () => {
  const start = newestWins();
  const first = start();
  const second = start();
  expect([first(), second()]).toEqual([false, true]);
});

test.each([
  ['status', { success: false }, true],
  ['success', { success: false, error: 'Disk full' }, false],
  ['success', { ok: true }, false],
  ['ok', { ok: true }, true],
  ['no denial', {}, true],
  ['no denial', { ok: false }, false],
] as const)('judged by %s, a 200 with %j succeeds: %s', async (succeedsBy, reply, ok) => {
  replies.push(Response.json(reply));
  expect(await apiFetch('/api/things', { succeedsBy })).toMatchObject({ ok });
});

// The second address starts with a slash like a path, yet it resolves to another host.
test.each(['https://storage.example/signed', '//storage.example/signed'])(
  'the token does not go to %s',
  async (address) => {
    replies.push(new Response(null, { status: 401 }));
    await apiFetch(address, { method: 'PUT' });
    // One entry shows that the 401 led to no renewal and no repeat; its empty headers show that no
    // token went along.
    expect(sent.map(({ options }) => options.headers)).toEqual([{}]);
  },
);
