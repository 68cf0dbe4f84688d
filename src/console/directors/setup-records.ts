/*
 * Lets an operator list the stored onboarding records, choose one and read it in redacted form.
 * The button fetches the file names, offer fills the select with numbered entries, and a change of
 * choice fetches that record and draws it through redacted. The select's value is the shared
 * state: both the list and the details follow it. A newest-wins counter keeps a slow answer from
 * being drawn over a later choice.
 */
import { html, nothing, render } from 'lit-html';
import { logoAddress } from '../../company/requests.ts';
import { newestWins, reasonOf } from '../../runtime/request.ts';
import { byId } from '../../ui/by-id.ts';
import { options } from '../../ui/choices.ts';
import { tell } from '../../ui/dialogs.ts';
import { loadingList } from '../../ui/list-card.ts';
import { recordTable } from '../../ui/table.ts';
import { type OnboardingDataRecord, redacted } from './redaction.ts';
import { api, isPrivacyMode } from './request.ts';

/** The entries name no company, so nobody would notice one's details under another's: they go with the choice. */

const choice = byId<HTMLSelectElement>('setupChoice');
const startRecord = newestWins();

export function wireSetupRecords() {
  // Starts the select with its placeholder alone, before any list has been asked for.
  offer([]);
  byId('viewOnboardingBtn').addEventListener('click', listRecords);
  choice.addEventListener('change', showRecord);
  byId('closeSetupBtn').addEventListener('click', () => {
    byId('setupCard').hidden = true;
    byId('viewOnboardingBtn').focus();
  });
}

function offer(files: readonly { filename: string }[]) {
  const before = choice.value;
  // The file name travels as the value, while the operator sees a number counted from 1: the entry
  // at position 0 is 'Onboarding record #1'.
  const records = files.map(({ filename }, position) => ({
    value: filename,
    label: `Onboarding record #${position + 1}`,
  }));
  // Keeps the choice when the new list still has that file; otherwise falls back to the
  // placeholder.
  const chosen = records.some(({ value }) => value === before) ? before : '';
  render(options([{ value: '', label: '-- Select a company --' }, ...records], chosen), choice);
  // Setting a select from code fires no change event, so the details of a record that has left the
  // list must be cleared by hand.
  if (chosen !== before) void showRecord();
}

async function listRecords() {
  byId('setupCard').hidden = false;
  choice.focus();
  // A failure stands in the banner, and the list stays as it was.
  const reply = await api<{ files?: { filename: string }[] }>('/api/director/onboarding-files').catch(() => undefined);
  // A failed request gives undefined and is skipped, whereas an answer without files empties the
  // list.
  if (reply) offer(reply.files ?? []);
}

async function showRecord() {
  // Taken before the check for an empty choice, so that going back to the placeholder also
  // outdates a request still under way.
  const isNewest = startRecord();
  const show = (content: unknown) => render(content, byId('setupDetails'));
  show(choice.value ? loadingList() : nothing);
  if (!choice.value) return;
  try {
    // The file name is encoded because it becomes one segment of the path.
    const record = await api<OnboardingDataRecord>(`/api/director/onboarding-data/${encodeURIComponent(choice.value)}`);
    if (isNewest()) show(details(record));
  } catch (error) {
    // A late failure of an earlier choice must neither wipe the newer record nor open a dialog
    // about it.
    if (!isNewest()) return;
    // Clears the loading list first, since the dialog may stay open for a while.
    show(nothing);
    await tell(`Error loading company data: ${reasonOf(error)}`);
  }
}

const facts = (heading: string, shown: Record<string, unknown>) =>
  html`<section class="bv-card bv-cardBody" style="align-content: start">
    <h3>${heading}</h3>
    <dl class="bv-facts">
      ${Object.entries(shown).map(
        ([name, value]) =>
          html`<dt>${name}</dt>
            <dd>${value}</dd>`,
      )}
    </dl>
  </section>`;

function details(record: OnboardingDataRecord) {
  const { company, team, cost, financial, insurance, imported } = redacted(record, isPrivacyMode());
  // Each heading in lower case is the key of a row from redacted, so 'Mobile' reads mobile.
  // Renaming a column here means renaming that key there, or the cells stay empty.
  const columns = (['Name', 'Email', 'Mobile', 'Role'] as const).map((heading) => ({
    heading,
    cell: (member: Record<string, string>) => member[heading.toLowerCase()],
  }));
  return html`<div class="bv-grid">
    ${record.logo_path ? html`<img src=${logoAddress(record.logo_path)} alt="Company logo" width="72" />` : html`<p class="bv-meta">No logo uploaded</p>`}
    <div class="bv-grid halves">
      ${facts('Company information', company)} ${facts('Financial information', financial)}
      ${facts('Insurance', insurance)} ${facts('Imported data', imported)}
    </div>
    <h3>Team members (${team.length})</h3>
    ${team.length > 0 ? recordTable({ label: 'Team members', rows: team, columns }) : html`<p>No team members added</p>`}
    <p class="bv-note">${cost}</p>
  </div>`;
}
