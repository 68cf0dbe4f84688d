import { html, nothing, render, type TemplateResult } from 'lit-html';
import { keyed } from 'lit-html/directives/keyed.js';
import { reasonOf } from '../../runtime/request.ts';
import { asText } from '../../runtime/text.ts';
import { whileBusy, whileShut } from '../../ui/busy.ts';
import { byId } from '../../ui/by-id.ts';
import { askYesNo, tell } from '../../ui/dialogs.ts';
import { whenUnanswered } from '../../ui/unanswered.ts';
import { siteRoles } from '../records.ts';
import { askOfSite, assignPlant, listDirectory, listPlantAssets, type PlantAsset, sendToSite } from '../requests.ts';
import { hub } from './state.ts';

/** People, firms and plant of the site in the dialog: three lists of one kind. */

interface Row {
  title: string;
  detail?: string;
  remove?: { path: string; question: string };
}

interface Choice {
  value: string;
  label: string;
}

interface Assignment {
  title: string;
  none: string;
  load(site: string): Promise<Row[]>;
  /** What can be added. Without an answer the field still works. */
  offer(): Promise<Choice[]>;
  fields(choices: Choice[]): TemplateResult;
  add: string;
  missing: string;
  failed: string;
  send(site: string, form: FormData): Promise<unknown>;
}

const picker = (label: string, first: string) => (choices: Choice[]) =>
  html`<label class="wide">
    ${label}
    <select class="bv-select" name="chosen">
      <option value="">${first}</option>
      ${choices.map(({ value, label }) => html`<option value=${value}>${label}</option>`)}
    </select>
  </label>`;

const assetName = ({ id, description, asset_tag, qr_code }: PlantAsset, showsCode: boolean) =>
  description || asset_tag || (showsCode && qr_code ? `QR ${qr_code}` : `Asset #${id}`);

interface Person {
  email?: string;
  name?: string;
  role?: string;
}

const assignments: Assignment[] = [
  {
    title: 'Assign Operatives',
    none: 'No operatives assigned yet.',
    async load(site) {
      type Member = { id: number | string; user_email?: string; role?: string };
      const { members = [] } = await askOfSite<{ members?: Member[] }>(site, '/members');
      return members.map(({ id, user_email, role }) => ({
        title: user_email ?? '',
        detail: `Role: ${role ?? ''}`,
        remove: { path: `/members/${encodeURIComponent(id)}`, question: 'Remove this operative from the site?' },
      }));
    },
    async offer() {
      const { users = [] } = await listDirectory<Person>('company-users');
      return users
        .filter(({ email }) => email?.trim())
        .map(({ email = '', name, role }) => ({
          value: email.trim().toLowerCase(),
          label: [name, role].filter(Boolean).join(' · '),
        }))
        .sort((one, other) => (one.label || one.value).localeCompare(other.label || other.value));
    },
    fields: (choices) =>
      html`<label>
          User email
          <input
            class="bv-input"
            name="chosen"
            type="email"
            list="companyEmails"
            placeholder="e.g. name@company.example"
            autocomplete="off"
          />
        </label>
        <datalist id="companyEmails">
          ${choices.map(({ value, label }) => html`<option value=${value} label=${label}></option>`)}
        </datalist>
        <label>
          Role
          <select class="bv-select" name="role">
            ${Object.entries(siteRoles).map(([role, label]) => html`<option value=${role}>${label}</option>`)}
          </select>
        </label>`,
    add: 'Add operative',
    missing: 'Enter an email first.',
    failed: 'Add failed: ',
    send: (site, form) =>
      sendToSite('POST', site, '/members', {
        user_email: chosenIn(form).toLowerCase(),
        role: form.get('role') || 'operative',
      }),
  },
  {
    title: 'Assign Subcontractors',
    none: 'No subcontractors linked yet.',
    async load(site) {
      type Link = { link?: { id?: number | string }; subcontractor?: { name?: string } };
      const { subcontractors = [] } = await askOfSite<{ subcontractors?: Link[] }>(site, '/subcontractors');
      return subcontractors.map(({ link, subcontractor }) => ({
        title: subcontractor?.name ?? '',
        remove: link?.id
          ? {
              path: `/subcontractors/${encodeURIComponent(link.id)}`,
              question: 'Remove this subcontractor from the site?',
            }
          : undefined,
      }));
    },
    async offer() {
      const { subcontractors = [] } = await listDirectory<{ id: number; name?: string }>('subcontractors');
      return subcontractors.map(({ id, name = '' }) => ({ value: String(id), label: name }));
    },
    fields: picker('Subcontractor', '(Select subcontractor)'),
    add: 'Add subcontractor',
    missing: 'Select a subcontractor first.',
    failed: 'Add failed: ',
    send: (site, form) => sendToSite('POST', site, '/subcontractors', { subcontractor_id: Number(chosenIn(form)) }),
  },
  {
    title: 'Assign Plant',
    none: 'No plant assigned yet.',
    async load(site) {
      const { plant = [] } = await askOfSite<{ plant?: PlantAsset[] }>(site, '/autofill');
      return plant.map((asset) => ({ title: assetName(asset, false), detail: `QR: ${asset.qr_code || '-'}` }));
    },
    offer: async () =>
      (await listPlantAssets(hub.companyId)).map((asset) => ({
        value: String(asset.id),
        label: assetName(asset, true),
      })),
    fields: picker('Plant asset', '(Select plant asset)'),
    add: 'Assign plant',
    missing: 'Select a plant asset first.',
    failed: 'Assign failed: ',
    send: (site, form) => assignPlant(site, chosenIn(form)),
  },
];

const chosenIn = (form: FormData) => String(form.get('chosen') ?? '').trim();

/** Shows the three lists of a site. What was asked for an earlier site is dropped when its answer comes. */
export async function showAssignments(site: string, isWanted: () => boolean, reload: () => Promise<void>) {
  const rows: (Row[] | string)[] = assignments.map(() => 'Loading...');
  const choices: Choice[][] = assignments.map(() => []);
  const draw = () => {
    if (!isWanted()) return;
    const sections = assignments.map((assignment, index) =>
      section(assignment, rows[index]!, choices[index]!, site, reload),
    );
    // What was typed for one site must not stand there for the next.
    render(keyed(site, sections), byId('siteAssignments'));
  };
  draw();
  const list = async ({ load }: Assignment, index: number) => {
    const earlier = rows[index]!;
    rows[index] = await load(site).catch((error) => (Array.isArray(earlier) ? earlier : reasonOf(error)));
    draw();
  };
  whenUnanswered(() => isWanted() && assignments.forEach(list));
  await Promise.all(
    assignments.map(async (assignment, index) => {
      choices[index] = await assignment.offer().catch(() => []);
      await list(assignment, index);
    }),
  );
}

function section(
  { title, none, fields, add, missing, failed, send }: Assignment,
  rows: Row[] | string,
  choices: Choice[],
  site: string,
  reload: () => Promise<void>,
) {
  const submit = async (event: SubmitEvent) => {
    event.preventDefault();
    const form = event.target as HTMLFormElement;
    const given = new FormData(form);
    if (!chosenIn(given)) return tell(missing);
    await whileBusy(event.submitter as HTMLButtonElement, 'Adding…', async () => {
      try {
        await whileShut(form, () => send(site, given));
      } catch (error) {
        return tell(failed + reasonOf(error));
      }
      form.reset();
      await reload();
    });
  };
  const remove = async ({ path, question }: NonNullable<Row['remove']>, button: HTMLButtonElement) => {
    if (
      !(await askYesNo(question, {
        about: asText(button.closest('li')?.querySelector('b')?.textContent),
        verb: 'Remove',
        isDestructive: true,
      }))
    )
      return;
    await whileBusy(button, 'Removing…', async () => {
      try {
        await sendToSite('DELETE', site, path);
      } catch (error) {
        return tell(`Remove failed: ${reasonOf(error)}`);
      }
      await reload();
    });
  };
  const list =
    typeof rows === 'string' || rows.length === 0
      ? html`<p class="bv-meta">${typeof rows === 'string' ? rows : none}</p>`
      : html`<ul class="bv-list">
          ${rows.map(
            (row) =>
              html`<li>
                <div><b>${row.title}</b>${row.detail ? html`<div class="bv-meta">${row.detail}</div>` : nothing}</div>
                ${
                  row.remove
                    ? html`<button
                        class="bv-btn destructive small"
                        type="button"
                        aria-label="Remove ${row.title}"
                        @click=${({ currentTarget }: Event) => remove(row.remove!, currentTarget as HTMLButtonElement)}
                      >
                        Remove
                      </button>`
                    : nothing
                }
              </li>`,
          )}
        </ul>`;
  return html`<section>
    <h3>${title}</h3>
    <form class="siteFields" data-by-button novalidate @submit=${submit}>
      ${fields(choices)}<button class="bv-btn wide">${add}</button>
    </form>
    ${list}
  </section>`;
}
