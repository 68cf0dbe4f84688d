import { render } from 'lit-html';
import { apiData, ApiError, reasonOf } from '../../runtime/request.ts';
import { whileBusy } from '../../ui/busy.ts';
import { byId, input } from '../../ui/by-id.ts';
import { utcDay } from '../../ui/dates.ts';
import { tell } from '../../ui/dialogs.ts';
import { markInvalid } from '../../ui/field-error.ts';
import { listContents } from '../../ui/list-card.ts';
import { setPanelToast } from '../../ui/message-line.ts';
import { recordList } from '../../ui/record-list.ts';
import { whenSubmitted } from '../../ui/submit.ts';
import { type LedgerEntry, penceFromInputGBP } from '../records.ts';
import { ledgerRows } from './insights-view.ts';

/** The card in which a company writes down income, expenses and its cash balance by hand. */

const ledger = '/api/subcontractor/ledger';

const loadEntries = recordList(
  () =>
    apiData<{ entries?: LedgerEntry[] }>(`${ledger}/entries?limit=10`, {
      errorFields: [],
      otherwise: 'Ledger not available yet (run DB migrations).',
    }),
  (state) =>
    render(
      listContents(state, ({ entries }) => ledgerRows(entries ?? []), ledgerList),
      byId('ledgerEntries'),
    ),
);

export const ledgerList = (): Promise<void> => loadEntries(true);

export function wireLedger(refresh: () => unknown) {
  for (const day of ['entryDate', 'cashDate']) input(day).value = utcDay(new Date());
  for (const [id, save] of Object.entries({ entryForm: ledgerAdd, cashForm: cashSave })) {
    const form = byId<HTMLFormElement>(id);
    whenSubmitted(form, async () => {
      if (await whileBusy(form.querySelector('button')!, 'Saving…', save)) refresh();
    });
  }
}

async function ledgerAdd() {
  const typed = [input('entryAmount'), input('entryDescription')].map((field) => [field, field.value] as const);
  const amount_pence = amountIn('entryAmount', 'entryMessage', 'Enter a valid amount.');
  if (amount_pence === null) return false;
  const isSaved = await send('entries', 'entryMessage', 'Failed to add entry.', {
    entry_date: input('entryDate').value || null,
    direction: input('entryDirection').value,
    amount_pence,
    category: input('entryCategory').value,
    description: input('entryDescription').value,
  });
  // What has been typed meanwhile is the next entry.
  if (isSaved) for (const [field, sent] of typed) if (field.value === sent) field.value = '';
  return isSaved;
}

async function cashSave() {
  const cash_balance_pence = amountIn('cashBalance', 'cashMessage', 'Enter a valid cash balance.');
  if (cash_balance_pence === null) return false;
  const as_of_date = input('cashDate').value || null;
  return send('cash-snapshot', 'cashMessage', 'Failed to save cash.', { as_of_date, cash_balance_pence });
}

function amountIn(field: string, line: string, fault: string) {
  setPanelToast(line, '');
  const pence = penceFromInputGBP(input(field).value);
  if (pence === null) markInvalid(input(field), fault);
  return pence;
}

async function send(path: string, line: string, otherwise: string, body: object) {
  try {
    await apiData(`${ledger}/${path}`, { method: 'POST', body, otherwise });
    setPanelToast(line, 'Saved.');
    return true;
  } catch (error) {
    if (error instanceof ApiError) setPanelToast(line, error.message, false);
    else await tell(reasonOf(error));
    return false;
  }
}
