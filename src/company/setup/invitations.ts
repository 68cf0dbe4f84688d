/*
 * Invites the members in up to three ways and gives the number of invitations delivered. The whole
 * team is asked for in one request, then once more with 'save-and-invite', and at last person by
 * person; a later way runs only when the one before counted 0. Standings reach the caller through
 * `show` from the first and the last way, while the middle one yields just a count. An ApiError is
 * a refusal whose data may still tell something, whereas any other failure ends the run once
 * people are invited singly.
 */
import {
  isDelivered,
  type PortalBulkInviteReply,
  type PortalInviteReply,
  type PortalInviteResult,
  type PortalUser,
  sentCountOf,
  statusOf,
  type TeamMember,
} from '../../people/records.ts';
import { inviteTeam, inviteUser } from '../../people/requests.ts';
import { ApiError } from '../../runtime/request.ts';
import { firstText, safeArray } from '../../runtime/text.ts';

/** Invites a team, whichever of three generations of the backend answers. */

/** How things stand with one person. */
export interface Standing {
  userId?: string;
  status: string;
  detail?: string;
}

type Show = (email: string, standing: Standing) => void;

/**
 * The default covers undefined only, so `?.` and `?? {}` are there for a null user. An id of 7
 * becomes '7'.
 */
export const standingOf = (user: PortalUser = {}, otherwise: string, detail?: string): Standing => ({
  userId: user?.id?.toString(),
  status: statusOf(user ?? {}, otherwise),
  detail,
});

/** The number of invitations delivered. Throws when there is none. */
export async function inviteEverybody(members: TeamMember[], show: Show): Promise<number> {
  // A count above 0 ends the chain: when one of two was reached, the team is not asked again and
  // nobody gets a second invitation. The order of the calls is therefore part of the rule.
  return (await inviteTogether(members, show)) || (await inviteTheOlderWay(members)) || inviteOneByOne(members, show);
}

async function inviteTogether(members: TeamMember[], show: Show) {
  const applyResults = ({ results }: PortalBulkInviteReply) => {
    for (const result of safeArray<PortalInviteResult>(results)) show(result.email ?? '', standingIn(result));
  };
  const goOn = (failure: unknown) => console.warn('Bulk invite failed, falling back to per-user invites:', failure);
  // Gives back a reply worth reading or undefined, and undefined sends the run on to the next way.
  const reply = await inviteTeam(members).catch((failure: unknown): PortalBulkInviteReply | void => {
    if (!(failure instanceof ApiError)) return goOn(failure);
    // Some may have been invited although the reply complains about others.
    if (failure.status < 300) return failure.data;
    // The results in a 503 are shown, yet its count is not used, so the next way is still tried
    // and may replace these standings.
    if (failure.status === 503) applyResults(failure.data);
    // 404 and 405 are the usual answers where a route or method does not exist, so they pass
    // without a warning.
    if (failure.status !== 404 && failure.status !== 405) goOn(failure);
  });
  if (!reply) return 0;
  applyResults(reply);
  if (!sentCountOf(reply)) goOn(firstText(reply.error, reply.message, 'No invitations were delivered.'));
  return sentCountOf(reply);
}

/**
 * Without a user, a missing `delivered` means failure. With one, only an explicit false brings in
 * the error texts, and otherwise the user's own status stands.
 */
function standingIn({ delivered, email_delivery, sms, error, ...result }: PortalInviteResult): Standing {
  const user = result.directory_user ?? result.user;
  if (!user) return delivered ? { status: 'invited' } : { status: 'failed', detail: error || 'Not delivered' };
  return standingOf(
    user,
    'draft',
    delivered === false ? firstText(user.delivery_error, email_delivery?.error, sms?.error) : '',
  );
}

const inviteTheOlderWay = (members: TeamMember[]) =>
  inviteTeam(members, 'save-and-invite').then(sentCountOf, (failure: unknown) => {
    if (!(failure instanceof ApiError)) console.warn('Legacy bulk invite failed:', failure);
    // Below 300 the backend did act and its count holds. Any other failure counts as 0, which
    // leads on to single invitations.
    return failure instanceof ApiError && failure.status < 300 ? sentCountOf(failure.data) : 0;
  });

async function inviteOneByOne(members: TeamMember[], show: Show) {
  const failures: string[] = [];
  for (const member of members) {
    const standing = await inviteOne(member);
    if (standing.detail) failures.push(`${member.email}: ${standing.detail}`);
    show(member.email, standing);
  }
  // Throws only when nobody was reached, with the first refusal as its text. If some failed, they
  // are left out of the count and their standings have been shown.
  if (failures.length === members.length) throw new Error(failures[0]);
  return members.length - failures.length;
}

/** A standing with a detail is a failure. Without a connection nobody else is tried. */
async function inviteOne(member: TeamMember): Promise<Standing> {
  const userIn = (reply: PortalInviteReply) => reply.directory_user ?? reply.user;
  try {
    // The wizard works through its list by itself, and asks nothing on the way.
    const options = { succeedsBy: 'no denial', through: undefined } as const;
    const reply = await inviteUser(member, 'Invite failed (HTTP {status})', options);
    // A reply that mentions neither email nor SMS gives no ground for a failure and counts as
    // invited.
    const saysHowItWent = Boolean(reply.email ?? reply.sms);
    if (!saysHowItWent || isDelivered(reply)) return standingOf(userIn(reply), 'invited');
    const detail = firstText(userIn(reply)?.delivery_error, reply.email?.error, reply.sms?.error, 'Not delivered');
    // `status` comes after the spread, so that it overrides whatever status the user's record led
    // to.
    return { ...standingOf(userIn(reply), 'failed', detail), status: 'failed' };
  } catch (failure) {
    if (!(failure instanceof ApiError)) throw failure;
    return standingOf(userIn(failure.data), 'failed', failure.message);
  }
}
