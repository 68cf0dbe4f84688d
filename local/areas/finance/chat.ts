import { asRecord, asText, safeArray } from '../../../src/runtime/text.ts';
import { area, forOffice } from '../../area.ts';
import type { Reach } from '../../store.ts';
import { sitesOf } from '../sites/records.ts';
import { booksOf, cashBalance, inPounds, isRecent, overdueInvoices, sum } from './records.ts';

/** Stands in for the assistant: it knows a few words, and answers them from the company's records. */

const topics: [RegExp, (reach: Reach) => string][] = [
  [
    /overdue|invoice|owe/i,
    (reach) => {
      const late = overdueInvoices(reach).map(({ total_pence }) => total_pence);
      return `${late.length} invoice(s) are overdue, ${inPounds(sum(late))} in all.`;
    },
  ],
  [/cash|balance|bank/i, (reach) => `The cash balance is ${inPounds(cashBalance(reach) ?? 0)}.`],
  [
    /profit|revenue|cost|spen[dt]/i,
    (reach) => {
      const { earned, spent } = booksOf(reach)(isRecent);
      return `In the last 30 days ${inPounds(earned)} was earned and ${inPounds(spent)} spent.`;
    },
  ],
  [
    /site|project/i,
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
  const answers = topics.filter(([words]) => words.test(asText(question))).map(([, answer]) => answer(reach));
  const answer = answers.join(' ') || 'Ask me about sites, cash, profit or overdue invoices.';
  return { reply: `${answer} (From the local stand-in, not an AI.)` };
}

export default area({
  routes: {
    'POST /api/ai-chat': forOffice((asked) => replyTo(asked, asRecord(safeArray(asked.body.messages).at(-1)).content)),
    'POST /api/ai/chat': forOffice((asked) => replyTo(asked, asked.body.message)),
  },
});
