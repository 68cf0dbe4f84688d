import { html, nothing, render } from 'lit-html';
import { reasonOf } from '../../runtime/request.ts';
import { badge } from '../../ui/badge.ts';
import { whileShut } from '../../ui/busy.ts';
import { byId, input, typed } from '../../ui/by-id.ts';
import { askYesNo, tell } from '../../ui/dialogs.ts';
import { markInvalid } from '../../ui/field-error.ts';
import { emptyList } from '../../ui/list-card.ts';
import { messageBoxes } from '../../ui/message-boxes.ts';
import { recordList } from '../../ui/record-list.ts';
import { type Column, growingList, tableOf } from '../../ui/table.ts';
import { onSubmit, placeOf } from '../forms.ts';
import { countOfUsers, deliveryText, isDelivered, type PortalUser, statusOf } from '../records.ts';
import { fetchUserList, inviteUser } from '../requests.ts';
import { avatar, figures, statusBadge } from '../views.ts';
import { groupsOf, type RoleMatrix } from './records.ts';

/** The company's users below the matrix, and the form that invites one more. */
export function showUsersByRole(matrix: () => RoleMatrix) {
  const place = placeOf('usersByRole');
  const nameOfRole = (wanted: string) => matrix().roles.find(({ id }) => id === wanted)?.name;
  let waiting = '⏳ Loading users...';

  const load = recordList(fetchUserList, (state) => {
    if (state.is === 'loaded') render(usersView(state.reply, matrix(), changeUserRole), place);
    else render(state.is === 'failed' ? failureView(loadUsers) : emptyList(waiting), place);
  });
  const loadUsers = (): Promise<void> => load(true);

  async function changeUserRole(email: string, select: HTMLSelectElement) {
    const name = nameOfRole(select.value);
    const isWanted = name && (await askYesNo(`Change ${email}'s role to ${name}?`, { verb: 'Change role' }));
    select.value = '';
    if (!isWanted) return;
    await tell(
      `Role change functionality will be implemented in the next update.\n\nUser: ${email}\nNew Role: ${name}\n\nNothing was changed. “View” opens their profile, where the role can be changed now.`,
    );
    await loadUsers();
  }

  byId('refreshUsers').addEventListener('click', () => {
    waiting = '⏳ Refreshing users...';
    void loadUsers();
  });
  onSubmit('inviteForm', 'Sending…', (form) => inviteNewUser(form, nameOfRole, loadUsers));
  void loadUsers();
}

const failureView = (retry: () => unknown) =>
  html`<div class="bv-empty">
    <p role="alert">⚠️ Unable to load users.</p>
    <button class="bv-btn" @click=${retry}>Retry</button>
  </div>`;

function usersView(
  users: PortalUser[],
  matrix: RoleMatrix,
  change: (email: string, select: HTMLSelectElement) => unknown,
) {
  if (users.length === 0)
    return emptyList('No users found. Add team members in the onboarding wizard or invite users below.');

  const choices = matrix.roles.map(({ id, name }) => html`<option value=${id}>${name}</option>`);
  const controls = ({ name, email = '' }: PortalUser) =>
    html`<div class="bv-actions">
      <select
        class="bv-select"
        aria-label="Change role of ${name || email}"
        @change=${({ target }: Event) => change(email, target as HTMLSelectElement)}
      >
        <option value="">Change Role...</option>
        ${choices}
      </select>
      <a class="bv-btn small" href="/subcontractor/admin/user-profile?email=${encodeURIComponent(email)}">View</a>
    </div>`;
  const columns: Column<PortalUser>[] = [
    { heading: 'User', cell: personView },
    { heading: 'Status', is: 'status', cell: (user) => statusBadge(statusOf(user, 'invited')) },
    { heading: 'Actions', is: 'actions', cell: controls },
  ];
  const counted = (wanted: string) => users.filter(({ status }) => status === wanted).length;
  const groups = groupsOf(users, matrix);
  // The groups grow as one list: a first helping for each of twenty roles would stall a phone.
  const firstUsers = (shown: number) =>
    groups.map(({ heading, members }, position) => {
      const left = shown - groups.slice(0, position).reduce((sum, above) => sum + above.members.length, 0);
      if (left <= 0) return nothing;
      return html`<h3 class="bv-row">${heading} ${badge(countOfUsers(members.length))}</h3>
        ${tableOf({ label: heading, columns, rows: members }, left)}`;
    });
  return html`<div class="bv-cardBody">
      <div class="bv-grid cols-4">
        ${figures({ 'Total Users': users.length, Active: counted('active'), Invited: counted('invited'), Roles: groups.length })}
      </div>
    </div>
    <div class="scrolling">${growingList({ length: users.length, view: firstUsers })}</div>`;
}

const personView = ({ name, email, mobile }: PortalUser) =>
  html`<div class="person">
    ${avatar(name)}
    <div>
      <b>${name}</b>
      <p class="bv-meta">${email}</p>
      ${mobile ? html`<p class="bv-meta">📱 ${mobile}</p>` : nothing}
    </div>
  </div>`;

const boxes = messageBoxes({
  progress: byId('inviteProgress'),
  success: byId('inviteSuccess'),
  error: byId('inviteError'),
});

async function inviteNewUser(
  form: HTMLFormElement,
  nameOfRole: (id: string) => string | undefined,
  reload: () => unknown,
) {
  const missing = ['name', 'email', 'role'].find((id) => !typed(id));
  if (missing) {
    markInvalid(input(missing));
    return boxes.show('error', '⚠️ Please fill in Name, Email, and Role', 3000);
  }
  boxes.show('progress', '⏳ Sending invitation...');
  const failure = 'Failed to send invitation';
  try {
    const role = nameOfRole(typed('role')) ?? typed('role');
    const member = { name: typed('name'), email: typed('email'), mobile: typed('mobile'), role };
    const reply = await whileShut(form, () => inviteUser(member, failure, { succeedsBy: 'status' }));
    if (!isDelivered(reply)) throw new Error(reply.error || failure);
    boxes.show('success', `✅ Delivered ${deliveryText(reply)} — ${reply.message ?? ''}`, 2000);
    form.reset();
    setTimeout(reload, 2000);
  } catch (error) {
    boxes.show('error', `❌ Error: ${reasonOf(error)}`, 5000);
  }
}
