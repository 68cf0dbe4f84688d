/*
 * Checks how `ask` and the invitation functions judge a reply, with `fetch` replaced by a mock.
 * The same bodies are run through several callers, because each caller picks its own rule for what
 * counts as success. A last test covers the credentials sent to another origin.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { sendInvitation } from './joining/requests.ts';
import { inviteUser, updateUser } from './requests.ts';

const jo = { name: 'Jo', email: 'jo@new.example', mobile: '', role: 'Buyer' };
const answer = vi.fn<(path: string, init: RequestInit) => Promise<Response>>();

// The page and the backend get different origins, and storage is empty, so no stored session can
// stand in for the cookie.
beforeEach(() => {
  const storage = { getItem: () => null, length: 0 };
  const location = new URL('https://pages.example/team-management');
  const BRONTAVEL_API = 'https://backend.example';
  vi.stubGlobal('location', location);
  vi.stubGlobal('window', { location, localStorage: storage, sessionStorage: storage, BRONTAVEL_API });
  vi.stubGlobal('fetch', answer);
});

const inTheDirectory = () => inviteUser(jo);
const amongTheRoles = () => inviteUser(jo, 'Failed', { succeedsBy: 'status' });
const inTheWizard = () => inviteUser(jo, 'Failed', { succeedsBy: 'no denial' });
const byTheTeam = () => sendInvitation(jo);
/**
 * A success that also carries an `error`: with `succeedsBy` it passes, while the directory's
 * stricter rule rejects with `SMS not delivered`.
 */
const halfDelivered = '{"success":true,"error":"SMS not delivered","email":{"ok":true}}';

test.each([
  [byTheTeam, halfDelivered, 'done'],
  [amongTheRoles, halfDelivered, 'done'],
  [inTheWizard, halfDelivered, 'done'],
  [inTheWizard, '', 'done'],
  [inTheWizard, 'OK', 'done'],
  [inTheWizard, '<html>', 'Something other than the backend answered. Check your connection.'],
  [inTheWizard, '{"success":false,"error":"Quota used up"}', 'Quota used up'],
  [byTheTeam, '{"error":"Quota used up"}', 'Quota used up'],
  [inTheDirectory, halfDelivered, 'SMS not delivered'],
  [inTheDirectory, '', 'Non-JSON response'],
])('an invitation %o answered with %j: %s', async (invite, body, outcome) => {
  // A `Response` made from a body alone has status 200, so only the body and the caller's rule
  // decide the outcome.
  answer.mockResolvedValueOnce(new Response(body));
  expect(
    await invite().then(
      () => 'done',
      (error: Error) => error.message,
    ),
  ).toBe(outcome);
});

test('somebody known by a cookie alone is known to a backend on another origin', async () => {
  answer.mockResolvedValueOnce(Response.json({ success: true }));
  await updateUser(jo);
  // `updateUser` posts below `/api/portal/`, the prefix for which `ask` sets `include`.
  expect(answer.mock.lastCall![1].credentials).toBe('include');
});
