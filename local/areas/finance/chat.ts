/*
 * Answers chat questions by looking for known words and filling fixed sentences from the company's
 * books and sites. A tax word ends the search at once; otherwise each topic whose words occur adds
 * its sentence, in the order of the list. Nothing is remembered between questions.
 */
import { asRecord, asText, safeArray } from '../../../src/runtime/text.ts';
import { area, forOffice } from '../../area.ts';
import type { Reach } from '../../store.ts';
import { sitesOf } from '../sites/records.ts';
import { booksOf, cashBalance, inPounds, isRecent, overdueInvoices, sum } from './records.ts';

/** Stands in for the assistant: it knows a few words, and answers them from the company's records. */

const taxes = /\b(vat|tax(es)?|hmrc|paye|cis|national insurance)\b/i;

/**
 * The word boundaries keep 'owe' from matching inside 'power'. The patterns go without the g flag,
 * with which test would carry its position over to the next question.
 */
const topics: [RegExp, (reach: Reach) => string][] = [
  [
    /\b(overdue|invoices?|owe[sd]?)\b/i,
    (reach) => {
      const late = overdueInvoices(reach).map(({ total_pence }) => total_pence);
      return `${late.length} invoice(s) to customers are overdue, ${inPounds(sum(late))} in all.`;
    },
  ],
  [
    /\b(cash|balances?|bank)\b/i,
    (reach) => {
      const cash = cashBalance(reach);
      return cash === undefined ? 'No cash balance is recorded.' : `The cash balance is ${inPounds(cash)}.`;
    },
  ],
  [
    /\b(profits?|revenues?|costs?|spen[dt]|spending)\b/i,
    (reach) => {
      const { earned, spent } = booksOf(reach)(isRecent);
      return `In the last 30 days ${inPounds(earned)} was earned and ${inPounds(spent)} spent.`;
    },
  ],
  [
    /\b(sites?|projects?)\b/i,
    (reach) =>
      `Live sites: ${
        sitesOf(reach)
          .all({ status: 'live' })
          .map(({ site_name }) => site_name)
          .join(', ') || 'none'
      }.`,
  ],
];

function replyTo(reach: Reach, question: unknown) {
  const asked = asText(question);
  // Taxes are tested first, so 'Is there cash for the VAT?' gets no cash figure either.
  const answers = taxes.test(asked)
    ? ['I cannot answer tax questions. Ask your accountant.']
    : topics.filter(([words]) => words.test(asked)).map(([, answer]) => answer(reach));
  // No matching topic leaves nothing to join, and the hint takes its place.
  const answer = answers.join(' ') || 'Ask me about sites, cash, profit or overdue invoices.';
  return { reply: `${answer} (From the local stand-in, not an AI.)` };
}

/**
 * One route receives a whole conversation and answers its last message; the other receives a
 * single message.
 */
export default area({
  routes: {
    'POST /api/ai-chat': forOffice((asked) => replyTo(asked, asRecord(safeArray(asked.body.messages).at(-1)).content)),
    'POST /api/ai/chat': forOffice((asked) => replyTo(asked, asked.body.message)),
  },
});
