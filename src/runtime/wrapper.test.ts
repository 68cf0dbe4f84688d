/*
 * Tests the two request wrappers by what finally reaches a recording fetch and where the page is
 * sent. Each test opens a page with a chosen address, backend and order of wrappers, then sends
 * through the resulting window.fetch. The cases cover which addresses move to the backend, that
 * stacked wrappers act once, and which refusals end the session. Requests, redirects and storage
 * are shared by the tests and emptied before each one.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { isTokenInvalidPayload } from './wrapper.ts';

/** The two wrappers around a recording `fetch`, on a page of their own. */

const base = 'https://api.brontavel.example';
const sent: string[] = [];
const opened: string[] = [];
const stored = new Map<string, string>();
/**
 * A function, because the body of a Response can be read only once and every request needs its
 * own.
 */
let reply = () => new Response('{}');

const storage = {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, value: string) => void stored.set(key, value),
  removeItem: (key: string) => void stored.delete(key),
};

async function openPage(address: string, scripts: readonly ('runtime' | 'older')[], backend = base) {
  const location = new URL(address);
  // A URL has the parts of a location but no assign, so one is added that records the target
  // instead of leaving the page.
  Object.assign(location, { assign: (target: string) => opened.push(target) });
  vi.stubGlobal('location', location);
  vi.stubGlobal('window', {
    dispatchEvent: () => true,
    location,
    localStorage: storage,
    sessionStorage: storage,
    BRONTAVEL_API: backend,
    fetch: async (input: string | Request) => {
      sent.push(typeof input === 'string' ? input : `${input.method} ${input.url} ${await input.text()}`);
      return reply();
    },
  });
  // Gives every page a wrapper module with fresh state, as a real page load would.
  vi.resetModules();
  const { wrapRequests, wrapOlderRequests } = await import('./wrapper.ts');
  for (const script of scripts) (script === 'runtime' ? wrapRequests : wrapOlderRequests)();
  // Read after the wrappers have run, so the caller gets the outermost one.
  return window.fetch;
}

beforeEach(() => {
  sent.length = 0;
  opened.length = 0;
  stored.clear();
  reply = () => new Response('{}');
});

const page = 'https://www.brontavel.example/sites?x=1#y';

// The wrappers differ in reach: '/authority' moves to the backend under the newer one and stays
// under the older. Port 5000 on localhost moves with its path, query and hash, while port 5001 is
// left alone. The last two rows stack wrappers and still expect a single request.
test.each([
  [['runtime'], '/api/sites/list', `${base}/api/sites/list`],
  [['runtime'], '/toolbox/ai-generate', `${base}/toolbox/ai-generate`],
  [['runtime'], '/authority', `${base}/authority`],
  [['older'], '/authority', '/authority'],
  [['older'], '/auth', `${base}/auth`],
  [['runtime'], 'api/sites', 'api/sites'],
  [['runtime'], 'https://tiles.example/api/1', 'https://tiles.example/api/1'],
  [['runtime'], 'HTTP://LocalHost:5000/api/a?b=1#c', `${base}/api/a?b=1#c`],
  [['runtime'], 'http://localhost:5001/api/a', 'http://localhost:5001/api/a'],
  [['older'], 'http://localhost:5000', 'http://localhost:5000'],
  [['runtime', 'older'], '/api/a', `${base}/api/a`],
  [['older', 'runtime', 'older', 'runtime'], '/api/a', `${base}/api/a`],
] as const)('with %j, %s goes to %s', async (scripts, address, target) => {
  const send = await openPage(page, scripts);
  await send(address);
  expect(sent).toEqual([target]);
});

test('on a developer’s machine an address is used as written', async () => {
  const send = await openPage('http://127.0.0.1:7000/sites', ['runtime'], 'http://127.0.0.1:7000');
  await send('http://localhost:5000/api/a');
  expect(sent).toEqual(['http://localhost:5000/api/a']);
});

test('a request object moves with its method and body', async () => {
  const send = await openPage(page, ['runtime']);
  // The address of a Request is read-only, so moving it takes a new object, which could lose the
  // method or body.
  await send(new Request('http://127.0.0.1:5000/api/a', { method: 'POST', body: 'entry' }));
  expect(sent).toEqual([`POST ${base}/api/a entry`]);
});

test('a request that failed on the network is not sent again', async () => {
  const send = await openPage(page, ['older', 'runtime']);
  // The request is recorded before this throws, so a second attempt would show in the count.
  reply = () => {
    throw new TypeError('Failed to fetch');
  };
  await expect(send('/api/sign', { method: 'POST' })).rejects.toThrow('Failed to fetch');
  expect(sent).toHaveLength(1);
});

const session = { firebaseIdToken: 'a', bv_bearerToken: 'b', userRole: 'qs', userEmail: 'a@b.c', displayName: 'Ann' };
/**
 * Builds a new 401 reply for each request, as two may be refused together.
 */
const refusal = (body: string) => () => new Response(body, { status: 401 });
/** The reply is examined after its caller has it. */
const examined = () => new Promise((resolve) => setTimeout(resolve, 5));

test.each([['runtime', 'older'] as const, ['older', 'runtime'] as const])(
  'with %s before %s, a token that can never work again leads to sign-in once',
  async (...scripts) => {
    const send = await openPage(page, scripts);
    Object.entries(session).forEach(([key, value]) => stored.set(key, value));
    reply = refusal('{"error":"Token invalid"}');
    // Both requests are refused at the same time, yet only one redirect may follow.
    const responses = await Promise.all([send('/api/a'), send('/api/b')]);
    // The screen must still be able to read the body, although the wrapper examines it too.
    expect(await responses[0].json()).toEqual({ error: 'Token invalid' });
    await examined();
    // Path, query and hash travel as one encoded value: next=%2Fsites%3Fx%3D1%23y.
    expect(opened).toEqual([`/login?next=${encodeURIComponent('/sites?x=1#y')}`]);
    expect([...stored.keys()]).toEqual(['displayName']);
  },
);

// In the last body the words stand under 'message' while 'error' says something else, and that is
// not enough to end a session.
test.each(['', '<html>', '{"error":"Unauthorized","message":"token invalid"}'])(
  'a 401 with the body %j is left to the screen',
  async (body) => {
    const send = await openPage(page, ['runtime']);
    stored.set('firebaseIdToken', 'a');
    reply = refusal(body);
    await send('/api/a');
    // Without this wait a late redirect would go unnoticed and the test would pass wrongly.
    await examined();
    expect(opened).toEqual([]);
    expect(stored.get('firebaseIdToken')).toBe('a');
  },
);

test('the sign-in page forgets a refused session and stays', async () => {
  const send = await openPage('https://www.brontavel.example/login', ['runtime']);
  stored.set('firebaseIdToken', 'a');
  // The same empty body leaves the token in place on another page; here it is enough to clear it.
  reply = refusal('');
  await send('/api/a');
  await examined();
  expect(opened).toEqual([]);
  expect(stored.size).toBe(0);
});

// The words may come under several field names and in capitals. 'not found' alone does not count:
// a missing key does, a missing user does not.
test.each([
  [{ err: 'TOKEN INVALID' }, true],
  [{ details: 'Certificate for key id 7 not found' }, true],
  [{ detail: 'kid not found' }, true],
  [{ detail: 'user not found' }, false],
  [null, false],
])('%j says that the token can never work again: %s', (body, expected) => {
  expect(isTokenInvalidPayload(body)).toBe(expected);
});
