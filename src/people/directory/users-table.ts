import { html } from 'lit-html';
import { openBeforeChoosing, options } from '../../ui/choices.ts';
import { fmtIso } from '../../ui/dates.ts';
import { type MenuAction, recordActions } from '../../ui/menu.ts';
import { type Column, headline, recordTable } from '../../ui/table.ts';
import { type ListedUser, ROLE_IDS } from '../records.ts';
import { statusBadge } from '../views.ts';

export type RowAction = 'Send' | 'Resend' | 'Cancel' | 'Disable' | 'Delete';

export interface RowControls {
  act: (action: RowAction, user: ListedUser, button: HTMLButtonElement) => unknown;
  changeRole: (user: ListedUser, select: HTMLSelectElement) => unknown;
}

const actionsByStatus = new Map<string, RowAction[]>([
  ['draft', ['Send', 'Delete']],
  ['invited', ['Resend', 'Cancel']],
  ['failed', ['Resend', 'Cancel']],
  ['active', ['Disable']],
]);

export function usersTable(rows: readonly ListedUser[], { act, changeRole }: RowControls) {
  const roleSelect = (user: ListedUser) =>
    html`<select
      class="bv-select"
      aria-label="Role of ${user.name || user.email}"
      ?disabled=${user.status === 'disabled'}
      @keydown=${openBeforeChoosing}
      @change=${({ target }: Event) => changeRole(user, target as HTMLSelectElement)}
    >
      ${options(user.role ? ROLE_IDS : [{ value: '', label: '—' }, ...ROLE_IDS], user.role)}
    </select>`;

  const actions = (user: ListedUser) =>
    (actionsByStatus.get(user.status) ?? []).map((label): MenuAction => ({
      label,
      isDestructive: !/send/i.test(label),
      run: (button) => act(label, user, button),
    }));

  const columns: Column<ListedUser>[] = [
    { heading: 'Name', cell: ({ name, email }) => headline(name || '—', breakingBeforeAt(email)) },
    { heading: 'Status', is: 'status', cell: ({ status }) => statusBadge(status) },
    { heading: 'Phone', cell: ({ mobile }) => fact(mobile, 'phone') },
    { heading: 'Role', cell: roleSelect },
    { heading: 'Sent', cell: ({ invite_sent_at }) => fact(fmtIso(invite_sent_at, '')) },
    { heading: 'Accepted', cell: ({ accepted_at }) => fact(fmtIso(accepted_at, '')) },
    { heading: 'Actions', is: 'actions', cell: (user) => recordActions(user.name || user.email, actions(user)) },
  ];
  // With a new status come other buttons, and a busy one must not be given the new one's name.
  return recordTable({ label: 'Users', columns, rows, key: ({ email, status }) => `${email} ${status}` });
}

const breakingBeforeAt = (address: string) => address.split(/(?=@)/).map((piece) => html`${piece}<wbr />`);

/** On a phone a cell without content is left out, with its heading. */
const fact = (text: string, kind = '') => html`<span class=${text ? `fact ${kind}` : 'absent'}>${text}</span>`;
