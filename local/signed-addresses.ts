import { randomBytes } from 'node:crypto';
import { type Asked, refuse } from './area.ts';
import { platformKind } from './store.ts';

/** Addresses that work without a token, for one purpose and for a time: a browser sends no token to a link or a frame. */

const tickets = platformKind<{ secret: string; path: string; until: number; grant: object }>('signed-addresses');

export const minutes = 60_000;

/** The route's path ends in "/:ticket". */
export function signedAddresses<Grant extends object>(path: string) {
  return {
    make({ store, request }: Asked, grant: Grant, lifetime: number) {
      const secret = randomBytes(24).toString('base64url');
      const { id } = tickets(store).add({ secret, path, until: Date.now() + lifetime, grant });
      return new URL(`${path}/${id}-${secret}`, request.url).href;
    },
    grantOf({ store, params: { ticket: given = '' } }: Asked) {
      const ticket = tickets(store).get(Number.parseInt(given, 10));
      if (ticket?.path !== path || given !== `${ticket.id}-${ticket.secret}`)
        throw refuse(404, 'This link is not valid');
      if (ticket.until < Date.now()) throw refuse(410, 'This link has expired');
      return ticket.grant as Grant;
    },
  };
}
