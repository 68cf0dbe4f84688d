// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

/** A page that opens now, with whoever is signed in. */
async function openPage() {
  // owner.ts keeps its user in a module variable, so a fresh import stands for a separate page,
  // while localStorage stays common to all of them.
  vi.resetModules();
  return { ...(await import('./owner.ts')), ...(await import('./stored.ts')) };
}

/**
 * The address must be stored before the import, because owner.ts reads the signed-in user while it
 * loads.
 */
async function signIn(email: string, company?: string) {
  localStorage.setItem('userEmail', email);
  const page = await openPage();
  if (company) page.noteCompany(company);
  return page;
}

beforeEach(() => localStorage.clear());
// Lifts the `setItem` spy, which would otherwise go on refusing form marks in later tests.
afterEach(() => vi.restoreAllMocks());

test('each company finds its own under the usual key, and a personal setting stays with its person', async () => {
  const ann = await signIn('ann@north', 'NORTH');
  ann.writeStored('CLIENTS', 'of North');
  ann.writeStored('bv_mileage_auto_enabled', '1');

  const rita = await signIn('rita@calder');
  // The shelf's holder is `north`, and Rita counts as her own owner for now, so `placeOf` sends
  // her to `CLIENTS:rita@calder`, where nothing lies.
  expect(rita.readStored('CLIENTS'), 'before her company is known').toBe('');
  rita.noteCompany('CALDER');
  // The hand-over has put Ann's value under `CLIENTS:north` and filled the plain key from
  // `CLIENTS:calder`, which was absent. The key must then be gone, not hold an empty string.
  expect(localStorage.getItem('CLIENTS')).toBeNull();
  rita.writeStored('CLIENTS', 'of Calder');

  const ben = await signIn('ben@north', 'north');
  expect(localStorage.getItem('CLIENTS')).toBe('of North');
  expect(ben.readStored('bv_mileage_auto_enabled')).toBe('');
  expect((await signIn('Ann@North', 'NORTH')).readStored('bv_mileage_auto_enabled')).toBe('1');
  expect((await signIn('rita@calder', 'CALDER')).readStored('CLIENTS')).toBe('of Calder');
});

test('what somebody began without a company goes with them to their first one, and stays there', async () => {
  const jo = await signIn('jo@new');
  jo.noteCompany('');
  jo.writeStored('CLIENTS', 'typed before');
  jo.markForm('before');
  jo.noteCompany('NORTH');
  expect([jo.readStored('CLIENTS'), jo.isOwnForm('before')]).toEqual(['typed before', true]);

  // Up to here the holder key and the form's mark still say `jo@new`, which reads as `north`
  // through Jo's company entry. `noteCompany` has to rewrite both to `north` before that entry
  // becomes `calder`, or they would follow Jo there.
  jo.noteCompany('CALDER');
  expect([jo.readStored('CLIENTS'), jo.isOwnForm('before')]).toEqual(['', false]);
  const ben = await signIn('ben@north', 'NORTH');
  expect([ben.readStored('CLIENTS'), ben.isOwnForm('before')]).toEqual(['typed before', true]);
});

test('a page that stays open writes to its own company, and takes nothing back from the newcomer', async () => {
  const ann = await signIn('ann@north', 'NORTH');
  const rita = await signIn('rita@calder', 'CALDER');
  ann.writeStored('CLIENTS', 'typed late');
  // Rita is signed in by now, so this returns early and no hand-over takes the shelf back from her
  // page.
  ann.noteCompany('NORTH');
  expect(rita.readStored('CLIENTS')).toBe('');
  expect(localStorage.getItem('CLIENTS')).toBeNull();
  expect((await signIn('ann@north', 'NORTH')).readStored('CLIENTS')).toBe('typed late');
});

test('a device too full for the hand-over loses nothing and shows nothing', async () => {
  (await signIn('ann@north', 'NORTH')).writeStored('CLIENTS', 'of North');
  localStorage.setItem('offlineFormQueue', '[{"created_at":"then"}]');
  // Taken before the spy is set, since the mock would otherwise call itself.
  const { setItem } = Storage.prototype;
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(function (this: Storage, key, value) {
    if (key.startsWith('offlineFormFor-')) throw new Error('full');
    setItem.call(this, key, value);
  });
  // The refused mark leaves `north` as holder. Rita is therefore sent to `CLIENTS:calder`, and the
  // unmarked form still counts as North's.
  const rita = await signIn('rita@calder', 'CALDER');
  expect([rita.readStored('CLIENTS'), rita.isOwnForm('then')]).toEqual(['', false]);
  const ann = await signIn('ann@north', 'NORTH');
  expect([ann.readStored('CLIENTS'), ann.isOwnForm('then')]).toEqual(['of North', true]);
});

test('forms that wait without a mark stay with the company that had the device', async () => {
  localStorage.setItem('offlineFormQueue', '[{"created_at":"queued"}]');
  localStorage.setItem('offlineFormSending-on its way', '{}');
  const owns = async (email: string, company: string) => {
    const page = await signIn(email, company);
    return ['queued', 'on its way'].map((madeAt) => page.isOwnForm(madeAt));
  };
  expect(await owns('ann@north', 'NORTH')).toEqual([true, true]);
  // Rita's hand-over marks both forms with the old holder, `north`, as the shelf passes to
  // `calder`; without marks they would count as the new holder's.
  expect(await owns('rita@calder', 'CALDER')).toEqual([false, false]);
  expect(await owns('ben@north', 'NORTH')).toEqual([true, true]);
});

test('without an account, a form belongs to the company that its link names', async () => {
  (await signIn('ann@north', 'NORTH')).markForm('by Ann');
  localStorage.removeItem('userEmail');
  const page = await openPage();
  // North still holds the device, so without the name from the link this form would be marked
  // `north`.
  page.markForm('from a link', 'Calder');
  expect(page.isOwnForm('from a link', 'Calder')).toBe(true);
  expect((await signIn('ben@north', 'NORTH')).isOwnForm('from a link')).toBe(false);
});
