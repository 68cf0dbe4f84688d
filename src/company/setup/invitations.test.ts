/*
 * Checks how inviteEverybody passes from one way of inviting to the next, what it counts and which
 * standings it shows. The requests are mocked: unless a test says otherwise, the team request is
 * refused with 404 and single invitations are delivered. A test therefore queues only the replies
 * that differ.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { inviteTeam, inviteUser } from '../../people/requests.ts';
import { ApiError } from '../../runtime/request.ts';
import { inviteEverybody, type Standing } from './invitations.ts';

vi.mock('../../people/requests.ts');

const team = ['ann', 'ben'].map((name) => ({ name, email: `${name}@x.example`, mobile: '', role: 'Buyer' }));
const refusal = (status: number, data = {}) => new ApiError('Refused', status, data);
const delivered = { email: { ok: true }, user: { id: 7, status: 'invited' } };

let shown: Record<string, Standing>;
/**
 * Standings are kept under the first three letters of the address, so team names have to differ in
 * these.
 */
const invite = () => inviteEverybody(team, (email, standing) => (shown[email.slice(0, 3)] = standing));

beforeEach(() => {
  shown = {};
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // mockReset also drops replies that an earlier test queued and did not use up.
  vi.mocked(inviteTeam).mockReset().mockRejectedValue(refusal(404));
  vi.mocked(inviteUser).mockReset().mockResolvedValue(delivered);
});

test('a team that was invited together is not invited again', async () => {
  const results = [
    { email: 'ann@x.example', delivered: true },
    { email: 'ben@x.example', delivered: false },
  ];
  // A refusal with status 200 is a reply that complains about a part. Its null count is passed
  // over for invitationsSent, and that 1 is enough to stop the later ways.
  vi.mocked(inviteTeam).mockRejectedValueOnce(
    refusal(200, { invitations_sent: null, invitationsSent: 1, error: 'One failed', results }),
  );
  expect(await invite()).toBe(1);
  expect(shown).toEqual({ ann: { status: 'invited' }, ben: { status: 'failed', detail: 'Not delivered' } });
  expect(inviteUser).not.toHaveBeenCalled();
});

test('the first count that is there decides whether the older way is tried', async () => {
  // The first reply counts as 0 although `sent` says 3, because invitations_sent is there. So the
  // second reply, to the older way, supplies the 2.
  vi.mocked(inviteTeam).mockResolvedValueOnce({ invitations_sent: 0, sent: 3 }).mockResolvedValueOnce({ delivered: 2 });
  expect(await invite()).toBe(2);
  expect(inviteUser).not.toHaveBeenCalled();
});

test('a count from the older way holds beside a complaint', async () => {
  // The 404 moves the run on to the older way; the count in the second refusal is still read, as
  // its status is below 300.
  vi.mocked(inviteTeam)
    .mockRejectedValueOnce(refusal(404))
    .mockRejectedValueOnce(refusal(200, { delivered: 1, error: 'One failed' }));
  expect(await invite()).toBe(1);
  expect(inviteUser).not.toHaveBeenCalled();
});

test('one by one, an invitation that reached nobody is not counted', async () => {
  vi.mocked(inviteUser).mockResolvedValueOnce({ ...delivered, email: { ok: false, error: 'No such mailbox' } });
  expect(await invite()).toBe(1);
  expect(shown).toMatchObject({
    ann: { status: 'failed', detail: 'No such mailbox' },
    ben: { status: 'invited', userId: '7' },
  });
});

test('when all are refused the first refusal is told, and a lost connection ends the run', async () => {
  vi.mocked(inviteUser).mockRejectedValue(refusal(400));
  await expect(invite()).rejects.toThrow('ann@x.example: Refused');
  // The reset clears the two calls made by the first half, without which the count of one call
  // below could not hold.
  vi.mocked(inviteUser).mockReset().mockRejectedValue(new Error('No connection.'));
  await expect(invite()).rejects.toThrow('No connection.');
  expect(inviteUser).toHaveBeenCalledOnce();
});
