import { readdirSync } from 'node:fs';
import { sep } from 'node:path';
import { Hono, type Context } from 'hono';
import { cors } from 'hono/cors';
import { TrieRouter } from 'hono/router/trie-router';
import { admit } from './access.ts';
import { type Area, type Asked, Refusal } from './area.ts';
import { demoEmail, demoPassword, seedDemo } from './demo.ts';
import { type Held, type Interference, interferences } from './interference.ts';
import { routesOf } from './routes.ts';
import { simulatedWatchPage } from './simulated-watch/page.ts';
import { openStore, type Store } from './store.ts';

/** Stands in for the backend and the hosted sign-in service, so that every screen can be used and tested. */

export interface Message {
  to: string;
  text: string;
}

export interface Backend {
  store: Store;
  fetch: (request: Request, bindings?: object) => Response | Promise<Response>;
  /** True for requests that belong to the backend and not to a screen. */
  answers(method: string, url: string): boolean;
  /** Messages that a real backend would have sent, newest last. */
  messages: Message[];
  /** Every request answered so far, as "POST /api/sign/sign". */
  requests: string[];
  interfere(request: string, interference: Interference): void;
  /** Keeps the next such request waiting until it is released; then it goes on, or meets what is given. */
  hold(request: string, afterwards?: Interference): Held;
  greet(address: string): void;
  close(): void;
}

interface Options {
  /** Where the records are kept; in memory unless given. */
  file?: string;
  quiet?: boolean;
}

export async function openBackend({ file, quiet = false }: Options = {}): Promise<Backend> {
  const areas = await loadAreas();
  const store = openStore(file);
  store.together(() => seedDemo(store, areas));

  const say = (text: string) => void (quiet || console.log(text));
  const messages: Message[] = [];
  const requests: string[] = [];
  const { interfere, hold, meet } = interferences();
  const send = (to: string, text: string) => {
    messages.push({ to, text });
    say(`\n  Message to ${to}\n  ${text.replaceAll('\n', '\n  ')}\n`);
  };

  const app = new Hono();
  app.use(cors({ origin: ownPages, credentials: true, exposeHeaders: ['Content-Disposition'] }));
  app.use(async (context, next) => {
    const name = `${context.req.method} ${new URL(context.req.url).pathname}`;
    requests.push(name);
    return meet(name, context, next);
  });

  const readable = new TrieRouter<true>();
  for (const { method, path, route } of routesOf(areas)) {
    if (method === 'GET') readable.add(method, path, true);
    app.on(method, path, async (context) => {
      const { raw } = context.req;
      const body = await ('takesBytes' in route && route.takesBytes ? raw.blob() : bodyOf(raw));
      const answer = await admit(route, askedOf(context, store, send, body));
      return answer instanceof Response ? answer : Response.json(answer ?? { ok: true });
    });
  }
  app.notFound(({ req }) => {
    say(`No answer for ${req.method} ${new URL(req.url).pathname}`);
    return Response.json({ ok: false, error: 'Not found' }, { status: 404 });
  });
  app.onError((error) => {
    if (error instanceof Refusal) {
      return Response.json({ ok: false, error: error.message, ...error.fields }, { status: error.status });
    }
    console.error(error);
    return Response.json({ ok: false, error: 'The backend failed' }, { status: 500 });
  });

  return {
    store,
    fetch: app.fetch,
    answers(method, url) {
      const [path = ''] = url.split(/[?#]/);
      // Elsewhere a path may be both: "/scan" is a screen, and "POST /scan" a request.
      if (/^\/(api|auth|toolbox|tiles)(\/|$)/.test(path)) return true;
      return !['GET', 'HEAD'].includes(method) || readable.match('GET', path)[0].length > 0;
    },
    messages,
    requests,
    interfere,
    hold,
    greet(address) {
      say(greeting(address));
      for (const area of areas.values()) if (area.greeting) say(`  ${area.greeting(store, address)}`);
    },
    close: () => store.close(),
  };
}

/** Pages on another port of this machine may ask; a web site that the developer happens to visit may not. */
const ownPages = (origin = '') => (/^https?:\/\/(127\.0\.0\.1|localhost)(:\d+)?$/.test(origin) ? origin : undefined);

async function loadAreas() {
  const folder = new URL('./areas/', import.meta.url);
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .map((name) => name.replaceAll(sep, '/'))
    .filter((name) => name.endsWith('.ts') && !name.endsWith('.test.ts'));
  const areas = new Map<string, Area>();
  for (const file of files.sort()) {
    const { default: area } = (await import(new URL(file, folder).href)) as { default?: Area };
    if (area) areas.set(file.replace('.ts', ''), area);
  }
  return areas;
}

function askedOf(context: Context, store: Store, send: Asked['send'], body: unknown): Asked {
  const { req } = context;
  const url = new URL(req.url);
  return {
    store,
    send,
    request: req.raw,
    origin: ownPages(req.header('Origin')) ?? url.origin,
    params: req.param() as Record<string, string>,
    query: url.searchParams,
    body,
  };
}

async function bodyOf(request: Request): Promise<unknown> {
  if (request.method === 'GET' || request.method === 'HEAD') return {};
  const type = request.headers.get('Content-Type') ?? '';
  if (/multipart\/form-data|x-www-form-urlencoded/.test(type)) return formFields(await request.formData());
  if (type && !/^(application\/json|text\/plain)/.test(type)) return request.blob();
  const text = await request.text();
  if (!text) return {};
  try {
    return JSON.parse(text);
  } catch {
    throw new Refusal(400, 'The request is not valid JSON');
  }
}

/** Fields that occur more than once become lists, as do fields whose name ends in "[]". */
function formFields(form: FormData) {
  const fields: Record<string, unknown> = {};
  for (const name of new Set(form.keys())) {
    const values = form.getAll(name);
    fields[name] = values.length > 1 || name.endsWith('[]') ? values : values[0];
  }
  return fields;
}

const greeting = (address: string) => `
  Brontavel is running. Sign in at ${address}/login; every password is "${demoPassword}".

  1. As ${demoEmail('site_manager')}: Sites & Locations, Deansgate Basement, Safety. Assign a RAMS to Ann Lee.
  2. As ${demoEmail('operative')}, at a phone's width: sign it, open the ladder inspection, then switch the network off.
  3. Still as the operative: work with a simulated vibration watch at ${address}${simulatedWatchPage}
  4. As ${demoEmail('company_admin')}: invite somebody under Users. As ${demoEmail('director')}: see all companies.
  5. Or begin with a company of your own at ${address}/register

  Every role has such an account, and codes, e-mails and texts that would be sent are printed here.
  Links that somebody would have been given:
`;
