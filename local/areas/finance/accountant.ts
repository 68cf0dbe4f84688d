/*
 * Answers the accountant's screens from the company's records: takings and costs, VAT, tax dates,
 * payroll, bank lines and advice by fixed rules. The handlers read and reckon in pence and turn to
 * pounds as they build the reply. Two of them write: a VAT return leaves a reference on its
 * obligation, and a payroll run leaves a record of its month and an expense. Those marks are what
 * refuses a second attempt.
 */
import { asText } from '../../../src/runtime/text.ts';
import { area, type AskedByUser, type Demo, found, refuse } from '../../area.ts';
import { today } from '../../days.ts';
import { users } from '../../people.ts';
import { kind, type Reach } from '../../store.ts';
import {
  bookExpense,
  booksOf,
  byCategory,
  cashBalance,
  daysAgo,
  forAccountants,
  inPounds,
  isRecent,
  ledgerOf,
  overdueInvoices,
  sum,
  totalOf,
} from './records.ts';
import { billsOf } from './supplier-invoices.ts';

/** The accountant's view of the same books as the insights. They are kept in pence; its screens take pounds. */

interface Obligation {
  type: string;
  /**
   * The seed writes a quarter such as 'Q1 2026' for VAT and a month such as '2026-05' for PAYE. A
   * VAT return is looked up by this exact text.
   */
  period: string;
  due_date: string;
  amount_pence: number;
  reference?: string;
}

const bankAccounts =
  kind<Record<'bank_name' | 'account_name' | 'sort_code' | 'account_number', string>>('bank-accounts');
const bankLines = kind<{ text: string; amount_pence: number }>('bank-lines');
const obligations = kind<Obligation>('tax-obligations');
const salaries = kind<{ name: string; gross_pence: number }>('salaries');
const payrollRuns = kind<{ month: string }>('payroll-runs');

const pounds = (pence: number) => pence / 100;

/** Left out while nobody has entered a balance: an account that may be full is not shown as empty. */
function balanceOf(reach: Reach) {
  // Compared with undefined rather than tested for truth, so that a recorded balance of zero is
  // still shown.
  const pence = cashBalance(reach);
  return pence === undefined ? undefined : pounds(pence);
}

/**
 * A window of recent days, not a calendar month. The payroll goes by the calendar month, so the
 * two periods need not agree.
 */
const lastMonth = (reach: Reach) => booksOf(reach)(isRecent);

function dashboard(reach: Reach) {
  // With nothing earned the margin is given as 0, because dividing by zero would yield no number
  // to show.
  const { earned, spent } = lastMonth(reach);
  return {
    company_id: reach.company,
    cash_balance: balanceOf(reach),
    monthly_revenue: pounds(earned),
    monthly_expenses: pounds(spent),
    profit_margin: earned > 0 ? (earned - spent) / earned : 0,
  };
}

/**
 * A payroll run is booked as 'payroll' and a paid claim as 'mileage'. If either name changes
 * there, it must change here, or VAT is reckoned on it.
 */
const withoutVat = ['labour', 'payroll', 'mileage'];

function expenseSummary(reach: Reach) {
  // A price with 20% VAT is 120 parts, 20 of them tax: £120.00 paid gives 12,000 / 6 = 2,000
  // pence, or £20.00.
  const { expenses, spent } = lastMonth(reach);
  return {
    total: pounds(spent),
    by_category: Object.fromEntries(byCategory(expenses).map(([category, pence]) => [category, pounds(pence)])),
    // At 20%, a sixth of what was paid.
    vat_recoverable: pounds(Math.round(totalOf(expenses.filter(({ category }) => !withoutVat.includes(category))) / 6)),
  };
}

function submitVat(asked: AskedByUser) {
  // The request says 'Q1_2026' where the record says 'Q1 2026'.
  const period = asText(asked.body.period).replace('_', ' ');
  const due = found(obligations(asked).first({ type: 'VAT', period }), 'VAT period');
  if (due.reference) throw refuse(409, `The return for ${period} was submitted already, as ${due.reference}.`);
  // The reference is also the mark of submission: obligation 7 gets LOCAL-000007, is listed as
  // fulfilled from then on, and is refused the next time.
  const reference = `LOCAL-${String(due.id).padStart(6, '0')}`;
  obligations(asked).change(due.id, { reference });
  return {
    message: 'Recorded by the local stand-in. Nothing went to HMRC.',
    submission: { hmrc_reference: reference },
  };
}

/** A month's pay that is free of tax and national insurance; above it, the basic rates. */
const allowance = 104_750;

const payslips = (reach: Reach) =>
  salaries(reach)
    .all()
    .map(({ name, gross_pence: gross }) => {
      // Pay of 245,000 pence leaves 140,250 taxable, so 28,050 tax and 11,220 insurance, and
      // 205,730 net. Pay below the allowance counts as zero taxable, or the deductions would turn
      // negative and raise the net.
      const taxable = Math.max(0, gross - allowance);
      const [paye, ni] = [Math.round(taxable * 0.2), Math.round(taxable * 0.08)];
      return { name, gross, paye, ni, net: gross - paye - ni };
    });

/**
 * The year and month, as in '2026-05'. It is the key by which a payroll run is recorded and found
 * again.
 */
const thisMonth = () => today().slice(0, 7);
const isPaid = (reach: Reach) => Boolean(payrollRuns(reach).first({ month: thisMonth() }));

function payroll(reach: Reach) {
  const slips = payslips(reach);
  const status = isPaid(reach) ? 'paid' : 'pending';
  // A bare day is parsed as midnight UTC. Formatted in a zone west of that, the first of a month
  // would show the month before.
  return {
    period: new Date(today()).toLocaleDateString('en-GB', { month: 'long', year: 'numeric', timeZone: 'UTC' }),
    total_gross: pounds(sum(slips.map(({ gross }) => gross))),
    total_net: pounds(sum(slips.map(({ net }) => net))),
    employees: slips.map(({ name, gross, paye, ni, net }) => ({
      name,
      status,
      gross: pounds(gross),
      paye: pounds(paye),
      ni: pounds(ni),
      net: pounds(net),
    })),
  };
}

/**
 * Both refusals come before the first write, so a refused run leaves nothing behind. The route
 * wraps the whole in store.together, which keeps the check for an earlier run and the two writes
 * in one step.
 */
function runPayroll(reach: Reach) {
  const slips = payslips(reach);
  if (slips.length === 0) throw refuse(409, 'Nobody is on the payroll.');
  if (isPaid(reach)) throw refuse(409, 'The payroll of this period has been run already.');
  const total = sum(slips.map(({ net }) => net));
  payrollRuns(reach).add({ month: thisMonth() });
  bookExpense(reach, total, 'payroll', `Net pay, ${thisMonth()}`);
  return {
    payroll: { employees_paid: slips.length, total_amount: pounds(total) },
    message: 'It is in the ledger. The local stand-in moves no money.',
  };
}

function advice(reach: Reach) {
  const { earned, spent, expenses } = lastMonth(reach);
  const cash = cashBalance(reach);
  const overdue = sum(overdueInvoices(reach).map(({ total_pence }) => total_pence));
  // The savings are percentages of pence and may have fractions, so they are rounded before they
  // become pounds.
  const recommendation = (title: string, why: string, pence: number) => ({
    title,
    description: `${why} (A fixed rule of the local stand-in.)`,
    potential_saving: pounds(Math.round(pence)),
  });
  // An unknown balance is taken to cover the spending, so that earnings alone decide the health,
  // while the runway is null. A known one gives months to one decimal: 1,000,000 pence at 300,000
  // a month is 3.3. An overdrawn account gives 0, not a negative time.
  return {
    cash_flow_health: earned >= spent && (cash ?? spent) >= spent ? 'good' : 'at risk',
    burn_rate: pounds(spent),
    runway_months: cash !== undefined && spent > 0 ? Math.max(0, Math.round((cash / spent) * 10) / 10) : null,
    recommendations: [
      ...(overdue > 0
        ? [
            recommendation(
              'Chase overdue invoices',
              `${inPounds(overdue)} is late; borrowing it costs about 8% a year.`,
              overdue * 0.08,
            ),
          ]
        : []),
      ...byCategory(expenses)
        .slice(0, 2)
        .map(([category, pence]) =>
          recommendation(`Review ${category}`, `${inPounds(pence)} in 30 days; new terms might save 5%.`, pence * 0.05),
        ),
    ],
  };
}

/** A bank line is matched by its amount: for certain to the ledger, and as a suggestion to an unpaid invoice. */
function reconcile(reach: Reach) {
  const lines = bankLines(reach).all();
  const booked = new Set(
    ledgerOf(reach)
      .all()
      .map(({ amount_pence }) => amount_pence),
  );
  // Each line left over is offered the invoices of exactly its total, so it may bring several
  // suggestions or none. The confidence is 0.9 if the bank's text holds the first word of the
  // supplier's name in capitals, and 0.5 if the amount alone agrees.
  const unmatched = lines.filter(({ amount_pence }) => !booked.has(amount_pence));
  const matched = lines.length - unmatched.length;
  return {
    auto_matched: matched,
    confidence_score: lines.length > 0 ? matched / lines.length : 0,
    unmatched_transactions: unmatched.length,
    suggestions: unmatched.flatMap(({ text, amount_pence }) =>
      billsOf(reach)
        .all({ total_pence: amount_pence })
        .map(({ id, supplier }) => ({
          transaction: `${text} ${inPounds(amount_pence)}`,
          suggested_match: `Invoice ${id}, ${supplier}`,
          confidence: text.includes(supplier.split(' ')[0]!.toUpperCase()) ? 0.9 : 0.5,
        })),
    ),
  };
}

function seed(demo: Demo) {
  bankAccounts(demo).add({
    bank_name: 'Pennine Bank',
    account_name: 'Business Current',
    sort_code: '00-11-22',
    account_number: '00012345',
  });
  obligations(demo).add({ type: 'VAT', period: 'Q1 2026', due_date: '2026-05-07', amount_pence: 1_000_000 });
  // A negative number of days ago lies ahead: this falls due in 27 days.
  obligations(demo).add({ type: 'PAYE', period: thisMonth(), due_date: daysAgo(-27), amount_pence: 184_000 });
  // Up to four operatives get rising pay: 245,000 pence for the first, 261,500 for the second,
  // 294,500 for the fourth.
  for (const [position, { contact_name }] of users(demo.store, demo.company)
    .all({ role: 'operative' })
    .slice(0, 4)
    .entries()) {
    salaries(demo).add({ name: contact_name, gross_pence: 245_000 + position * 16_500 });
  }
  // These lines repeat amounts that are booked already, so the reconciliation finds them in the
  // ledger.
  for (const { category, amount_pence } of lastMonth(demo).expenses)
    bankLines(demo).add({ text: category.toUpperCase(), amount_pence });
  bankLines(demo).add({ text: 'CARD ANCOATS FIX', amount_pence: 41_275 });
}

/**
 * The seed copies recent expenses into bank lines, so they have to be in the ledger before it
 * runs; that is why it names another area to come after.
 */
export default area({
  routes: {
    'GET /api/finance/dashboard': forAccountants(dashboard),
    'GET /api/finance/expenses/summary': forAccountants(expenseSummary),
    'GET /api/finance/bank-accounts': forAccountants((asked) => ({
      accounts: bankAccounts(asked)
        .all()
        .map((account) => ({ ...account, balance: balanceOf(asked), status: 'active' })),
    })),
    'GET /api/finance/hmrc/tax-obligations': forAccountants((asked) => ({
      obligations: obligations(asked)
        .all()
        .map(({ amount_pence, reference, ...due }) => ({
          ...due,
          amount_due: pounds(amount_pence),
          status: reference ? 'fulfilled' : 'open',
        })),
    })),
    'POST /api/finance/hmrc/vat-return/submit': forAccountants(submitVat),
    'GET /api/finance/payroll': forAccountants(payroll),
    'POST /api/finance/payroll/run': forAccountants((asked) => asked.store.together(() => runPayroll(asked))),
    'GET /api/finance/ai/insights': forAccountants(advice),
    'GET /api/finance/ai/reconcile': forAccountants(reconcile),
  },
  after: ['finance/insights'],
  seed,
});
