import { html, render } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { backendBase, joinUrl } from '../../runtime/base.ts';
import { sameSitePath } from '../../runtime/next.ts';
import { reasonOf } from '../../runtime/request.ts';
import { settings } from '../../runtime/settings.ts';
import { wireActions } from '../../ui/actions.ts';
import { byId, write } from '../../ui/by-id.ts';
import { copyText } from '../../ui/clipboard.ts';
import { fmtIso } from '../../ui/dates.ts';
import { askYesNo, tell } from '../../ui/dialogs.ts';
import { listContents } from '../../ui/list-card.ts';
import { openInNewTab } from '../../ui/new-tab.ts';
import { qrCode } from '../../ui/qr-code.ts';
import { recordList } from '../../ui/record-list.ts';
import { changeFrom } from '../../ui/sending.ts';
import { pause } from '../../ui/timing.ts';
import { mayHaveArrived } from '../../ui/unanswered.ts';
import { placeOf } from '../forms.ts';
import { ownCompany } from '../own-company.ts';
import type { JoinRequest } from './records.ts';
import { decide, fetchApproved, fetchCompanyCard, fetchJoinInvite, fetchPending } from './requests.ts';

let currentLink = '';

async function fetchCompanyInfo() {
  const { name, logo_url } = await fetchCompanyCard(await ownCompany());
  if (name) write('companyName', name);
  if (logo_url)
    byId<HTMLImageElement>('companyLogo').src = logo_url.startsWith('/api/')
      ? joinUrl(backendBase(), logo_url)
      : logo_url;
}

async function loadQR() {
  const { fallbackJoinCode } = settings;
  byId('inviteFailed').hidden = true;
  try {
    const { invite_url, token, expires_at } = await fetchJoinInvite(await ownCompany());
    const path = sameSitePath(invite_url);
    if (!path) throw new Error('The reply held no link.');
    await showInvite(path, token?.slice(0, 8).toUpperCase() || fallbackJoinCode, fmtIso(expires_at, 'Never'));
  } catch (error) {
    if (fallbackJoinCode) {
      write('offline', '(Offline mode: using fallback code)');
      return showInvite(`/join?token=${encodeURIComponent(fallbackJoinCode)}`, fallbackJoinCode, 'Never');
    }
    write('inviteFailure', `The invite could not be loaded. ${reasonOf(error)}`);
    byId('inviteFailed').hidden = false;
  }
}

async function showInvite(path: string, code: string, expiry: string) {
  currentLink = location.origin + path;
  write('joinCode', code || '—');
  write('expiry', `Expires: ${expiry}`);
  Object.assign(byId('inviteLink'), { href: currentLink, textContent: currentLink });
  for (const button of byId('invite').querySelectorAll('button')) button.disabled = false;
  byId('qrCode').replaceChildren(await qrCode(currentLink, 'QR code of the invite link', 240));
}

function requestList(id: string, ask: typeof fetchPending, empty: string, row: (request: JoinRequest) => unknown) {
  const place = placeOf(id);
  const rows = (requests: JoinRequest[]) =>
    requests.length > 0
      ? html`<ul class="bv-list">
          ${repeat(requests, ({ id }) => id, row)}
        </ul>`
      : html`<p class="bv-empty"><i>${empty}</i></p>`;
  const load = recordList(
    () => ownCompany().then(ask),
    (state) =>
      render(
        listContents(state.is === 'failed' ? { ...state, reason: 'Failed to load.' } : state, rows, reload),
        place,
      ),
  );
  const reload = (): Promise<void> => load(true);
  return reload;
}

const pressed = (act: (button: HTMLButtonElement) => unknown) => (event: Event) =>
  act(event.currentTarget as HTMLButtonElement);

const loadPending = requestList(
  'pending',
  fetchPending,
  'No pending requests.',
  ({ id, email, role, created_at }) =>
    html`<li>
      <div><strong>${email}</strong> (${role})<span class="bv-meta">${fmtIso(created_at)}</span></div>
      <div class="bv-buttons">
        <button class="bv-btn small primary" @click=${pressed((button) => approveReq(id, button))}>Approve</button>
        <button class="bv-btn small" @click=${pressed((button) => rejectReq(id, button))}>Reject</button>
      </div>
    </li>`,
);

const loadApproved = requestList(
  'approved',
  fetchApproved,
  'No approved operatives.',
  (request) =>
    html`<li>
      <div><strong>${request.email}</strong> (${request.role})</div>
      <button class="bv-btn small destructive" @click=${pressed((button) => suspendAccess(request, button))}>
        Suspend
      </button>
    </li>`,
);

/** Longer than the gap between the halves of a slow double press. */
const settlingTime = 600;

/** A decided row leaves, and the next slides under the pointer: nobody is decided on until the list has come to rest. */
async function decidePending(decision: 'approve-request' | 'reject-request', id: number, reload: () => unknown) {
  const list = byId<HTMLFieldSetElement>('pending');
  const settle = async () => {
    await reload();
    await pause(settlingTime);
  };
  list.disabled = true;
  try {
    await decide(decision, id);
    await settle();
  } catch (error) {
    if (mayHaveArrived(error)) await settle();
    throw error;
  } finally {
    list.disabled = false;
  }
}

function approveReq(id: number, button: HTMLButtonElement): Promise<unknown> {
  const reload = () => Promise.all([loadPending(), loadApproved()]);
  return changeFrom(button, 'Approving…', 'Failed to approve\n\n', () => decidePending('approve-request', id, reload));
}

function rejectReq(id: number, button: HTMLButtonElement): Promise<unknown> {
  return changeFrom(button, 'Rejecting…', 'Failed to reject\n\n', () =>
    decidePending('reject-request', id, loadPending),
  );
}

async function suspendAccess({ id, email }: JoinRequest, button: HTMLButtonElement): Promise<void> {
  if (!(await askYesNo('Suspend this operative?', { about: email, verb: 'Suspend', isDestructive: true }))) return;
  await changeFrom(button, 'Suspending…', 'Failed to suspend\n\n', () =>
    decide('suspend-access', id).finally(loadApproved),
  );
}

wireActions(byId('invite'), {
  retry: { run: loadQR },
  print: { run: () => print() },
  copy: { run: async () => (await copyText(currentLink)) && tell('Invite link copied!') },
  whatsapp: { run: () => openInNewTab(`https://wa.me/?text=${encodeURIComponent(`Join our site: ${currentLink}`)}`) },
  email: {
    run: () =>
      open(`mailto:?subject=Join our site&body=Use this link to join: ${encodeURIComponent(currentLink)}`, '_self'),
  },
});
write('joinCode', settings.fallbackJoinCode || '—');
// The default logo and name stay.
fetchCompanyInfo().catch(() => {});
void loadQR();
void loadPending();
void loadApproved();
