/*
 * Checks the figures and warnings that the screens show against records made for the purpose. Each
 * test writes to the store directly, through the same functions that the areas use, and then asks
 * a route as a user of a given role, so access rules and JSON are covered too. The backend is
 * opened again before every test. The demonstration records are there as well, which is why the
 * tests work on a site and operatives of their own, look at the end of a list, or compare before
 * with after.
 */
import { beforeEach, expect, test } from 'vitest';
import type { UserRole } from '../../../src/runtime/roles.ts';
import { type Backend, openBackend } from '../../backend.ts';
import { localDayOf, oneDay } from '../../days.ts';
import { demoCompany } from '../../demo.ts';
import { addPerson, companies, users } from '../../people.ts';
import { issueToken } from '../../tokens.ts';
import { fileDocument } from '../drive/records.ts';
import { fileEntry, type PlantItem, requestSignature } from '../registers/records.ts';
import { raiseHazard } from '../safety-hub/records.ts';
import { sitesOf } from '../sites/records.ts';
import { members } from '../sites/visits.ts';
import { addTraining, type SavedTraining } from '../training/records.ts';

/** Nothing is called safe, compliant or in date unless a record says so. */

let backend: Backend;
const site_id = 'T-1';
/**
 * A function, because `backend` is replaced before each test and has no value yet when this line
 * runs.
 */
const demo = () => ({ store: backend.store, company: demoCompany });
/**
 * The local calendar day, counted from today: `day(-1)` is yesterday and `day(7)` a week ahead.
 */
const day = (days: number) => localDayOf(new Date(Date.now() + days * oneDay));

beforeEach(async () => {
  backend = await openBackend({ quiet: true });
  // Copies a demonstration site to have all its fields filled, then gives it a number and name of
  // its own.
  sitesOf(demo()).add({ ...sitesOf(demo()).first({})!, site_id, site_name: 'Test Yard' });
});

/**
 * Sends a POST if there is a body and a GET otherwise, as the first user with that role. The
 * status is not looked at: a refusal shows only in that the expected fields are missing from the
 * answer.
 */
async function ask(role: UserRole, path: string, body?: object) {
  const request = {
    method: body ? 'POST' : 'GET',
    headers: { Authorization: issueToken(backend.store, users(backend.store, demoCompany).first({ role })!) },
    body: JSON.stringify(body),
  };
  return (await backend.fetch(new Request(`http://127.0.0.1/api/${path}`, request))).json();
}

/**
 * The email address is made from the name, so use each name once in a test.
 */
function newOperative(contact_name: string) {
  const email = `${contact_name.toLowerCase()}@demo.example`;
  const person = addPerson(backend.store, { company_id: demoCompany, role: 'operative', email, contact_name }, 'x');
  // Membership points to the site by its record's `id`, not by the number "T-1". Without it, the
  // operative would not belong to the test site.
  members(demo()).add({
    site_pk: sitesOf(demo()).first({ site_id })!.id,
    user_email: person.email,
    role: 'operative',
  });
  return person;
}

/**
 * `card` is spread last, so a test can replace the awarding body as well as add to the card.
 */
const hold = ({ id, contact_name }: ReturnType<typeof newOperative>, card: Partial<SavedTraining>) =>
  addTraining(demo(), { operative_id: id, name: contact_name, awarding_body: 'CSCS', ...card });

/**
 * In use unless `item` says otherwise, since the status decides whether a missing certificate
 * matters.
 */
const plant = (item: Partial<PlantItem>) =>
  fileEntry(demo(), 'plant', { site_id, status: 'ACTIVE', plant_name: 'Hoist', ...item });

test('the safety dashboard flags what is open in any of the site’s registers', async () => {
  const alerts = async () => (await ask('site_manager', `safety/dashboard?site_id=${site_id}`)).alerts;
  // `toMatchObject` also compares the length of an array, so this is the only alert of a site with
  // nothing on file.
  expect(await alerts()).toMatchObject([{ detail: 'No toolbox talk is on file' }]);
  fileDocument(demo(), { site: site_id, docType: 'toolbox', name: 'Talk.pdf', content: '' });
  expect(await alerts()).toEqual([]);

  // Of the six findings that follow, the closed near miss and the hazard rated low must not
  // appear. The other four must, in the order expected below.
  fileEntry(demo(), 'incidents', { site_id, status: 'OPEN', type: 'DANGEROUS_OCCURRENCE' });
  fileEntry(demo(), 'incidents', { site_id, status: 'CLOSED', type: 'NEAR_MISS' });
  raiseHazard(demo(), { site_id, title: 'Open shaft' });
  raiseHazard(demo(), { site_id, title: 'Puddle', risk_rating: 'Low' });
  const defect = { id: 1, description: 'Brake fails', reported_by: null, reported_at: day(0), status: 'OPEN' };
  plant({ certificates: [{ certificate_type: 'LOLER', expiry_date: day(-1) }], defects: [defect] });
  expect(await alerts()).toMatchObject([
    { severity: 'high', detail: 'Open shaft' },
    { severity: 'high', detail: 'dangerous occurrence' },
    { severity: 'high', detail: 'Hoist: Brake fails' },
    { severity: 'high', detail: `Hoist: LOLER ran out on ${day(-1)}` },
  ]);
  // A hazard without a site belongs to no site's dashboard, so it is looked for on the one for the
  // whole company, where it comes first.
  raiseHazard(demo(), { site_id: '', title: 'Gas smell' });
  expect((await ask('site_manager', 'safety/dashboard')).alerts[0]).toMatchObject({ detail: 'Gas smell' });
});

test('plant in use needs attention until it has a certificate that holds', async () => {
  // Called without a date, this still gives a certificate, which is a different case from having
  // none at all.
  const loler = (expiry_date?: string) => ({ certificates: [{ certificate_type: 'LOLER', expiry_date }] });
  plant({ plant_name: 'without a certificate' });
  plant({ plant_name: 'without a date', ...loler() });
  plant({ plant_name: 'ran out yesterday', ...loler(day(-1)) });
  plant({ plant_name: 'runs out next week', ...loler(day(7)) });
  plant({ plant_name: 'holds for long', ...loler(day(90)) });
  // This and the next two have no certificate either, yet must not be flagged: one is not in use,
  // and the others are exempt by their name or type.
  plant({ plant_name: 'off hire', status: 'OFF_HIRE' });
  plant({ plant_name: 'Road plates' });
  plant({ plant_name: 'Kerb lifter', plant_type: 'Hand tool' });
  const { items, counters } = await ask('site_manager', `plant/register?site_id=${site_id}`);
  const needing = (items as (PlantItem & { has_certificates_attention: boolean })[])
    .filter((item) => item.has_certificates_attention)
    .map(({ plant_name }) => plant_name);
  // The register lists the newest entry first, so the names come back in the reverse of the order
  // in which they were filed.
  expect(needing).toEqual(['runs out next week', 'ran out yesterday', 'without a date', 'without a certificate']);
  // The counter covers the same four items, including those whose certificate is missing, undated
  // or already out of date.
  expect(counters.plant_certificates_expiring).toBe(4);
});

test('a renewed card, a replaced RAMS and an expired permit need no more action, an undated card does', async () => {
  const [renewed, driver, undated] = ['Rena', 'Dino', 'Una'].map(newOperative);
  // Two cards of the same kind: the one that runs for another 400 days replaces the one that
  // ended.
  hold(renewed!, { plant_expiry: day(-5) });
  hold(renewed!, { plant_expiry: day(400) });
  // Both cards are CPCS but for different machines, so the valid one for the dumper does not renew
  // the one for the crane.
  hold(driver!, { awarding_body: 'CPCS', qualifications: 'Crane', plant_expiry: day(-5) });
  hold(driver!, { awarding_body: 'CPCS', qualifications: 'Dumper', plant_expiry: day(400) });
  hold(undated!, { plant_expiry: 'for ever' });
  const rams = fileEntry(demo(), 'rams', { site_id, status: 'ISSUED', version: 2, date_issued: day(0) });
  // The signature is asked for version 1 while version 2 is on file, so it must no longer count as
  // outstanding.
  requestSignature(demo(), 'RAMS', { ...rams, version: 1 }, renewed!);
  // Still marked as open, but its validity ended yesterday, so nobody has to sign it any more.
  const permit = { site_id, status: 'OPEN', version: 1, date_issued: day(-2), valid_to: day(-1) };
  requestSignature(demo(), 'PERMIT', fileEntry(demo(), 'permits', permit), renewed!);

  const { operatives } = await ask('company_admin', 'compliance/summary');
  // Operatives are listed in the order they were added, so the last three are the ones made here.
  expect(operatives.slice(-3)).toEqual([
    { name: 'Rena', compliance_status: 'Compliant', issues: [] },
    { name: 'Dino', compliance_status: 'Action needed', issues: [`A card expired on ${day(-5)}`] },
    { name: 'Una', compliance_status: 'Action needed', issues: ['A card has no expiry date'] },
  ]);
  newOperative('Nemo');
  // Expired is Dino's crane card. Unknown are Una, whose card has no usable date, and Nemo, who
  // has no card. The cards that run for 400 days lie beyond the 60 asked for.
  expect(await ask('site_manager', 'storage/training-expiry', { site_id, within_days: 60 })).toMatchObject({
    expired_count: 1,
    expiring_count: 0,
    unknown_count: 2,
  });
});

test('accidents count for the day on which they happened, and for their own site of two with one name', async () => {
  const [basement] = sitesOf(demo()).all();
  // Gives two sites the same name, which makes the reports add the number in brackets to tell them
  // apart.
  sitesOf(demo()).change(sitesOf(demo()).first({ site_id })!.id, { site_name: basement!.site_name });
  const fall = { site_id, type: 'ACCIDENT_INJURY', status: 'OPEN', description: 'A fall' } as const;
  fileEntry(demo(), 'incidents', { ...fall, occurred_at: '2026-03-01T17:30' });
  // "Monday" is not a date, so this accident counts for the day it was saved, which is today.
  fileEntry(demo(), 'incidents', { ...fall, occurred_at: 'Monday' });
  const { records } = await ask('company_admin', 'analytics/safety');
  const site = `${basement!.site_name} (${site_id})`;
  expect(records.slice(-2)).toMatchObject([
    { date: '2026-03-01', site },
    { date: day(0), site },
  ]);
  const { anomalies } = await ask('company_admin', 'ai/insights');
  // Two open incidents at one site are just enough for an anomaly. The text is matched in part
  // because a remark about its origin follows it.
  expect(anomalies).toContainEqual(expect.stringContaining(`${site} has 2 open incidents`));
});

test('a company without operatives has no compliance rate', async () => {
  // Removes the demonstration operatives altogether, so that the rate has nothing to divide by.
  for (const { id } of users(backend.store, demoCompany).all({ role: 'operative' })) users(backend.store).remove(id);
  expect(await ask('company_admin', 'analytics/summary')).not.toHaveProperty('compliance_rate');
});

test('the directors’ totals count records, and an invented company says what it is', async () => {
  // The demonstration has totals of its own, so only the difference that Otto and his expired card
  // make is checked: one in each of four figures.
  const before = await ask('director', 'director/overview');
  const otto = newOperative('Otto');
  hold(otto, { plant_expiry: day(-1) });
  const after = await ask('director', 'director/overview');
  for (const figure of ['users_total', 'operatives_total', 'compliance_total', 'compliance_expired'])
    expect(after[figure] - before[figure], figure).toBe(1);
  // Disabling him must take his card out of the totals too, not just the person.
  users(backend.store).change(otto.id, { disabled: true });
  expect(await ask('director', 'director/overview')).toEqual(before);
  const { companies: rows } = await ask('director', 'director/companies');
  const marked = rows.filter(({ name }: { name: string }) => name.endsWith('(Sample data)'));
  expect(after.companies_total).toBe(companies(backend.store).all().length - marked.length);
  // Fixes the number of sample companies. If none were marked, the check above would pass with all
  // of them counted as real.
  expect(marked).toHaveLength(4);
});
