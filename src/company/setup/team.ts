/*
 * Keeps the list of people to invite and mirrors each row as a draft on the server while it is
 * typed. Input goes into the row's member, waits for a pause, then joins that row's queue of
 * requests, whose outcome is stored as its standing and drawn again. Sending first settles those
 * queues and then invites, with each outcome finding its row again by address. The end of the
 * set-up calls settleTeam before it collects the members, so that no invitation or draft is still
 * under way.
 */
import { html, nothing, render } from 'lit-html';
import { badgeOf, type TeamMember } from '../../people/records.ts';
import { deleteDraft, saveDraft } from '../../people/requests.ts';
import { reasonOf } from '../../runtime/request.ts';
import { badge } from '../../ui/badge.ts';
import { whileBusy } from '../../ui/busy.ts';
import { byId, write } from '../../ui/by-id.ts';
import { tell } from '../../ui/dialogs.ts';
import { pause } from '../../ui/timing.ts';
import { inviteEverybody, type Standing, standingOf } from './invitations.ts';
import { isEmail, teamRoles, warning } from './rules.ts';
import { ensureFirebaseIdTokenInteractive } from './token.ts';

/** The team's rows. Each saves itself as a draft of the users directory, and leaves none behind that it no longer shows. */

interface Row {
  /**
   * Taken from rowsAdded and not reused after a removal, so the element id stays with its row. If
   * the first of two rows goes, the other is still teamMember2, though it is now labelled "Team
   * member 1".
   */
  number: number;
  /** Its fields stay where they are, with focus and text, when other rows come and go. */
  place: HTMLElement;
  member: TeamMember;
  /**
   * Absent until a save or an invitation has something to tell; the row then reads "Not saved".
   */
  standing?: Standing;
  /** The draft that this row has made, until it is invited. */
  draft?: { id: string; email: string };
  /**
   * Set only while an edit waits for its save, which is how settleTeamDrafts finds the rows it has
   * to hurry.
   */
  timer?: number;
  /** One row's requests go one after another, so that the last edit is the one that stays. */
  turn: Promise<unknown>;
}

const pauseBeforeSaving = 450;

let rows: Row[] = [];
let rowsAdded = 0;
/**
 * The latest sending, already resolved at the start so that settleTeam can await it without a
 * check.
 */
let invitations: Promise<unknown> = Promise.resolve();

const isSame = (one: string, other: string) => one.trim().toLowerCase() === other.trim().toLowerCase();

const isComplete = ({ name, email, role }: TeamMember) => Boolean(name && email && role);

/**
 * Gives copies, so later typing does not change what was collected. Rows without a name, an email
 * or a role are left out silently; a missing mobile number does not matter.
 */
export const collectTeamMembers = (from = rows) => from.map(({ member }) => ({ ...member })).filter(isComplete);

/** An address opens one account, so the first row with it keeps it. Says on any other whose it is. */
function isAddressTaken(row: Row) {
  // A removed row can still have a save in its queue and is then no longer in the list, hence the
  // fallback to the row itself.
  const first = rows.find(({ member }) => isSame(member.email, row.member.email)) ?? row;
  const { name } = first.member;
  // The same address under the same name is taken for the same person entered twice and passes.
  // This also lets the first row pass, as it is compared with itself.
  if (!row.member.email || isSame(name, row.member.name)) return false;
  const detail = `${row.member.email} belongs to ${name || 'the person above'}. Everybody needs their own address.`;
  setTeamRowStatus(row, { status: 'failed', detail });
  return true;
}

function addTeamMemberRow() {
  const place = byId('teamMembers').appendChild(document.createElement('div'));
  rows.push({
    number: ++rowsAdded,
    place,
    member: { name: '', email: '', mobile: '', role: '' },
    turn: Promise.resolve(),
  });
  draw();
}

/**
 * The row leaves the list at once, but its draft is deleted at the end of its queue: a save still
 * running may only then have told the id that has to be deleted. Focus moves because the button
 * that had it is gone.
 */
function removeTeamMember(row: Row) {
  clearTimeout(row.timer);
  rows = rows.filter((other) => other !== row);
  row.place.remove();
  row.turn = row.turn.then(() => deleteTeamDraft(row));
  draw();
  byId('addTeamMember').focus();
}

/**
 * The name attribute of the field is the key in the member, so the two must stay alike. Each
 * keystroke restarts the wait, and only the last one within 450 ms leads to a save.
 */
function edit(row: Row, { name, value }: HTMLInputElement) {
  row.member[name as keyof TeamMember] = value.trim();
  clearTimeout(row.timer);
  row.timer = window.setTimeout(() => saveInTurn(row), pauseBeforeSaving);
  byId(`teamMember${row.number}`).dataset.draftTimer = String(row.timer);
}

/**
 * Runs when the timer ends, or earlier from settleTeamDrafts. Clearing the timer keeps an early
 * save from being repeated. Failed requests are caught within the save, so they do not block the
 * queue for later edits.
 */
function saveInTurn(row: Row) {
  clearTimeout(row.timer);
  row.timer = undefined;
  row.turn = row.turn.then(() => saveTeamDraft(row));
}

/** Whoever is being invited would be invited again by the end of the set-up, which makes the first link useless. */
export async function settleTeam() {
  await invitations;
  await settleTeamDrafts();
}

/** Saves what is still waiting: a draft that arrived after its invitation would take the invitation's place. */
async function settleTeamDrafts() {
  for (const row of rows) if (row.timer) saveInTurn(row);
  // Read after the loop above, so these turns include the saves it has just queued.
  await Promise.all(rows.map(({ turn }) => turn));
}

async function saveTeamDraft(row: Row) {
  // A copy, because the row can be edited while the requests below are under way. The draft is
  // then remembered with the address that was really sent.
  const member = { ...row.member };
  // Comes before the check of the address, so that emptying or spoiling an address also removes
  // the draft made under the old one.
  if (row.draft && !isSame(row.draft.email, member.email)) await deleteTeamDraft(row);
  if (!isEmail(member.email)) return setTeamRowStatus(row, undefined);
  if (isAddressTaken(row)) return;
  setTeamRowStatus(row, { status: 'draft', detail: 'Saving...' });
  try {
    await ensureFirebaseIdTokenInteractive();
    const reply = await saveDraft(member, 'Draft save failed (HTTP {status})');
    const standing = standingOf(reply.user ?? reply.directory_user, 'draft', 'Saved');
    // Only a standing of "draft" with an id is remembered as this row's own. For anybody further
    // along nothing is kept, so a later edit or removal has nothing to delete.
    row.draft =
      standing.status === 'draft' && standing.userId ? { id: standing.userId, email: member.email } : undefined;
    setTeamRowStatus(row, standing);
  } catch (failure) {
    setTeamRowStatus(row, { status: 'failed', detail: reasonOf(failure) });
  }
}

async function deleteTeamDraft(row: Row) {
  // The id is taken and forgotten before the request, so a second call for the same row finds
  // nothing to delete.
  const id = row.draft?.id;
  row.draft = undefined;
  // Two rows with one address share their draft.
  if (!id || rows.some((other) => other !== row && other.standing?.userId === id)) return;
  // A draft too many harms nobody, and can be deleted in the directory.
  await deleteDraft(id).catch(() => {});
}

function setTeamRowStatus(row: Row, standing: Standing | undefined) {
  // A standing without an id, such as "Saving...", keeps the id known before; deleteTeamDraft
  // looks at it to see whether another row shares the draft. Passing undefined clears the id too.
  row.standing = standing && { ...standing, userId: standing.userId ?? row.standing?.userId };
  draw();
}

function showOutcome(email: string, standing: Standing) {
  // A blank address must match nothing, or it would find the first row that is still empty.
  const row = rows.find(({ member }) => email.trim() && isSame(member.email, email));
  if (!row) return;
  // Once somebody is more than a draft, removing the row or changing its address must not delete
  // them.
  if (standing.status !== 'draft') row.draft = undefined;
  setTeamRowStatus(row, standing);
}

async function sendInvitationsNow(button: HTMLButtonElement) {
  // The filter also marks each row whose address belongs to somebody else as failed, so those rows
  // say why they are not invited.
  const members = collectTeamMembers(rows.filter((row) => !isAddressTaken(row)));
  if (members.length === 0) return tell(warning('Please add at least one team member first'));
  const sending = whileBusy(button, '⏳ Sending invitations...', async () => {
    await ensureFirebaseIdTokenInteractive();
    await settleTeamDrafts();
    return inviteEverybody(members, showOutcome);
  }).catch((failure: unknown) => {
    console.error(failure);
    return tell(warning(`Failed to send invitations: ${reasonOf(failure)}`));
  });
  // Stored before it is awaited, so that a set-up finished meanwhile waits for it. Its failure has
  // been caught and told above.
  invitations = sending;
  const count = await sending;
  if (!count) return;
  write('inviteStatus', `✅ ${count} invitation(s) delivered successfully!`);
  byId('inviteStatus').className = 'good';
  await whileBusy(button, '✅ Invitations Sent', () => {
    button.removeAttribute('aria-busy');
    return pause(3000);
  });
}

function statusBadge(status: string) {
  const { label, tone } = badgeOf(status);
  // Here a draft is somebody who has yet to hear of the company.
  return badge(label, status === 'draft' ? 'bad' : tone);
}

const statusCell = (standing?: Standing) =>
  standing
    ? html`${statusBadge(standing.status)} <span class="bv-meta">${standing.detail}</span>`
    : html`<span class="notSaved bv-meta">Not saved</span>`;

const rowView = (row: Row, position: number) =>
  html`<div
    class="teamRow"
    id="teamMember${row.number}"
    role="group"
    aria-label="Team member ${position + 1}"
    data-user-id=${row.standing?.userId ?? nothing}
    data-status=${row.standing?.status ?? nothing}
    @input=${({ target }: Event) => edit(row, target as HTMLInputElement)}
  >
    <label>Full Name<input class="bv-input" name="name" autocomplete="off" /></label>
    <label>Email<input class="bv-input" name="email" type="email" autocomplete="off" /></label>
    <label
      >Mobile<input class="bv-input" name="mobile" type="tel" placeholder="07700 900000" autocomplete="off"
    /></label>
    <label
      >Role<select class="bv-select" name="role">
        <option value="">Select Role</option>
        ${teamRoles.map((role) => html`<option>${role}</option>`)}
      </select></label
    >
    <div class="standing">
      <span class="bv-meta">Status</span>
      <span role="status">${statusCell(row.standing)}</span>
      ${row.standing && !isComplete(row.member) ? html`<span class="bv-meta lacks">Needs a name and a role to be invited</span>` : ''}
      <button
        type="button"
        class="bv-btn small ghost"
        aria-label="Remove team member ${position + 1}"
        @click=${() => removeTeamMember(row)}
      >
        <svg
          viewBox="0 0 24 24"
          width="20"
          height="20"
          fill="none"
          stroke="currentcolor"
          stroke-width="2"
          stroke-linecap="round"
          stroke-linejoin="round"
          aria-hidden="true"
        >
          <path d="M4 6h16M9 6V3h6v3M6 6l1 15h10l1-15M10 11v6m4-6v6" />
        </svg>
      </button>
    </div>
  </div>`;

/**
 * Each row is rendered into its own element, and the text of its inputs is not bound in the
 * template, so drawing again leaves what was typed alone.
 */
function draw() {
  rows.forEach((row, position) => render(rowView(row, position), row.place));
  write('teamCount', rows.length);
  byId('sendInvitations').hidden = rows.length === 0;
}

export function startTeam() {
  const send = byId<HTMLButtonElement>('sendInvitations');
  send.addEventListener('click', () => sendInvitationsNow(send));
  byId('addTeamMember').addEventListener('click', () => {
    addTeamMemberRow();
    byId(`teamMember${rowsAdded}`).querySelector('input')!.focus();
  });
  addTeamMemberRow();
}
