/*
 * Tests the money screens from end to end, and the small readers and reckoners beneath them
 * directly. Each test gets a backend of its own, so claims and payments of one cannot show up in
 * another. Most requests go through call, which signs in as a person of the given role, while demo
 * reaches into the same store to prepare records or check them. Where a list of statuses is
 * expected, the order of the requests is the point: each one depends on what the ones before it
 * did.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { UserRole } from '../../../src/runtime/roles.ts';
import { type Backend, openBackend } from '../../backend.ts';
import { today } from '../../days.ts';
import { demoCompany } from '../../demo.ts';
import { accountByEmail, users } from '../../people.ts';
import { issueToken } from '../../tokens.ts';
import { sitesOf } from '../sites/records.ts';
import { claimMileage, claimsOf, mileagePence } from './claims.ts';
import { cashSnapshots } from './records.ts';
import { dueDayIn, totalIn } from './supplier-invoices.ts';

/** The figures of all screens hang together, and nothing is paid twice or by the wrong person. */

let backend: Backend;
beforeEach(async () => void (backend = await openBackend({ quiet: true })));

const demo = () => ({ store: backend.store, company: demoCompany });
/**
 * The first person of a role, so repeated calls for one role act as the same user.
 */
const person = (role: UserRole) => users(backend.store, demoCompany).first({ role })!;

/**
 * A body makes the request a POST. Without one, JSON.stringify gives undefined and the GET goes
 * out with no body, as Request demands.
 */
async function call(role: UserRole, path: string, body?: object) {
  const request = {
    method: body ? 'POST' : 'GET',
    headers: { Authorization: issueToken(backend.store, person(role)) },
    body: JSON.stringify(body),
  };
  const reply = await backend.fetch(new Request(`http://127.0.0.1/api/${path}`, request));
  // The HTTP status comes last, so it replaces a field named status in the reply itself.
  return { ...(await reply.json()), status: reply.status };
}
const statusOf = async (...request: Parameters<typeof call>) => (await call(...request)).status;
const cash = async () => (await call('qs', 'subcontractor/insights')).cash_balance_pence;

// The third row crosses the limit: 50 miles at 45 pence and 50 at 25 make 2,250 + 1,250 = 3,500.
// The second rounds 31.5 up to 32.
test.each([
  [12.4, 0, 558],
  [0.7, 0, 32],
  [100, 9950, 3500],
  [10, 12_000, 250],
])('%d miles after %d are %d pence', (miles, before, pence) => {
  expect(mileagePence(miles, before)).toBe(pence);
});

test('the higher rate begins again on 6 April', () => {
  const claim = (date: string, miles: number) =>
    claimMileage(demo(), { user: person('buyer').id, date, miles, description: '', site_pk: null }).amount_pence;
  // The claims are made in this order. The first uses up all 10,000 miles, so 5 April pays 10 ×
  // 25, and a day later a new year pays 10 × 45.
  expect([claim('2020-01-10', 10_000), claim('2020-04-05', 10), claim('2020-04-06', 10)]).toEqual([450_000, 250, 450]);
});

test.each(['operative', 'supplier', 'architect'] as const)('the books are closed to the %s', async (role) => {
  for (const path of ['subcontractor/insights', 'subcontractor/ledger/entries', 'finance/dashboard'])
    expect(await statusOf(role, path)).toBe(403);
});

test('a claim is approved, then paid once, by those who may', async () => {
  const before = await cash();
  const { id } = await call('buyer', 'subcontractor/expenses/claims', {
    kind: 'mileage',
    claim_date: today(),
    miles: '10',
  });
  const move = (role: UserRole, status: string) =>
    statusOf(role, `subcontractor/expenses/claims/${id}/status`, { status });
  // The buyer may not approve, and a claim that is merely submitted cannot be paid yet, even by
  // someone who may pay.
  expect([await move('buyer', 'approved'), await move('qs', 'paid'), await move('qs', 'approved')]).toEqual([
    403, 409, 200,
  ]);
  expect([await move('qs', 'paid'), await move('qs', 'paid')]).toEqual([200, 409]);
  // Ten miles at 45 pence left the account once, although payment was asked for twice.
  expect(await cash()).toBe(before - 450);
  expect((await call('buyer', 'subcontractor/reports/remittance')).rows).toMatchObject([{ id, status: 'paid' }]);
});

test('the statement tells apart two sites of one name', async () => {
  const sites = sitesOf(demo());
  const { id, ...model } = sites.first({})!;
  // The copy keeps the site's name and differs in its site_id, which is what the statement has to
  // add.
  const { id: site_pk } = sites.add({ ...model, site_id: `T-${id}` });
  claimMileage(demo(), { user: person('buyer').id, date: today(), miles: 1, description: '', site_pk });
  const { rows } = await call('buyer', 'subcontractor/reports/remittance');
  expect(rows[0].site_name).toBe(`${model.site_name} (T-${id})`);
});

test('only a business trip is claimed: once, for the local day, and with later miles until it is approved', async () => {
  // In London summer time 23:30 UTC on 31 May is half past midnight on 1 June, the day the claim
  // must bear. The zone is put back when the test ends, whatever its outcome.
  vi.stubEnv('TZ', 'Europe/London');
  onTestFinished(() => void vi.unstubAllEnvs());
  let trip_id: number;
  const stop = (role: UserRole, miles_total: number) =>
    statusOf(role, 'mileage/trips/stop', { trip_id, stopped_at: '2026-06-01T01:00:00Z', miles_total });
  // Trips without a kind and personal ones are stopped in the same way, but must leave no claim
  // behind.
  for (const trip_kind of [null, 'personal', 'business']) {
    trip_id = (await call('buyer', 'mileage/trips/start', { trip_kind, started_at: '2026-05-31T23:30:00Z' })).trip.id;
    // A trip of somebody else is reported as not found.
    expect(await stop('qs', 5)).toBe(404);
    // Stopping again is accepted. The claim follows the miles up from 5 to 20 and does not fall
    // back to 3.
    for (const miles of [5, 5, 20, 3]) expect(await stop('buyer', miles)).toBe(200);
  }
  const claims = () => claimsOf(demo()).all({ user: person('buyer').id });
  claimsOf(demo()).change(claims()[0]!.id, { status: 'approved' });
  // After approval the same 20 miles still pass, but 35 are refused, and the claim stays at 20 ×
  // 45 = 900 pence.
  expect([await stop('buyer', 20), await stop('buyer', 35)]).toEqual([200, 409]);
  expect(claims()).toMatchObject([{ date: '2026-06-01', amount_pence: 900 }]);
});

test('an invoice, the payroll and a VAT return go out once', async () => {
  const before = await cash();
  const [invoice] = (await call('director', 'finance/invoices')).invoices;
  const act = (step: string) => statusOf('company_admin', `finance/invoices/${invoice.id}/${step}`, {});
  // Payment needs approval first, and once the invoice is paid neither step can be repeated.
  expect([await act('pay'), await act('approve'), await act('pay'), await act('approve'), await act('pay')]).toEqual([
    409, 200, 200, 409, 409,
  ]);
  // The screen gives pounds and the balance is in pence; rounding removes the fraction that the
  // multiplication may leave.
  expect(await cash()).toBe(before - Math.round(invoice.total * 100));
  for (const path of ['finance/payroll/run', 'finance/hmrc/vat-return/submit']) {
    const send = (role: UserRole) => statusOf(role, path, { period: 'Q1_2026' });
    // The first director's request succeeds and the second meets the mark it left.
    expect([await send('site_manager'), await send('director'), await send('director')]).toEqual([403, 200, 409]);
  }
  // Being a director of one company does not open the accounts of another.
  expect(await statusOf('director', 'finance/bank-accounts?company_id=CALDER')).toBe(403);
});

// Dates with slashes are read day first. A day that the calendar lacks gives undefined and does
// not roll over into March.
test.each([
  ['Due date: 2027-01-05', '2027-01-05'],
  ['Amount due: £12.50\nPayment due by 5/1/2027', '2027-01-05'],
  ['Payment due: 5 January 2027', '2027-01-05'],
  ['PAYMENT DUE 21st Sept. 2027', '2027-09-21'],
  ['Due: 31 February 2027', undefined],
  ['Payment due within 30 days', undefined],
])('an invoice with "%s" is due on %s', (text, day) => expect(dueDayIn(text)).toBe(day));

// The amount due wins over the total. A comma counts between thousands but not before pence, so
// '12,50' gives undefined and not a guess.
test.each([
  ['Total: £1,000\nVAT: £200\nAmount due: £1,200.50.', '1200.50'],
  ['Total: 1200', '1200'],
  ['Total: 12,50', undefined],
  ['Total: 1.200,50', undefined],
])('an invoice with "%s" asks for %s', (text, total) => expect(totalIn(text)).toBe(total));

test('what the books do not know is not made up', async () => {
  // With no snapshot left the balance is unknown, which is not the same as zero.
  for (const { id } of cashSnapshots(demo()).all()) cashSnapshots(demo()).remove(id);
  expect(await call('director', 'finance/ai/insights')).toMatchObject({ runway_months: null });
  expect(await call('director', 'finance/dashboard')).not.toHaveProperty('cash_balance');
  const replyTo = async (message: string) => (await call('director', 'ai/chat', { message })).reply;
  // The question also says 'owe', yet the tax answer must come alone.
  expect(await replyTo('How much VAT do I owe?')).toMatch(/^I cannot answer tax questions. Ask your accountant./);
  // 'power' contains 'owe', so this fails if words are matched inside others.
  expect(await replyTo('Which power tools?')).toMatch(/^Ask me about/);
  expect(await replyTo('Any overdue invoices?')).toContain('overdue');
  expect(await replyTo('How much cash is left?')).toMatch(/^No cash balance is recorded/);
  // A single pound is a known balance: below the month's spending, and a runway that rounds to 0.
  cashSnapshots(demo()).add({ as_of_date: today(), cash_balance_pence: 100 });
  expect(await call('director', 'finance/ai/insights')).toMatchObject({
    cash_flow_health: 'at risk',
    runway_months: 0,
  });
});

test('a purge frees the address that it names, and no other', async () => {
  const purge = (role: UserRole, email: string) => call(role, 'director/support/purge-subcontractor-email', { email });
  // Taken before the purge and without naming a company, so that the last check covers users of
  // all companies.
  const everybody = users(backend.store).all();
  const { id, email } = person('buyer');
  expect((await purge('company_admin', email)).status).toBe(403);
  expect((await purge('director', person('admin').email)).status).toBe(409);
  // The address without its first letter must find nobody: a part of an address is no match.
  expect(await purge('director', email.slice(1))).toMatchObject({ users_found: 0 });
  expect(await purge('director', email)).toMatchObject({ users_found: 1, portal_access_found: 1 });
  expect(accountByEmail(backend.store, email)).toBeUndefined();
  expect(users(backend.store).all((user) => user.id !== id)).toEqual(everybody.filter((user) => user.id !== id));
});
