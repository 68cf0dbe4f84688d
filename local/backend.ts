import { readdirSync } from 'node:fs';
import type { Socket } from 'node:net';
import { Hono, type Context } from 'hono';
import { admit } from './access.ts';
import { type Area, type Asked, Refusal } from './area.ts';
import { demoEmail, demoPassword, demoRoles, seedDemo } from './demo.ts';
import { openStore, type Store } from './store.ts';

/** Stands in for the backend and the hosted sign-in service, so that every screen can be used and tested. */

export interface Message {
  to: string;
  text: string;
}

/** What a test can do to a request: hold it back, answer in the backend's place, or cut the connection. */
export interface Interference {
  delay?: number;
  status?: number;
  body?: object | string;
  cut?: boolean;
  /** How many requests it meets; once by default. */
  times?: number;
}

export interface Backend {
  store: Store;
  fetch: (request: Request, bindings?: object) => Response | Promise<Response>;
  /** True for addresses that belong to the backend and not to a screen. */
  answers(url: string): boolean;
  /** Messages that a real backend would have sent, newest last. */
  messages: Message[];
  /** Every request answered so far, as "POST /api/sign/sign". */
  requests: string[];
  interfere(request: string, interference: Interference): void;
  /** Before a test: what an earlier one has asked, received and arranged is no concern of it. */
  forget(): void;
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
  if (store.isEmpty()) store.together(() => seedDemo(store, areas));

  const say = (text: string) => void (quiet || console.log(text));
  const messages: Message[] = [];
  const requests: string[] = [];
  const interferences: (Interference & { request: string })[] = [];
  const send = (to: string, text: string) => {
    messages.push({ to, text });
    say(`\n  Message to ${to}\n  ${text.replaceAll('\n', '\n  ')}\n`);
  };

  const app = new Hono();
  app.use(async (context, next) => {
    const name = `${context.req.method} ${new URL(context.req.url).pathname}`;
    requests.push(name);
    const position = interferences.findIndex(({ request }) => request === name);
    const interference = interferences[position];
    if (!interference) return next();
    interference.times = (interference.times ?? 1) - 1;
    if (interference.times <= 0) interferences.splice(position, 1);
    return interfered(context, interference, next);
  });

  const firstSegments = new Set(['api', 'auth', 'toolbox']);
  for (const { routes } of areas.values()) {
    for (const [name, route] of Object.entries(routes)) {
      const [method = '', path = ''] = name.split(' ');
      firstSegments.add(path.split('/')[1] ?? '');
      app.on(method, path, async (context) => {
        const answer = await admit(route, await askedOf(context, store, send));
        return answer instanceof Response ? answer : Response.json(answer ?? { ok: true });
      });
    }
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
    answers: (url) => firstSegments.has(url.split(/[/?#]/)[1] ?? ''),
    messages,
    requests,
    interfere: (request, interference) => void interferences.push({ request, ...interference }),
    forget() {
      messages.length = requests.length = interferences.length = 0;
    },
    greet(address) {
      say(greeting(address));
      for (const area of areas.values()) if (area.greeting) say(`  ${area.greeting(store, address)}\n`);
    },
    close: () => store.close(),
  };
}

async function loadAreas() {
  const folder = new URL('./areas/', import.meta.url);
  const files = readdirSync(folder).filter((name) => name.endsWith('.ts') && !name.endsWith('.test.ts'));
  const areas = new Map<string, Area>();
  for (const file of files.sort()) {
    const { default: area } = (await import(new URL(file, folder).href)) as { default?: Area };
    if (area) areas.set(file.replace('.ts', ''), area);
  }
  return areas;
}

async function askedOf(context: Context, store: Store, send: Asked['send']): Promise<Asked> {
  const { req } = context;
  const url = new URL(req.url);
  return {
    store,
    send,
    request: req.raw,
    origin: url.origin,
    params: req.param() as Record<string, string>,
    query: url.searchParams,
    body: await bodyOf(req.raw),
  };
}

async function bodyOf(request: Request): Promise<unknown> {
  if (request.method === 'GET' || request.method === 'HEAD') return {};
  const type = request.headers.get('Content-Type') ?? '';
  if (/multipart\/form-data|x-www-form-urlencoded/.test(type)) return formFields(await request.formData());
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

async function interfered(context: Context, { delay = 0, status, body, cut }: Interference, next: () => Promise<void>) {
  await new Promise((resolve) => setTimeout(resolve, delay));
  if (cut) {
    // A connection that merely closes is tried again by the browser itself.
    (context.env as { incoming?: { socket: Socket } }).incoming?.socket.end('cut');
    return new Response(null, { status: 502 });
  }
  if (!status) return next();
  return typeof body === 'string' ? new Response(body, { status }) : Response.json(body ?? {}, { status });
}

const greeting = (address: string) => `
  Brontavel is running at ${address}

  Sign in with one of these accounts; the password of each is "${demoPassword}":
${demoRoles.map((role) => `    ${demoEmail(role)}`).join('\n')}
    two.step@demo.example (with a code that is "sent" to the phone)
    new.starter@demo.example (an operative on the first day)

  Codes, e-mails and texts that would be sent are printed here.
`;
