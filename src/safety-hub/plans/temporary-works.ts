import { html, render } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { byId } from '../../ui/by-id.ts';
import { asChoice, options, withStored } from '../../ui/choices.ts';
import { tell } from '../../ui/dialogs.ts';
import { markInvalid } from '../../ui/field-error.ts';
import { emptyList, listContents } from '../../ui/list-card.ts';
import { readyForPaper } from '../../ui/paper.ts';
import { type ListState, recordList } from '../../ui/record-list.ts';
import { changeFrom, emptyWhenSent } from '../../ui/sending.ts';
import { type Column, recordTable } from '../../ui/table.ts';
import { holdPageWhile } from '../../ui/unsent.ts';
import type { Control } from '../entries.ts';
import { InlineEdits } from './inline-edits.ts';
import {
  type TemporaryWorksFields,
  temporaryWorksFields,
  type TemporaryWorksItem,
  temporaryWorksStatuses,
} from './records.ts';
import { listItems, postItem, putItem } from './requests.ts';
import { showCurrentSite } from './site-line.ts';

let site = '';
let items: ListState<TemporaryWorksItem[]>;
const edits = new InlineEdits<TemporaryWorksItem, keyof TemporaryWorksFields>(
  temporaryWorksFields,
  () => listItems(site),
  putItem,
  draw,
);

const lineColumn = (heading: string, name: keyof TemporaryWorksFields): Column<TemporaryWorksItem> => ({
  heading,
  cell: (item) =>
    html`<input
      class="bv-input"
      name=${name}
      aria-label="${heading} of ${item.tw_ref}"
      .value=${live(edits.of(item).values[name])}
      @input=${edits.listener(item)}
    />`,
});

/** A status that the list lacks stays on offer, so that a save keeps it and a slip can be taken back. */
function statusCell(item: TemporaryWorksItem) {
  const { held, values } = edits.of(item);
  return html`<select
    class="bv-select"
    name="status"
    aria-label="Status of ${item.tw_ref}"
    @input=${edits.listener(item)}
  >
    ${options(withStored(temporaryWorksStatuses.map(asChoice), held.status), values.status)}
  </select>`;
}

const columns: Column<TemporaryWorksItem>[] = [
  lineColumn('Ref', 'tw_ref'),
  lineColumn('Title', 'title'),
  lineColumn('Cat', 'category'),
  lineColumn('Designer', 'designer'),
  lineColumn('Checker', 'checker'),
  { heading: 'Status', cell: statusCell },
  {
    heading: 'Notes',
    cell: (item) =>
      html`<textarea
        class="bv-input"
        name="notes"
        rows="2"
        aria-label="Notes of ${item.tw_ref}"
        .value=${live(edits.of(item).values.notes)}
        @input=${edits.listener(item)}
      ></textarea>`,
  },
  { heading: 'Save', is: 'actions', cell: (item) => edits.saveButton(item) },
];

function draw() {
  const table = (rows: TemporaryWorksItem[]) =>
    rows.length > 0
      ? recordTable({ label: 'TW Register', columns, rows, key: ({ id }) => id })
      : emptyList('No TW items yet.');
  render(site ? listContents(items, table, reloadItems) : emptyList('Set a Site ID in the left panel.'), byId('items'));
}

const load = recordList(
  async () => (site ? listItems(site) : []),
  (state) => {
    items = state;
    if (state.is === 'loaded') edits.hold(state.reply);
    draw();
  },
  () => site,
);

const reloadItems = () => load(true);

const form = byId<HTMLFormElement>('addItem');
const field = (name: keyof TemporaryWorksFields) => form.elements.namedItem(name) as Control;
const texts = [...form.querySelectorAll<HTMLInputElement>('input, textarea')];
const isItemBegun = () => texts.some(({ value }) => value.trim());

/** Another window may have applied another site. It must not get the item that somebody has begun for this one. */
function refresh() {
  edits.discard();
  if (!site || !isItemBegun()) site = showCurrentSite();
  return reloadItems();
}

async function createItem() {
  if (!site) return tell('Set a Site ID first.');
  const trimmed = (['tw_ref', 'title', 'category', 'designer', 'checker'] as const).map((name) => [
    name,
    field(name).value.trim(),
  ]);
  const item = temporaryWorksFields({
    ...Object.fromEntries(trimmed),
    status: field('status').value,
    notes: field('notes').value,
  });
  if (!item.tw_ref || !item.title) {
    await tell('TW Ref and Title are required.');
    return markInvalid(field(item.tw_ref ? 'title' : 'tw_ref'));
  }
  const emptyForm = emptyWhenSent(form);
  await changeFrom(byId<HTMLButtonElement>('btnAdd'), 'Adding…', 'Create failed: ', async () => {
    await postItem(site, item);
    emptyForm();
    await reloadItems();
  });
}

holdPageWhile(isItemBegun);
byId('btnAdd').addEventListener('click', createItem);
byId('btnRefresh').addEventListener('click', refresh);
byId('items').replaceChildren();
readyForPaper(() => ['Temporary Works', site].filter(Boolean).join(', '));
void refresh();
