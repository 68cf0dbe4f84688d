import { html, render } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { signedInUser } from '../runtime/me.ts';
import { reasonOf } from '../runtime/request.ts';
import { normalizeRole } from '../runtime/roles.ts';
import { badge } from '../ui/badge.ts';
import { whileBusy, whileShut } from '../ui/busy.ts';
import { input, typed } from '../ui/by-id.ts';
import { openBeforeChoosing, options } from '../ui/choices.ts';
import { askYesNo, tell } from '../ui/dialogs.ts';
import { emptyList, listContents } from '../ui/list-card.ts';
import { recordActions } from '../ui/menu.ts';
import { recordList } from '../ui/record-list.ts';
import { type Column, headline, recordTable } from '../ui/table.ts';
import { onPress, placeOf } from './forms.ts';
import { ownCompany } from './own-company.ts';
import { badgeOf, type CompanyOperative, OPERATIVE_FLAGS, OPERATIVE_ROLES } from './records.ts';
import { addOperative, changeOperative, fetchOperatives, removeOperative } from './requests.ts';

const flags = Object.keys(OPERATIVE_FLAGS);
const roles = Object.entries(OPERATIVE_ROLES).map(([value, label]) => ({ value, label }));
const currentOperatives = () => ownCompany().then(fetchOperatives);

const roleSelect = ({ id, role, user_email }: CompanyOperative) =>
  html`<select
    class="bv-select"
    aria-label="Role of ${user_email}"
    @keydown=${openBeforeChoosing}
    @change=${({ target }: Event) => updateRole(id, (target as HTMLSelectElement).value)}
  >
    ${options(roles, role)}
  </select>`;

const flagBoxes = ({ id, permissions }: CompanyOperative) =>
  html`<div class="flags">
    ${flags.map(
      (flag) =>
        html`<label class="bv-choice">
          <input
            type="checkbox"
            .checked=${live(permissions?.[flag] === true)}
            @change=${({ target }: Event) => updatePerm(id, flag, (target as HTMLInputElement).checked)}
          />
          ${flag.replace('_', ' ')}
        </label>`,
    )}
  </div>`;

const columns: Column<CompanyOperative>[] = [
  { heading: 'Email', cell: ({ user_email }) => headline(user_email) },
  { heading: 'Role', cell: roleSelect },
  { heading: 'Permissions', cell: flagBoxes },
  { heading: 'Status', is: 'status', cell: ({ status = '' }) => badge(status, badgeOf(status).tone) },
  {
    heading: 'Actions',
    is: 'actions',
    cell: (row) => recordActions('', [{ label: 'Remove', isDestructive: true, run: (button) => remove(row, button) }]),
  },
];

const table = (rows: CompanyOperative[]) =>
  rows.length > 0
    ? recordTable({ label: 'Operatives', columns, rows, key: ({ id }) => id })
    : emptyList('No operatives yet.');

let place: HTMLElement | undefined;
let waiting = 0;
let lastChange: Promise<unknown> = Promise.resolve();

const load = recordList(currentOperatives, (state) => {
  // A list from before a change would take back the box that was just ticked.
  if (state.is !== 'loading' && waiting === 0)
    render(listContents(state, table, reload), (place ??= placeOf('operatives')));
});
const reload = (): Promise<void> => load(true);

/** One change after the other: a flag is merged into what the backend holds, which the one before may alter. */
async function change(work: () => Promise<unknown>) {
  waiting++;
  lastChange = lastChange.then(work).catch((error) => void tell(reasonOf(error)));
  await lastChange;
  if (--waiting === 0) await reload();
}

const updateRole = (id: number, role: string) => change(() => changeOperative(id, { role }));

const updatePerm = (id: number, flag: string, isOn: boolean) =>
  change(async () => {
    const operative = (await currentOperatives()).find((listed) => listed.id === id);
    if (operative) await changeOperative(id, { permissions: { ...operative.permissions, [flag]: isOn } });
  });

async function remove({ id, user_email }: CompanyOperative, button: HTMLButtonElement) {
  if (!(await askYesNo('Remove this operative?', { about: user_email, verb: 'Remove', isDestructive: true }))) return;
  await whileBusy(button, 'Removing…', () => change(() => removeOperative(id)));
}

onPress('addForm', 'Adding…', (form) => {
  const permissions = Object.fromEntries(flags.map((flag) => [flag, input(flag).checked]));
  const operative = { user_email: typed('email'), role: typed('role'), permissions };
  return whileShut(form, () =>
    change(async () => {
      await addOperative(await ownCompany(), operative);
      form.reset();
    }),
  );
});

void signedInUser().then(async (me) => {
  if (normalizeRole(me?.user?.role) === 'admin') return reload();
  await tell('Admin access only. Redirecting...');
  location.assign('/login');
});
