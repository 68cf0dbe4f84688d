/*
 * Checks the console's formatting functions with small literal inputs and exact results: masked
 * addresses, the CSV export, money and storage, the places of the chart's bars and the wording of
 * refused requests. None of the cases needs a page or a server.
 */
import { expect, test } from 'vitest';
import { moneyGBP } from '../../ui/money.ts';
import { companiesCsv } from './companies.ts';
import { bytesToGB, maskEmail } from './formats.ts';
import { placeBars } from './overview.ts';
import { refusal } from './request.ts';

// Covers both ways to lack a name before the @, a two-letter word that gets one star, and an empty
// domain, for which the word "domain" is masked.
test.each([
  ['  ', ''],
  ['nobody', 'redacted'],
  ['@demo.example', 'redacted'],
  ['admin@harbour.co.uk', 'a***n@h***r.co.uk'],
  ['jo@x.example', 'j*@x*.example'],
  ['admin@', 'a***n@d***n'],
])('in privacy mode %j shows as %j', (email, shown) => {
  expect(maskEmail(email)).toBe(shown);
});

test('companies are exported with every cell quoted, and none that runs as a formula', () => {
  // One company each for doubled quotes and a trimmed address, for the fallback name, and for a
  // name starting with "=", which gets an apostrophe in front.
  const companies = [
    { id: 1, name: 'Pike, "Sons"', active_seats: 3, admin_email: ' ann@pike.example ' },
    { id: 2, subscription_status: 'active', stripe_customer_id: 'cus_2' },
    { id: 3, name: '=HYPERLINK("http://x")' },
  ];
  expect(companiesCsv(companies, false).split('\n')).toEqual([
    '"company_id","company_name","subscription_status","active_seats","price_per_seat_year","invoice_year_est","admin_email","stripe_customer_id","stripe_subscription_id"',
    '"1","Pike, ""Sons""","","3","","","ann@pike.example","",""',
    '"2","Company #2","active","","","","","cus_2",""',
    `"3","'=HYPERLINK(""http://x"")","","","","","","",""`,
  ]);
  expect(companiesCsv(companies, true)).toContain('"a***n@p***e.example"');
});

// Zero is an amount and stays "£0"; only what is no number becomes a dash.
test('absent money is a dash, and no storage is none', () => {
  expect([moneyGBP(0), moneyGBP(1234.6), moneyGBP(null), moneyGBP('many')]).toEqual(['£0', '£1,235', '—', '—']);
  expect([bytesToGB(1024 ** 3 * 1.5), bytesToGB(-1), bytesToGB(undefined)]).toEqual(['1.50 GB', '0 GB', '0 GB']);
});

test('the chart fills its surface, and an empty bar can still be seen', () => {
  // Of 920, 884 lie within the insets; less four gaps of 14 that leaves 828, so five bars of 165.
  // The 3 left over shift the first bar by 1, to 19.
  const [companies, active] = placeBars({ companies_total: 40, companies_active: -3 }, 920, 240);
  expect(companies).toMatchObject({ x: 19, y: 34, width: 165, height: 164 });
  expect(active).toMatchObject({ x: 198, value: 0, height: 2 });
});

// A detail that repeats the message is told once, and a raw body is not told at all.
test.each([
  [500, { raw: '<html>' }, 'HTTP 500'],
  [500, { message: 'Down', detail: 'Down' }, 'HTTP 500: Down'],
  [409, { error: 'Busy', detail: 'Try later' }, 'HTTP 409: Busy: Try later'],
])('status %i with %j is told as %j', (status, body, text) => {
  expect(refusal(status, body)).toBe(text);
});
