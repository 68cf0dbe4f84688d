import { asText } from '../../../src/runtime/text.ts';
import { area, forOffice, refuse } from '../../area.ts';
import { today } from '../../days.ts';
import { cashSnapshots, checkedDay, ledgerOf } from './records.ts';

/** What a company without an accounting connection writes down by hand. */

/** Ten billion pounds: sums of such amounts are still exact. */
const largestAmount = 1e12;

function checkedPence(amount: unknown) {
  if (Number.isInteger(amount) && Math.abs(Number(amount)) <= largestAmount) return Number(amount);
  throw refuse(400, 'Enter a valid amount.');
}

export default area({
  routes: {
    'GET /api/subcontractor/ledger/entries': forOffice((asked) => ({
      ok: true,
      // As they were written, so that an entry for an earlier day is seen to have arrived.
      entries: ledgerOf(asked)
        .all()
        .reverse()
        .slice(0, Number(asked.query.get('limit')) || 50),
    })),

    'POST /api/subcontractor/ledger/entries': forOffice((asked) => {
      const { entry_date, direction, amount_pence, category, description } = asked.body;
      if (direction !== 'income' && direction !== 'expense') throw refuse(400, 'Choose income or expense.');
      if (checkedPence(amount_pence) <= 0) throw refuse(400, 'The amount must be above zero.');
      ledgerOf(asked).add({
        entry_date: checkedDay(entry_date ?? today()),
        direction,
        amount_pence,
        category: asText(category).toLowerCase(),
        description: asText(description),
      });
    }),

    'POST /api/subcontractor/ledger/cash-snapshot': forOffice((asked) => {
      cashSnapshots(asked).add({
        as_of_date: checkedDay(asked.body.as_of_date ?? today()),
        cash_balance_pence: checkedPence(asked.body.cash_balance_pence),
        last_entry: ledgerOf(asked).all().at(-1)?.id ?? 0,
      });
    }),
  },
});
