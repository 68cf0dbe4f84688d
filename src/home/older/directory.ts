/*
 * Draws a searchable, sortable table from an array of rows held in memory. startDirectory wires
 * the controls and has to run once, since a second call would add its listeners again. A changed
 * filter, the sort button and an invite all lead to draw, which reads the filter fields afresh and
 * renders the whole table. Beside the table, a questionnaire is fetched from another page and its
 * form elements are put into this one.
 */
import { html, render } from 'lit-html';
import { apiResponse } from '../../runtime/request.ts';
import { badge } from '../../ui/badge.ts';
import { byId, input, typed, write } from '../../ui/by-id.ts';
import { tell } from '../../ui/dialogs.ts';
import { initials } from '../../ui/formats.ts';
import { emptyList } from '../../ui/list-card.ts';
import { recordActions } from '../../ui/menu.ts';
import { messageBoxes } from '../../ui/message-boxes.ts';
import { whenSubmitted } from '../../ui/submit.ts';
import { type Column, headline, recordTable } from '../../ui/table.ts';
import { wireTabs } from '../../ui/tabs.ts';

/** A sample directory of subcontractors. Nothing in it is sent or kept. */

const statuses = {
  awaiting: ['Awaiting', 'warn'],
  inprogress: ['In progress', 'blue'],
  completed: ['Completed', 'good'],
} as const;

type Row = Record<'company' | 'contact' | 'package' | 'value' | 'dates', string> & {
  id: number;
  status: keyof typeof statuses;
  progress: number;
};

/**
 * The const assertion keeps each status as its literal, which Row asks for. What map returns is an
 * ordinary array, so invite can push to it.
 */
const rows = (
  [
    ['Alex Turner', 'awaiting', 0, 'Gold', '£80,000', 'Invited: 10 Jan 2026'],
    ['Bev Hartley', 'awaiting', 0, 'Silver', '£45,000', 'Invited: 12 Jan 2026'],
    ['Chris Nolan', 'inprogress', 60, 'Light', '£110,000', 'Started: 15 Jan 2026'],
    ['Dee Sharma', 'inprogress', 40, 'Gold', '£62,000', 'Started: 16 Jan 2026'],
    ['Eli Brooks', 'completed', 100, 'Silver', '£150,000', 'Completed: 20 Jan 2026'],
    ['Fran Walsh', 'completed', 100, 'Light', '£28,000', 'Completed: 22 Jan 2026'],
  ] as const
).map(([contact, status, progress, level, value, dates], position): Row => {
  // Position 0 gives id 1 and 'Company 1'. The six samples take ids 1 to 6, well below the range
  // that invite draws from.
  const id = position + 1;
  return { id, company: `Company ${id}`, contact, status, progress, package: level, value, dates };
});

const statusChip = (status: Row['status']) => badge(statuses[status][0], statuses[status][1]);

const columns: Column<Row>[] = [
  {
    heading: 'Company',
    cell: ({ company, id }) =>
      html`<div class="company">
        <span class="initials" aria-hidden="true">${initials(company) || '?'}</span>
        <div>${headline(company, `ID: ${id}`)}</div>
      </div>`,
  },
  { heading: 'Contact', cell: ({ contact }) => contact },
  { heading: 'Status', cell: ({ status }) => statusChip(status), is: 'status' },
  {
    heading: 'Progress',
    cell: ({ progress }) =>
      html`<progress class="bv-progress" max="100" value=${progress} aria-hidden="true"></progress>${progress}%`,
  },
  { heading: 'Package', cell: (row) => row.package },
  { heading: 'Contract Value', cell: ({ value }) => value, is: 'number' },
  { heading: 'Dates', cell: ({ dates }) => dates },
  {
    heading: 'Actions',
    is: 'actions',
    cell: ({ id, company }) =>
      recordActions(company, [
        {
          label: 'View',
          run: () => tell(`Open subcontractor profile: ${id}\n\nThe profile screen is still to be connected.`),
        },
        {
          label: 'Reminder',
          run: () => tell(`Send reminder for: ${id}\n\nSending by e-mail or SMS is still to be connected.`),
        },
      ]),
  },
];

/**
 * Lasts between draws; the sort button flips it, and the button's label names the order now in
 * use.
 */
let isAscending = true;

export function startDirectory() {
  wireTabs(byId('directory-tabs'));
  for (const filter of ['search', 'statusFilter']) byId(filter).addEventListener('input', draw);
  byId('sort').addEventListener('click', () => {
    isAscending = !isAscending;
    write('sort', isAscending ? 'Sort A–Z' : 'Sort Z–A');
    draw();
  });
  byId('newInvite').addEventListener('click', () => input('inviteEmail').focus());
  const messages = messageBoxes({ invited: byId('inviteMessage') });
  // invite runs first, and the sentence it returns is what the message box shows.
  whenSubmitted(byId('inviteForm'), () => messages.show('invited', invite(), 3500));
  draw();
  // Not awaited, because it handles its own failures: the table is usable whatever becomes of this
  // request.
  void loadPPQOnce();
}

function draw() {
  // An empty search matches each row, since every string includes ''. An empty status lets the
  // second filter pass everything.
  const [wanted, status] = [typed('search').toLowerCase(), input('statusFilter').value];
  // filter makes a new array, so sorting it leaves the order of rows itself alone. Multiplying the
  // comparison by -1 turns A–Z into Z–A.
  const shown = rows
    .filter((row) =>
      [row.company, row.contact, row.package, row.status].some((text) => text.toLowerCase().includes(wanted)),
    )
    .filter((row) => !status || row.status === status)
    .sort(
      (one, other) => one.company.toLowerCase().localeCompare(other.company.toLowerCase()) * (isAscending ? 1 : -1),
    );
  render(
    shown.length > 0
      ? recordTable({ label: 'Subcontractors', columns, rows: shown })
      : emptyList('No subcontractor matches.'),
    byId('register'),
  );
}

function invite() {
  const [contact, company] = [typed('inviteEmail'), typed('inviteCompany')];
  // Math.random stays below 1, so the floor gives 0 to 8999 and the id lies between 1000 and 9999.
  const id = 1000 + Math.floor(Math.random() * 9000);
  rows.push({
    id,
    company,
    contact,
    status: 'awaiting',
    progress: 0,
    package: '—',
    value: '—',
    dates: 'Invited: Today',
  });
  // The reset has to follow the reading of both fields above, or the new row and the returned
  // sentence would be empty.
  byId<HTMLFormElement>('inviteForm').reset();
  draw();
  return `${contact} for ${company} is in this sample list. No invite was sent.`;
}

/** The copy has no script to check or send it, so it stands in a disabled fieldset: to be read, not filled in. */
async function loadPPQOnce() {
  try {
    const reply = await apiResponse('/subcontractor/subcontractor-onboarding-ppq', { token: null });
    // Thrown so that a refusal ends in the same message as a failed request; otherwise an error
    // page would be searched for forms.
    if (!reply.ok) throw new Error(`HTTP ${reply.status}`);
    // The parser builds a separate document in which scripts do not run.
    const forms = new DOMParser().parseFromString(await reply.text(), 'text/html').querySelectorAll('form');
    // The forms are moved out of the parsed document into this page, in place of whatever the box
    // held. A string given to replaceChildren becomes plain text.
    byId('ppqCopy').replaceChildren(...(forms.length > 0 ? forms : ['PPQ form not found in HTML.']));
  } catch {
    write('ppqCopy', 'Failed to load PPQ form. Check file path.');
  }
}
