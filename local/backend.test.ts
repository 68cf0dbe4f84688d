import { describe, expect, test } from 'vitest';
import { type Area, forAnyone } from './area.ts';
import { openBackend } from './backend.ts';
import { seedDemo } from './demo.ts';
import { routesOf } from './routes.ts';
import { kind, openStore } from './store.ts';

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
