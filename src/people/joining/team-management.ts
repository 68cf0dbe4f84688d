import { html, render } from 'lit-html';
import { getLastMe } from '../../runtime/me.ts';
import { ApiError } from '../../runtime/request.ts';
import { sessionKeys } from '../../runtime/session.ts';
import { readStored } from '../../runtime/stored.ts';
import { asText } from '../../runtime/text.ts';
import { applyPermissionVisibility } from '../../runtime/visibility.ts';
import { badge, type Tone } from '../../ui/badge.ts';
import { whileBusy, whileShut } from '../../ui/busy.ts';
import { byId, typed } from '../../ui/by-id.ts';
import { formatDay } from '../../ui/dates.ts';
import { askYesNo } from '../../ui/dialogs.ts';
import { markInvalid } from '../../ui/field-error.ts';
import { listContents } from '../../ui/list-card.ts';
import { recordActions } from '../../ui/menu.ts';
import { messageBoxes } from '../../ui/message-boxes.ts';
import { recordList } from '../../ui/record-list.ts';
import { type Column, headline, recordTable } from '../../ui/table.ts';
import { mayHaveArrived, withDoubt } from '../../ui/unanswered.ts';
import { onPress, placeOf } from '../forms.ts';
import { ownCompany } from '../own-company.ts';
import { formatPhoneNumber } from '../records.ts';
import type { TeamInvitation } from './records.ts';
import { cancelInvitation, fetchInvitations, resendInvitation, sendInvitation } from './requests.ts';

const boxes = messageBoxes({ success: byId('successMessage'), error: byId('errorMessage') });
const showSuccess = (text: string) => boxes.show('success', text, 5000);
const showError = (text: string) => boxes.show('error', text, 5000);

const tones: Record<string, Tone> = { pending: 'warn', accepted: 'good', expired: 'bad' };

const columns: Column<TeamInvitation>[] = [
  { heading: 'Name', cell: ({ operative_name, operative_email }) => headline(operative_name, operative_email) },
  { heading: 'Phone', cell: ({ operative_phone }) => operative_phone },
  { heading: 'Role', cell: ({ operative_role }) => operative_role || 'Operative' },
  { heading: 'Sent', cell: ({ sent_at }) => formatDay(sent_at) },
  { heading: 'Status', is: 'status', cell: ({ status = '' }) => badge(status, tones[status]) },
  { heading: 'Actions', is: 'actions', cell: (row) => (row.status === 'pending' ? actions(row) : '-') },
];

const actions = (invitation: TeamInvitation) =>
  recordActions(invitation.operative_name ?? '', [
    { label: '🔄 Resend', run: (button) => resend(invitation, button) },
    { label: '✕ Cancel', isDestructive: true, run: (button) => cancel(invitation, button) },
  ]);

const invitationsView = (rows: TeamInvitation[]) =>
  rows.length > 0
    ? recordTable({ label: 'Invitations', columns, rows, key: ({ id }) => id })
    : html`<div class="bv-empty">
        <span aria-hidden="true">📭</span>
        <h3>No invitations yet</h3>
        <p>Use the form above to invite your first team member</p>
      </div>`;

const list = placeOf('invitations');
const loadInvitations = recordList(
  async () => fetchInvitations(await ownCompany().finally(applyPermissionVisibility)),
  (state) => render(listContents(state, invitationsView, reload), list),
);
const reload = (): Promise<void> => loadInvitations(true);

async function send(form: HTMLFormElement) {
  const name = typed('name');
  if (!name) return markInvalid(byId('name'), 'Enter their full name.');
  const person = { name, email: typed('email'), phone: formatPhoneNumber(typed('phone')), role: typed('role') };
  try {
    await whileShut(form, async () =>
      sendInvitation({
        ...person,
        company_id: await ownCompany(),
        invited_by_user_id: readStored(sessionKeys.id) || asText(getLastMe()?.user?.id),
      }),
    );
  } catch (error) {
    const hasReason = error instanceof ApiError && !('raw' in error.data);
    return showError(
      hasReason
        ? `Failed to send invitation: ${error.message}`
        : withDoubt('Failed to send invitation. Please try again.', error),
    );
  }
  showSuccess(`✓ Invitation sent to ${name}! They'll receive an SMS and email.`);
  form.reset();
  await reload();
}

async function resend({ id, operative_name: about }: TeamInvitation, button: HTMLButtonElement) {
  if (!(await askYesNo('Resend invitation?', { about, verb: 'Resend' }))) return;
  await whileBusy(button, 'Sending…', () =>
    resendInvitation(id).then(
      () => showSuccess('✓ Invitation resent successfully!'),
      (error) => showError(withDoubt('Failed to resend invitation', error)),
    ),
  );
}

async function cancel({ id, operative_name: about }: TeamInvitation, button: HTMLButtonElement) {
  const choice = { about, verb: 'Cancel invitation', decline: 'Keep it', isDestructive: true };
  if (!(await askYesNo('Cancel this invitation?', choice))) return;
  await whileBusy(button, '…', async () => {
    try {
      await cancelInvitation(id);
    } catch (error) {
      if (mayHaveArrived(error)) void reload();
      return showError(withDoubt('Failed to cancel invitation', error));
    }
    showSuccess('✓ Invitation cancelled');
    await reload();
  });
}

onPress('inviteForm', 'Sending…', send);
void loadInvitations();
