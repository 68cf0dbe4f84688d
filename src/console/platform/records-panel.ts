import { html, nothing, render } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { apiFetch, newestWins } from '../../runtime/request.ts';
import { safeArray } from '../../runtime/text.ts';
import { whileBusy } from '../../ui/busy.ts';
import { type Choice, withStored } from '../../ui/choices.ts';
import { askYesNo, openDialog, tell } from '../../ui/dialogs.ts';

/** A table of the platform's records with a search, and a dialog to add and edit them. */

export type ConsoleRecord = Record<string, unknown> & { id: number | string };

export interface Field {
  name: string;
  label: string;
  required?: boolean;
  /** What is wrong with the trimmed value, if anything. */
  problem?: (value: string) => string | undefined;
  choices?: readonly Choice[] | (() => Promise<Choice[]>);
  /** A new record's choice, if it is not the first one. */
  initially?: string;
}

export interface RecordKind {
  title: string;
  /** One of them, as in "Add user" and "Failed to load users". */
  one: string;
  path: string;
  searchHint: string;
  columns: readonly { heading: string; field: string }[];
  fields: readonly Field[];
}

const capital = (word: string) => word[0]!.toUpperCase() + word.slice(1);

export function showRecords(panel: HTMLElement, kind: RecordKind) {
  const { title, one, path, columns } = kind;
  const start = newestWins();
  let records: ConsoleRecord[] = [];
  let search = '';
  let isEditing = false;
  let state: 'loading' | 'ready' | 'failed' = 'loading';

  const draw = () =>
    render(
      html`<div class="bv-cardHeader">
          <h2>${title}</h2>
          <button class="bv-btn primary" @click=${() => edit()}>Add ${capital(one)}</button>
        </div>
        <div class="bv-cardBody">
          <input
            class="bv-input"
            type="search"
            aria-label=${kind.searchHint}
            placeholder=${kind.searchHint}
            @input=${(event: Event) => {
              search = (event.target as HTMLInputElement).value;
              void load();
            }}
          />
          ${state === 'loading' ? html`<p role="status">Loading ${one}s…</p>` : nothing}
          ${state === 'failed' ? html`<p class="bv-note bad" role="alert">Failed to load ${one}s</p>` : nothing}
        </div>
        <div class="bv-tableWrap">
          <table class="bv-table">
            <thead>
              <tr>
                ${columns.map(({ heading }) => html`<th>${heading}</th>`)}
                <th>Actions</th>
              </tr>
            </thead>
            <tbody>
              ${records.map(row)}
              ${
                state === 'ready' && records.length === 0
                  ? html`<tr>
                      <td colspan=${columns.length + 1}>No ${one}s found</td>
                    </tr>`
                  : nothing
              }
            </tbody>
          </table>
        </div>`,
      panel,
    );

  const row = (record: ConsoleRecord) =>
    html`<tr>
      ${columns.map(({ heading, field }, index) =>
        index === 0 ? html`<td><b>${record[field]}</b></td>` : html`<td data-th=${heading}>${record[field] ?? ''}</td>`,
      )}
      <td>
        <div class="bv-row">
          <button class="bv-btn" @click=${() => edit(record)}>Edit</button>
          <button class="bv-btn destructive" @click=${() => remove(record)}>Delete</button>
        </div>
      </td>
    </tr>`;

  async function load() {
    const isWanted = start();
    state = 'loading';
    draw();
    const query = search && `?search=${encodeURIComponent(search)}`;
    const reply = await apiFetch(path + query).catch(() => undefined);
    if (!isWanted()) return;
    state = reply?.ok ? 'ready' : 'failed';
    records = reply?.ok ? safeArray<ConsoleRecord>(reply.data) : [];
    draw();
  }

  async function edit(listed?: ConsoleRecord) {
    // The dialog waits for its record and its choices; a second press meanwhile must not open another one.
    if (isEditing) return;
    isEditing = true;
    try {
      const reply = listed && (await apiFetch<ConsoleRecord>(`${path}/${listed.id}`).catch(() => undefined));
      if (listed && !reply?.ok) await tell(`Failed to load ${one}`);
      else if (await openRecord(kind, reply?.data)) await load();
    } finally {
      isEditing = false;
    }
  }

  async function remove({ id }: ConsoleRecord) {
    if (!(await askYesNo(`Delete ${one}?`))) return;
    const reply = await apiFetch(`${path}/${id}`, { method: 'DELETE' }).catch(() => undefined);
    if (!reply?.ok) await tell(`Failed to delete ${one}`);
    await load();
  }

  void load();
}

/** True when the record was saved. */
async function openRecord({ one, path, fields }: RecordKind, record?: ConsoleRecord) {
  const choices = new Map<string, Choice[]>();
  for (const { name, choices: given } of fields) {
    if (!given) continue;
    const known = typeof given === 'function' ? await given().catch(() => []) : given;
    choices.set(name, withStored(known, record?.[name]));
  }
  const values = Object.fromEntries(
    fields.map(({ name, initially }) => {
      return [name, String(record?.[name] ?? initially ?? choices.get(name)?.[0]?.value ?? '')];
    }),
  );
  const problems = new Map<string, string>();

  return openDialog<boolean>((dialog, finish) => {
    const draw = () =>
      render(
        html`<form novalidate @submit=${save}>
          <h2 class="bv-dialogText">${record ? 'Edit' : 'Add'} ${capital(one)}</h2>
          ${fields.map(fieldOf)}
          <div class="bv-dialogButtons">
            <button type="button" class="bv-btn" @click=${() => finish(null)}>Cancel</button>
            <button class="bv-btn primary">Save</button>
          </div>
        </form>`,
        dialog,
      );

    const fieldOf = ({ name, label, required }: Field) => {
      const keep = (event: Event) => (values[name] = (event.target as HTMLInputElement).value);
      const problem = problems.get(name);
      return html`<label>
        ${label}${required ? ' *' : ''}
        ${
          choices.has(name)
            ? html`<select class="bv-select" @change=${keep}>
                ${choices.get(name)!.map(({ value, label: text }) => {
                  return html`<option value=${value} ?selected=${value === values[name]}>${text}</option>`;
                })}
              </select>`
            : html`<input
                class="bv-input"
                .value=${live(values[name]!)}
                aria-invalid=${problem ? 'true' : 'false'}
                @input=${keep}
              />`
        }
        ${problem ? html`<span class="bv-error" role="alert">${problem}</span>` : nothing}
      </label>`;
    };

    const save = (event: SubmitEvent) => {
      event.preventDefault();
      problems.clear();
      for (const { name, problem } of fields) {
        values[name] = values[name]!.trim();
        const found = problem?.(values[name]!);
        if (found) problems.set(name, found);
      }
      draw();
      if (problems.size === 0) void whileBusy(event.submitter as HTMLButtonElement, 'Saving...', send);
    };

    const send = async () => {
      const request = record ? { path: `${path}/${record.id}`, method: 'PUT' } : { path, method: 'POST' };
      const reply = await apiFetch(request.path, { method: request.method, body: values }).catch(() => undefined);
      if (reply?.ok) return finish(true);
      problems.set(fields[0]!.name, `Failed to ${record ? 'update' : 'add'} ${one}`);
      draw();
    };
    draw();
  });
}
