import { type ServerType, serve } from '@hono/node-server';
import { Hono } from 'hono';
import { compress } from 'hono/compress';
import type { Backend } from './backend.ts';
import { screenAt } from './screens.ts';
import { withSimulatedWatch } from './simulated-watch/page.ts';

/** Serves the built screens and the backend at one address. Port 0 takes any free one. */
export function serveTogether(
  backend: Backend,
  folder: string,
  port: number,
): Promise<{ address: string; server: ServerType }> {
  const app = new Hono<{ Bindings: object }>();
  app.use(compress());
  app.all('*', async ({ req, env }) =>
    backend.answers(req.method, req.path)
      ? backend.fetch(req.raw, env)
      : withSimulatedWatch(req.url, await screenAt(req.url, folder)),
  );
  return new Promise((resolve, reject) => {
    const server = serve({ fetch: app.fetch, port, hostname: '127.0.0.1' }, (info) =>
      resolve({ address: `http://127.0.0.1:${info.port}`, server }),
    );
    server.once('error', reject);
  });
}
