/*
 * Takes mileage claims from entry through approval to payment, and lists them as data, CSV or PDF.
 * The amount is fixed when a claim is made, from its miles and those the same person has claimed
 * in that tax year. From then on the status alone steers it: a small table says which steps may
 * follow, and the step to paid books the expense. The three statements share one selection of
 * rows, so they agree for the same query and user.
 */
import { MILEAGE_BAR } from '../../../src/people/records.ts';
import { hasPermission } from '../../../src/runtime/permissions.ts';
import { asText } from '../../../src/runtime/text.ts';
import { area, type AskedByUser, type Demo, fileAnswer, forUsers, found, refuse } from '../../area.ts';
import { makePdf } from '../../pdf.ts';
import { type SavedUser, usersOnRecord } from '../../people.ts';
import { kind, type Reach } from '../../store.ts';
import { companyNameOf } from '../people/records.ts';
import { nameApart, sitesOf } from '../sites/records.ts';
import { bookExpense, checkedDay, csvAnswer, daysAgo, inPounds, sum, totalOf } from './records.ts';

/** Mileage claims, from the one who drove to the monthly statement. */

export interface Claim {
  user: number;
  kind: 'mileage';
  /**
   * Written year first, as in '2026-06-01', since days are compared and sorted as text.
   */
  date: string;
  miles: number;
  description: string;
  site_pk: number | null;
  amount_pence: number;
  status: 'submitted' | 'approved' | 'paid' | 'rejected';
  paid_ref?: string | null;
}

export const claimsOf = kind<Claim>('expense-claims');

/**
 * Pence for each mile up to the limit, pence beyond it, and the miles in a tax year at the higher
 * rate.
 */
const [fullRate, lowerRate, milesAtFullRate] = [45, 25, 10_000];
/**
 * Rounding clears the traces of binary fractions: 1.1 × 100 is slightly more than 110.
 */
const hundredths = (miles: number) => Math.round(miles * 100);
/** The tax year begins on 6 April. */
const taxYearOf = (day: string) => Number(day.slice(0, 4)) - (day.slice(5) < '04-06' ? 1 : 0);

/** Reckoned in hundredths of a mile, so that only the last step rounds. */
export function mileagePence(miles: number, claimedBefore: number) {
  // For 100 miles after 9,950, 5,000 hundredths remain at the full rate and 5,000 go to the lower:
  // (225,000 + 125,000) / 100 = 3,500 pence. Beyond the limit the remainder would be negative, so
  // it is held at zero.
  const atFullRate = Math.min(hundredths(miles), Math.max(0, hundredths(milesAtFullRate - claimedBefore)));
  return Math.round((atFullRate * fullRate + (hundredths(miles) - atFullRate) * lowerRate) / 100);
}

/**
 * The permission here is a bar: a user without a list of permissions may claim. For approval the
 * same user counts as having none.
 */
export const mayClaim = (user: SavedUser) => !user.permissions?.includes(MILEAGE_BAR);
const mayApprove = (user: SavedUser) => hasPermission('qs.view', user.permissions ?? []);

/**
 * Rounding comes before the check, so 0.004 becomes 0 and is refused. Text that is no number gives
 * NaN, which fails both comparisons and is refused too.
 */
export function checkedMiles(typed: unknown) {
  const miles = hundredths(Number(typed)) / 100;
  if (miles > 0 && miles <= 100_000) return miles;
  throw refuse(400, 'Enter the miles as a number above zero.');
}

export function claimMileage(reach: Reach, claim: Pick<Claim, 'user' | 'date' | 'miles' | 'description' | 'site_pk'>) {
  // Goes by the tax year and not by the order of days: 5 April 2020 belongs to 2019 and 6 April to
  // 2020. Rejected claims use up no miles. This must be read before the new claim is added, or the
  // claim would count against its own limit.
  const earlier = claimsOf(reach).all(
    ({ user, date, status }) =>
      user === claim.user && status !== 'rejected' && taxYearOf(date) === taxYearOf(claim.date),
  );
  const amount_pence = mileagePence(claim.miles, sum(earlier.map(({ miles }) => miles)));
  return claimsOf(reach).add({ ...claim, kind: 'mileage', amount_pence, status: 'submitted' });
}

function submit(asked: AskedByUser) {
  const { user, body } = asked;
  if (!mayClaim(user)) throw refuse(403, 'Mileage claims are disabled for your account.');
  if (body.kind !== 'mileage') throw refuse(400, 'Only mileage can be claimed.');
  // The claimant is the signed-in user and is not taken from the request. A site that is named
  // must be found among those within reach.
  const { id, amount_pence } = claimMileage(asked, {
    user: user.id,
    date: checkedDay(body.claim_date),
    miles: checkedMiles(body.miles),
    description: asText(body.description).slice(0, 255),
    site_pk: body.site_pk ? found(sitesOf(asked).get(body.site_pk), 'Site').id : null,
  });
  return { ok: true, id, amount_pence };
}

/**
 * Paid and rejected have no entry, so nothing follows them.
 */
const nextSteps: Partial<Record<Claim['status'], string[]>> = {
  submitted: ['approved', 'rejected'],
  approved: ['paid', 'rejected'],
};

function moveOn(asked: AskedByUser) {
  const { status, paid_ref } = asked.body;
  if (!mayApprove(asked.user)) throw refuse(403, 'You may not approve or pay claims.');
  const claim = found(claimsOf(asked).get(asked.params.id!), 'Claim');
  // The wanted status comes from the request; a word that the table does not list here is refused
  // like a step out of turn.
  if (!nextSteps[claim.status]?.includes(status)) throw refuse(409, `This claim is ${claim.status}.`);
  claimsOf(asked).change(claim.id, { status, paid_ref: asText(paid_ref) || null });
  // Paid can be reached from approved alone and never left, so a claim is booked once. The route
  // runs this in store.together, so that the check, the new status and the expense go together.
  if (status === 'paid') bookExpense(asked, claim.amount_pence, 'mileage', `Claim ${claim.id}`);
}

/** Whoever may not approve sees their own claims alone. */
function statement(asked: AskedByUser) {
  const { user, query } = asked;
  const [month = '', status, site] = ['month', 'status', 'site_pk'].map((name) => asText(query.get(name)));
  const siteNames = new Map(
    sitesOf(asked)
      .all()
      .map(({ id, site_id }) => [id, nameApart(asked, site_id)]),
  );
  const names = new Map(
    usersOnRecord(asked.store)
      .all()
      .map(({ id, contact_name }) => [id, contact_name]),
  );
  // The month is matched as the start of the date, so '2026-06' picks June. The newest day comes
  // first, and within a day the latest claim.
  const rows = claimsOf(asked)
    .all(mayApprove(user) ? {} : { user: user.id })
    .filter((claim) => claim.date.startsWith(month) && (!status || claim.status === status))
    .filter((claim) => !site || claim.site_pk === Number(site))
    .sort((one, other) => other.date.localeCompare(one.date) || other.id - one.id)
    .map((claim) => ({
      ...claim,
      site_name: siteNames.get(claim.site_pk ?? 0) ?? '',
      claimant: names.get(claim.user) ?? '',
    }));
  return { ok: true, rows, summary: { count: rows.length, total_pence: totalOf(rows) } };
}

function statementCsv(asked: AskedByUser) {
  // One list gives both the headings and the order of the values, so the columns cannot slip
  // apart.
  const columns = [
    'id',
    'date',
    'claimant',
    'kind',
    'site_name',
    'description',
    'miles',
    'amount_pence',
    'status',
    'paid_ref',
  ] as const;
  return csvAnswer('remittance.csv', [
    columns,
    ...statement(asked).rows.map((row) => columns.map((name) => row[name])),
  ]);
}

function statementPdf(asked: AskedByUser) {
  const { rows, summary } = statement(asked);
  // The payment reference follows the status in the last column, and is left out where there is
  // none.
  const table = [
    ['Date', 'Claimant', 'Project', 'Description', 'Miles', 'Amount', 'Status'],
    ...rows.map((row) => [
      row.date,
      row.claimant,
      row.site_name,
      row.description,
      String(row.miles),
      inPounds(row.amount_pence),
      [row.status, row.paid_ref].filter(Boolean).join(' '),
    ]),
  ];
  const pdf = makePdf({
    title: 'Remittance statement',
    subtitle: [companyNameOf(asked), asked.query.get('month') || 'All months', asked.query.get('status')]
      .filter(Boolean)
      .join(' • '),
    sections: [{ table }, { heading: `${summary.count} item(s) • Total ${inPounds(summary.total_pence)}` }],
  });
  return fileAnswer(pdf, 'application/pdf', 'remittance.pdf');
}

function seed(demo: Demo) {
  const sites = sitesOf(demo).all();
  const journeys = [
    ['subcontractor', 0, 42.5, 'Site visit and progress meeting', 'approved'],
    ['site_manager', 1, 18, 'Collecting fixings', 'approved'],
    ['subcontractor', 0, 12.4, 'Materials pickup', 'submitted'],
    ['supervisor', 2, 64, 'Plant yard and back', 'submitted'],
    ['subcontractor', 3, 31.5, 'Client handover', 'approved'],
  ] as const;
  for (const [position, [role, ago, miles, description, status]] of journeys.entries()) {
    // The sites are used in turn: with three of them the fourth journey returns to the first. With
    // none, the remainder is NaN, nothing is found and the claim has no site.
    const site_pk = sites[position % sites.length]?.id ?? null;
    const { id } = claimMileage(demo, { user: demo.person(role).id, date: daysAgo(ago), miles, description, site_pk });
    // New claims start as submitted, so the approved ones are changed afterwards. None is set to
    // paid, which would need an expense in the ledger.
    claimsOf(demo).change(id, { status });
  }
}

export default area({
  routes: {
    'POST /api/subcontractor/expenses/claims': forUsers(submit),
    'POST /api/subcontractor/expenses/claims/:id/status': forUsers((asked) =>
      asked.store.together(() => moveOn(asked)),
    ),
    'GET /api/subcontractor/reports/remittance': forUsers(statement),
    'GET /api/subcontractor/reports/remittance.csv': forUsers(statementCsv),
    'GET /api/subcontractor/reports/remittance.pdf': forUsers(statementPdf),
  },
  after: ['sites/sites'],
  seed,
});
