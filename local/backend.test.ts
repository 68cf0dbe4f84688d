import { beforeAll, describe, expect, test } from 'vitest';
import { type Area, type Asked, forAnyone } from './area.ts';
import { documentsOf, isInForce } from './areas/registers/records.ts';
import { type Backend, openBackend } from './backend.ts';
import { demoCompany, seedDemo } from './demo.ts';
import { users } from './people.ts';
import { routesOf } from './routes.ts';
import { signedAddresses } from './signed-addresses.ts';
import { kind, openStore } from './store.ts';
import { issueToken } from './tokens.ts';

const areaWith = (...names: string[]): Area => ({
  routes: Object.fromEntries(names.map((name) => [name, forAnyone(() => {})])),
});
const named = (areas: Record<string, Area>) => new Map(Object.entries(areas));

describe('what two areas could do to each other', () => {
  test('a route that both answer stops the start, whatever they call its parameter', () => {
    const areas = named({ one: areaWith('GET /api/tags/:id'), other: areaWith('GET /api/tags/:tag') });
    expect(() => routesOf(areas)).toThrow('answered twice: in one and in other');
  });

  test('a fixed path is tried before an open one of an earlier area', () => {
    const areas = named({ one: areaWith('GET /api/tags/:id'), other: areaWith('GET /api/tags/list') });
    expect(routesOf(areas).map(({ path }) => path)).toEqual(['/api/tags/list', '/api/tags/:id']);
  });

  test('a kind of record has one owner', () => {
    expect(() => kind('users')).toThrow('two kinds of record');
  });
});

test('a new area is seeded into an existing store, and no other again', () => {
  const store = openStore();
  const seeded: string[] = [];
  const seeding = (name: string, after?: string[]): Area => ({ routes: {}, after, seed: () => void seeded.push(name) });
  seedDemo(store, named({ old: seeding('old') }));
  seedDemo(store, named({ fresh: seeding('fresh', ['old']), old: seeding('old') }));
  expect(seeded).toEqual(['old', 'fresh']);
  expect(() => seedDemo(store, named({ late: seeding('late', ['mistyped']) }))).toThrow('mistyped');
});

test('a request takes no screen of the same address, and only pages of this machine may ask from elsewhere', async () => {
  const backend = await openBackend({ quiet: true });
  expect(backend.answers('POST', '/chat-service/chat')).toBe(true);
  expect(backend.answers('GET', '/chat-service/chat')).toBe(false);

  const allowedFor = async (Origin: string) => {
    const answer = await backend.fetch(
      new Request('http://127.0.0.1/api/me', { method: 'OPTIONS', headers: { Origin } }),
    );
    return answer.headers.get('Access-Control-Allow-Origin');
  };
  expect(await allowedFor('http://localhost:4000')).toBe('http://localhost:4000');
  expect(await allowedFor('https://elsewhere.example')).toBeNull();
  backend.close();
});

describe('what the backend refuses', () => {
  let backend: Backend;
  beforeAll(async () => void (backend = await openBackend({ quiet: true })));

  const demo = () => ({ store: backend.store, company: demoCompany });
  const operative = () => users(backend.store, demoCompany).first({ role: 'operative' })!;
  const token = () => issueToken(backend.store, operative());
  const ask = (path: string, body?: object, Authorization = token()) =>
    backend.fetch(
      new Request(new URL(path, 'http://127.0.0.1'), {
        method: body ? 'POST' : 'GET',
        headers: { Authorization },
        body: JSON.stringify(body),
      }),
    );

  function signOlderVersion() {
    const { id, version } = documentsOf(demo(), 'RAMS').first(isInForce)!;
    const signature = `data:image/png;base64,${'A'.repeat(200)}`;
    const signed = { doc_type: 'RAMS', doc_id: id, version: version - 1, operative_id: operative().id, signature };
    return ask('/api/sign/sign', signed);
  }

  function openAddressPastItsTime() {
    const asked = { store: backend.store, request: new Request('http://127.0.0.1') } as Asked;
    return ask(signedAddresses('/api/vault/open').make(asked, { company: demoCompany, id: 1 }, -1));
  }

  const form = { form_name: 'Ladder', form_id: 'FORM_004', fields: {}, assignment: { company_id: 'CALDER' } };
  const forged = () => token().replace(/[^.]+$/, (signature) => 'A'.repeat(signature.length));

  test.each([
    ['a token with a wrong signature of the right length', 401, () => ask('/api/users/me', undefined, forged())],
    ['a form that names another company', 403, () => ask('/api/save-form', form)],
    ['a signature for an outdated version', 409, signOlderVersion],
    ['an address past its time', 410, openAddressPastItsTime],
  ])('%s: %d', async (_, status, send) => expect((await send()).status).toBe(status));
});
