/*
 * Takes supplier invoices from an uploaded file to an expense in the ledger. The file's text gives
 * the supplier, the total and the due day; the bill is stored as pending and moves to approved and
 * then to paid, one step at a time through moveOn. Paying adds the ledger line, which is how a
 * bill comes to count in the company's spending and cash balance.
 */
import { area, type AskedByUser, type Demo, found, refuse } from '../../area.ts';
import { isDay } from '../../days.ts';
import { textIn } from '../../reading.ts';
import { kind } from '../../store.ts';
import { fingerprintOf } from '../people/records.ts';
import { bookExpense, daysAgo, forAccountants, inPounds } from './records.ts';

/** What the company owes: read from a file, approved, and paid once. */

interface Bill {
  supplier: string;
  total_pence: number;
  /** Absent where the paper names no day that can be read. */
  due_date?: string;
  status: 'pending' | 'approved' | 'paid';
  /** Of the file's text: the same invoice must not come in, and be paid, a second time. */
  fingerprint?: string;
}

export const billsOf = kind<Bill>('supplier-invoices');

const months = ['jan', 'feb', 'mar', 'apr', 'may', 'jun', 'jul', 'aug', 'sep', 'oct', 'nov', 'dec'];

/** Written as "2027-01-05", "05/01/2027" or "5th January 2027". */
export function dueDayIn(text: string) {
  // The date has to be the first figure after "due" on the same line. Either the first group holds
  // the ISO form, or the other three hold day, month and year.
  const days = /due[^\d\n]*(?:(\d{4}-\d\d-\d\d)|(\d\d?)(?:st|nd|rd|th)?[ ./-]+(\d\d?|[a-z]{3,9})[ .,/-]+(\d{4}))/gi;
  const twoDigits = (figure: unknown) => String(figure).padStart(2, '0');
  return [...text.matchAll(days)]
    .map(([, iso, day, month = '', year]) => {
      // Number("01") is 1, while "January" is no number and is looked up as "jan", position 0,
      // plus 1. An unknown word gives month 00, which is no day, so the next match is tried.
      const number = Number(month) || months.indexOf(month.slice(0, 3).toLowerCase()) + 1;
      return iso ?? `${year}-${twoDigits(number)}-${twoDigits(day)}`;
    })
    .find(isDay);
}

/** The last total on the paper is the one with VAT. "12,50" is none, for a comma parts thousands here. */
export function totalIn(text: string) {
  // The word boundary keeps "Subtotal" out. The final lookahead refuses a figure with more digits
  // behind it, so "12,50" is not read as 12, while "1,234.50" comes out as 1234.50.
  const totals = /\b(?:total|amount due)[^\d\n]*((?:\d{1,3}(?:,\d{3})+|\d+)(?:\.\d\d)?)(?![\d,.]*\d)/gi;
  return [...text.matchAll(totals)].at(-1)?.[1]?.replaceAll(',', '');
}

function invoiceIn(text: string) {
  const total = totalIn(text);
  const supplier = /(?:supplier|from):\s*(.+)/i.exec(text)?.[1];
  const due_date = dueDayIn(text);
  // Without a total the pence are NaN, which upload refuses. Rounding matters, as 1.15 * 100 falls
  // just short of 115. The supplier may be the paper's first line, but only a labelled one raises
  // the confidence: two of the three found gives 0.67.
  return {
    supplier: (supplier ?? text.trim().split('\n')[0]!).trim().slice(0, 80),
    total_pence: Math.round(Number(total) * 100),
    due_date,
    confidence: [total, supplier, due_date].filter(Boolean).length / 3,
  };
}

async function upload(asked: AskedByUser) {
  const { file } = asked.body;
  if (!(file instanceof File)) throw refuse(400, 'No file was sent');
  const text = textIn(file.name, await file.bytes());
  const { confidence, ...bill } = invoiceIn(text);
  // Written as a negation so that NaN is caught as well as zero: NaN <= 0 is false and would let
  // it pass.
  if (!(bill.total_pence > 0))
    throw refuse(422, 'The local stand-in reads only PDF invoices whose text has a line such as "Total: £120.00".');
  const fingerprint = fingerprintOf(text);
  const earlier = billsOf(asked).first({ fingerprint });
  if (earlier) throw refuse(409, `This is invoice ${earlier.id}, which is in the list already.`);
  const { id } = billsOf(asked).add({ ...bill, status: 'pending', fingerprint });
  const extracted_data = { supplier: bill.supplier, amount_total: bill.total_pence / 100 };
  return { invoice: { id, extracted_data, ai_confidence: confidence } };
}

function moveOn(asked: AskedByUser, from: Bill['status'], status: Bill['status']) {
  const bill = found(billsOf(asked).get(asked.params.id!), 'Invoice');
  if (bill.status === from) return billsOf(asked).change(bill.id, { status })!;
  throw refuse(
    409,
    bill.status === 'pending' ? 'This invoice has to be approved first.' : `This invoice is ${bill.status} already.`,
  );
}

function pay(asked: AskedByUser) {
  // The status moves first, so a second payment is refused here, before another expense is booked.
  const { id, supplier, total_pence } = moveOn(asked, 'approved', 'paid');
  bookExpense(asked, total_pence, 'suppliers', `${supplier}, invoice ${id}`);
  return { message: `${inPounds(total_pence)} to ${supplier} is in the ledger. The local stand-in moves no money.` };
}

/**
 * Negative days lie ahead, so these bills fall due in 5, 12 and 21 days; only the first can be
 * paid without being approved.
 */
function seed(demo: Demo) {
  billsOf(demo).add({
    supplier: 'Pennine Aggregates',
    total_pence: 342_000,
    due_date: daysAgo(-5),
    status: 'approved',
  });
  billsOf(demo).add({ supplier: 'Irwell Plant Hire', total_pence: 186_040, due_date: daysAgo(-12), status: 'pending' });
  billsOf(demo).add({ supplier: 'Ancoats Fixings', total_pence: 41_275, due_date: daysAgo(-21), status: 'pending' });
}

export default area({
  routes: {
    'GET /api/finance/invoices': forAccountants((asked) => ({
      invoices: billsOf(asked)
        .all()
        .reverse()
        .map(({ id, supplier, total_pence, due_date, status }) => ({
          id,
          supplier,
          total: total_pence / 100,
          due_date,
          status,
        })),
    })),
    'POST /api/finance/invoices/upload': forAccountants(upload),
    'POST /api/finance/invoices/:id/approve': forAccountants((asked) => ({
      message: `The invoice of ${moveOn(asked, 'pending', 'approved').supplier} can be paid now.`,
    })),
    'POST /api/finance/invoices/:id/pay': forAccountants((asked) => asked.store.together(() => pay(asked))),
  },
  seed,
});
