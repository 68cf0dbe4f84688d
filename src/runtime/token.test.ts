/*
 * Tests how a refused bearer value is replaced: by sharing one renewal, by pausing between
 * attempts, and by discarding a token that belongs to another user. A map plays both browser
 * stores, and a mock plays the hosted service. Fake time lets a test step over a pause.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

/** The hosted service, which answers, hangs or fails as a test wants. */
const freshIdToken = vi.fn<() => Promise<string>>();
vi.mock('./hosted.ts', () => ({ freshIdToken }));

/**
 * Both stores read this one map, so a change made here in mid-test looks like another window's.
 */
const stored = new Map<string, string>();
/**
 * Only the middle part matters, as claimsOf reads nothing else.
 */
const tokenOf = (sub: string) => `head.${btoa(JSON.stringify({ sub }))}.signature`;

beforeEach(() => {
  // The running attempt and the time of the next one live in the module, so each test has to
  // import it anew.
  vi.resetModules();
  vi.useFakeTimers();
  freshIdToken.mockReset();
  stored.clear();
  // The hosted user's key is an own property because keys are found with Object.keys. Without it
  // no renewal would be attempted.
  const localStorage = {
    'firebase:authUser:key:users': '{}',
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => void stored.set(key, value),
  };
  vi.stubGlobal('window', { localStorage, sessionStorage: localStorage });
});
afterEach(() => vi.useRealTimers());

test('requests that are refused together share one renewal', async () => {
  const { tokenInPlaceOf } = await import('./token.ts');
  freshIdToken.mockResolvedValue('new');
  expect(await Promise.all([tokenInPlaceOf('Bearer old'), tokenInPlaceOf('Bearer old')])).toEqual([
    'Bearer new',
    'Bearer new',
  ]);
  // The stored value already differs from the refused one, so it is returned without a request.
  expect(await tokenInPlaceOf('Bearer old')).toBe('Bearer new');
  // Now the stored value is the refused one, and the five-minute pause forbids another renewal.
  expect(await tokenInPlaceOf('Bearer new')).toBe('');
  expect(freshIdToken).toHaveBeenCalledTimes(1);
});

test('a renewal that the signal cut short is tried again soon', async () => {
  const { tokenInPlaceOf } = await import('./token.ts');
  freshIdToken.mockRejectedValueOnce(new Error('network')).mockResolvedValue('new');
  expect(await tokenInPlaceOf('Bearer old')).toBe('');
  // Still within the five-second pause after a failure, so the service is not asked.
  expect(await tokenInPlaceOf('Bearer old')).toBe('');
  vi.advanceTimersByTime(10_000);
  expect(await tokenInPlaceOf('Bearer old')).toBe('Bearer new');
});

test.each([
  ['somebody who is about to sign in elsewhere', { firebaseIdToken: tokenOf('ann') }, 'bob'],
  ['the one who was here before', { firebaseIdToken: tokenOf('bob'), userEmail: 'bob@b.example' }, 'ann'],
])('a new token of %s is not used and not stored', async (_, meanwhile, whose) => {
  stored.set('firebaseIdToken', tokenOf('ann'));
  stored.set('userEmail', 'ann@a.example');
  const { refreshToken } = await import('./token.ts');
  // Storage changes while the renewal is under way, after the request has begun.
  freshIdToken.mockImplementation(async () => {
    for (const [key, value] of Object.entries(meanwhile)) stored.set(key, value);
    return tokenOf(whose);
  });
  expect(await refreshToken()).toBe('');
  expect(stored.get('firebaseIdToken')).toBe(meanwhile.firebaseIdToken);
});
