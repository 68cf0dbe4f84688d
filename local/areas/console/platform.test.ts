/*
 * Drives the console's routes through requests to a backend whose records lie in a file of a
 * temporary folder, made anew for each test. Requests carry the token of a platform administrator
 * unless a test names somebody else. Results are checked on two levels: through the record
 * functions the areas use, and by a second connection that searches the stored JSON for a text.
 * Comparing those places before and after a correction shows whether a record was left behind.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type Backend, openBackend } from '../../backend.ts';
import { demoCompany } from '../../demo.ts';
import { users, usersOnRecord } from '../../people.ts';
import { issueToken } from '../../tokens.ts';
import { fileAt, fileDocument } from '../drive/records.ts';
import { hazardAttachments } from '../safety-hub/records.ts';
import { sitesOf } from '../sites/records.ts';
import { members } from '../sites/visits.ts';

/** What the platform's administrators correct in their console must cost a company none of its records. */

let backend: Backend;
let folder: string;
beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'platform-'));
  backend = await openBackend({ quiet: true, file: join(folder, 'records.db') });
});
// The database is closed before its folder goes, as some systems refuse to delete an open file.
afterEach(() => {
  backend.close();
  rmSync(folder, { recursive: true });
});

const demo = () => ({ store: backend.store, company: demoCompany });
/**
 * Looked up anew at each call, so after a role changes the same call can return somebody else.
 */
const person = (role: 'admin' | 'operative' | 'company_admin') => users(backend.store, demoCompany).first({ role })!;

/**
 * A reply that is a list becomes an object with the keys 0, 1 and so on, which is why a test can
 * read `[0]` from it. The HTTP status comes last and wins over a `status` in the body.
 */
async function asked(route: string, body?: object, who = person('admin')) {
  const [method, path] = route.split(' ');
  const headers = { 'Content-Type': 'application/json', Authorization: issueToken(backend.store, who) };
  const reply = await backend.fetch(
    new Request(`http://127.0.0.1${path}`, { method, headers, body: JSON.stringify(body) }),
  );
  return { ...(await reply.json()), status: reply.status };
}

/** Which fields of which records hold exactly this text. */
function placesOf(text: string) {
  // json_tree visits nested values too, and `atom = ?` wants the entire text: DB-9 inside a longer
  // path is no match. Paths need a check of their own.
  const rows = new DatabaseSync(join(folder, 'records.db'), { readOnly: true })
    .prepare(
      `SELECT DISTINCT kind || ' ' || key AS place FROM records, json_tree(body)
       WHERE company = ? AND atom = ? ORDER BY place`,
    )
    .all(demoCompany, text);
  return rows.map(({ place }) => String(place));
}

test('a corrected site code takes all records along, and no two sites share one', async () => {
  const site = sitesOf(demo()).first({ site_name: 'Deansgate Basement' })!;
  const other = sitesOf(demo()).first(({ id }) => id !== site.id)!;
  // The attachment below keeps a path that leads through the site's folder, so a new code must
  // replace part of a text there.
  const stored_filename = fileDocument(demo(), { site: site.site_id, docType: 'photo', name: 'a.jpg', content: 'x' });
  const photo = hazardAttachments(demo()).add({ stored_filename } as Parameters<
    ReturnType<typeof hazardAttachments>['add']
  >[0]);
  const save = (changes: object) =>
    asked(`PUT /api/sites/${site.id}`, {
      name: site.site_name,
      code: site.site_id,
      company_id: demoCompany,
      location: site.address,
      ...changes,
    });

  // Lower case shows that codes clash whatever their case.
  expect((await save({ code: other.site_id.toLowerCase() })).status).toBe(409);
  expect((await save({ company_id: 'CALDER' })).status).toBe(409);
  const places = placesOf(site.site_id);
  // Without this, two empty lists would satisfy the comparison below.
  expect(places).toContain('incidents_register site_id');
  expect((await save({ code: 'DB-9' })).status).toBe(200);
  expect(placesOf(site.site_id)).toEqual([]);
  expect(placesOf('DB-9')).toEqual(places);
  expect(fileAt(demo(), hazardAttachments(demo()).get(photo.id)!.stored_filename).site).toBe('DB-9');
  expect(sitesOf(demo()).get(site.id)).toMatchObject({ lat: site.lat, lng: site.lng });
  // With the address gone and an empty location sent, the place has not changed, so the pin has to
  // stay.
  sitesOf(demo()).change(site.id, { address: undefined });
  await save({ name: 'Basement', code: 'DB-9', location: '' });
  expect(sitesOf(demo()).get(site.id), 'placed on the map alone').toMatchObject({
    lat: site.lat,
    site_name: 'Basement',
  });
});

test('a corrected address takes the day’s exposure and the site along', async () => {
  const { id, contact_name, email, role } = person('operative');
  const exposure = async () => {
    // The token is made from the user as now stored, since the address changes between the two
    // calls.
    const { items } = await asked('GET /api/havs/daily', undefined, users(backend.store).get(id)!);
    return items.map(({ daily_points }: { daily_points: number }) => daily_points);
  };
  const before = await exposure();
  expect(before[0]).toBeGreaterThan(0);
  const fields = { name: contact_name, email: 'Ann@new.example', role, status: 'active' };
  expect((await asked(`PUT /api/users/${id}`, fields)).status).toBe(200);
  expect(placesOf(email)).toEqual([]);
  expect(await exposure()).toEqual(before);
  expect(members(demo()).first({ user_email: 'ann@new.example' })).toBeDefined();
});

test('role, status and deletion do the whole work, and a new operative can begin', async () => {
  const { id, contact_name: name, email } = person('company_admin');
  const save = (changes: object) =>
    asked(`PUT /api/users/${id}`, { name, email, role: 'company_admin', status: 'active', ...changes });
  // Role and status change in one save here. The next save switches the person on again, who must
  // then have an operative's permissions.
  await save({ role: 'operative', status: 'inactive' });
  expect(users(backend.store).get(id), 'neither listed nor written to').toBeUndefined();
  await save({ role: 'operative' });
  expect(users(backend.store).get(id)!.permissions).toEqual(person('operative').permissions);

  expect((await asked(`DELETE /api/users/${id}`)).status).toBe(200);
  expect(usersOnRecord(backend.store).get(id), 'their claims name them').toMatchObject({ contact_name: name });
  const isListed = async () => (await asked(`GET /api/users?search=${email}`))[0] !== undefined;
  expect(await isListed()).toBe(false);

  await asked('POST /api/users', { name: 'Jo', email: 'jo@new.example', role: 'operative', status: 'active' });
  const jo = users(backend.store).first({ email: 'jo@new.example' })!;
  expect(jo.permissions).toEqual(person('operative').permissions);
});

test.each(['PUT /api/company/sites/', 'PUT /api/sites/'])('%s moves the pin with the address', async (route) => {
  const { id, site_name: name, site_id: code, address } = sitesOf(demo()).first({ site_name: 'Deansgate Basement' })!;
  const move = async (location = '') => {
    await asked(route + id, { name, code, company_id: demoCompany, location }, person('admin'));
    return sitesOf(demo()).get(id)!;
  };
  const { lat } = sitesOf(demo()).get(id)!;
  expect((await move(address)).lat).toBe(lat);
  expect((await move('Boar Lane, Leeds')).lat).toBeCloseTo(53.79, 1);
  // An address that cannot be placed clears the pin, because the old one would point to the wrong
  // street.
  expect((await move('9 Quay Road, Nowhere')).lat).toBeUndefined();
});
