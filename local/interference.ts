import type { Socket } from 'node:net';
import type { Context, Next } from 'hono';

/** What a test can do to a request: hold it up, answer in the backend's place, or cut the connection. */
export interface Interference {
  status?: number;
  body?: object | string;
  cut?: boolean;
  /** The backend does its work, and the connection is cut before the answer. */
  loseAnswer?: boolean;
  /** How many requests it meets; once by default. */
  times?: number;
}

export interface Held {
  /** Resolves when the request has come and is waiting. */
  arrived: Promise<void>;
  release(): void;
}

type Arranged = Interference & { request: string; wait?: () => Promise<void> };

export function interferences() {
  const arranged: Arranged[] = [];
  return {
    interfere: (request: string, interference: Interference) => void arranged.push({ request, ...interference }),

    hold(request: string, afterwards: Interference = {}): Held {
      const arrival = Promise.withResolvers<void>();
      const release = Promise.withResolvers<void>();
      const wait = () => {
        arrival.resolve();
        return release.promise;
      };
      arranged.push({ request, ...afterwards, wait });
      return { arrived: arrival.promise, release: release.resolve };
    },

    meet(request: string, context: Context, next: Next) {
      const interference = arranged.find((candidate) => candidate.request === request);
      if (!interference) return next();
      interference.times = (interference.times ?? 1) - 1;
      if (interference.times <= 0) arranged.splice(arranged.indexOf(interference), 1);
      return carryOut(interference, context, next);
    },
  };
}

async function carryOut({ wait, status, body, cut, loseAnswer }: Arranged, context: Context, next: Next) {
  await wait?.();
  if (loseAnswer) await next();
  if (cut || loseAnswer) {
    // A connection that merely closes is tried again by the browser itself.
    (context.env as { incoming?: { socket: Socket } }).incoming?.socket.end('cut');
    return new Response(null, { status: 502 });
  }
  if (!status) return next();
  return typeof body === 'string' ? new Response(body, { status }) : Response.json(body ?? {}, { status });
}
