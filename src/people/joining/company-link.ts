import { getStoredToken } from '../../runtime/session.ts';
import { leaveFor } from '../../ui/leave.ts';
import { homeAfterJoining } from './records.ts';

export const redirectByRole = (role: unknown) => leaveFor(homeAfterJoining(role));

export function checkSignedIn(otherwise: string) {
  if (!getStoredToken()) throw new Error(otherwise);
}
