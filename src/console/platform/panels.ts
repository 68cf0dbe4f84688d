/*
 * Describes the developer console's panels and draws those that have no module of their own. Users
 * and sites are plain descriptions handed to showRecords, which does the listing and editing.
 * Companies are fetched together with sites and drawn as one list, while some panels just state
 * that there is nothing to show. The message panel keeps its list in a separate element, so it can
 * be redrawn after each change without touching the text being typed.
 */
import { html, render } from 'lit-html';
import { apiData, apiFetch, reasonOf } from '../../runtime/request.ts';
import { safeArray } from '../../runtime/text.ts';
import { whileBusy } from '../../ui/busy.ts';
import type { Choice } from '../../ui/choices.ts';
import { tell } from '../../ui/dialogs.ts';
import { mayHaveArrived, once } from '../../ui/unanswered.ts';
import { type ConsoleRecord, type RecordKind, showRecords } from './records-panel.ts';

/** The developer console's panels, in the order of its navigation. */

interface Panel {
  id: string;
  label: string;
  icon: string;
  show: (panel: HTMLElement) => void | Promise<void>;
}

/**
 * The value goes to the server and the label to the screen: 'admin' is shown as 'Admin'. An empty
 * value would fail at its first letter.
 */
const option = (value: string): Choice => ({ value, label: value[0]!.toUpperCase() + value.slice(1) });
/**
 * Builds a field check that gives undefined for a filled value and the message for an empty one.
 */
const needed = (message: string) => (value: string) => (value ? undefined : message);

const users: RecordKind = {
  title: 'Users',
  one: 'user',
  path: '/api/users',
  searchHint: 'Search users by name, email, or ID…',
  columns: [
    { heading: 'Name', field: 'name' },
    { heading: 'Email', field: 'email' },
    { heading: 'Role', field: 'role' },
    { heading: 'Status', field: 'status' },
  ],
  fields: [
    { name: 'name', label: 'Name', required: true, problem: needed('Name is required.') },
    {
      name: 'email',
      label: 'Email',
      required: true,
      problem: (value) => (/^\S+@\S+\.\S+$/.test(value) ? undefined : 'Valid email is required.'),
    },
    {
      name: 'role',
      label: 'Role',
      choices: ['admin', 'manager', 'operative', 'viewer'].map(option),
      initially: 'operative',
    },
    { name: 'status', label: 'Status', choices: ['active', 'inactive'].map(option) },
  ],
};

const sites: RecordKind = {
  title: 'Sites',
  one: 'site',
  path: '/api/sites',
  searchHint: 'Search sites by name, code, or company…',
  columns: [
    { heading: 'Name', field: 'name' },
    { heading: 'Code', field: 'code' },
    { heading: 'Company', field: 'company_name' },
    { heading: 'Location', field: 'location' },
  ],
  fields: [
    { name: 'name', label: 'Site Name', required: true, problem: needed('Site name is required.') },
    { name: 'code', label: 'Site Code', required: true, problem: needed('Site code is required.') },
    {
      name: 'company_id',
      label: 'Company',
      // A function, so the companies are asked for when the choices are needed and not when the
      // module loads. Ids become text because a choice's value is text.
      choices: async () => (await companies()).map(({ id, name }) => ({ value: String(id), label: String(name) })),
    },
    { name: 'location', label: 'Location' },
  ],
};

/**
 * Declared after sites, which is fine because sites calls it later, from inside a function.
 */
const companies = async () => safeArray<ConsoleRecord>(await apiData('/api/companies'));

/**
 * Returns the show function itself, so each title gets its own panel without a request.
 */
const notEnabled = (title: string) => (panel: HTMLElement) =>
  render(
    html`<div class="bv-empty">
      <h2>${title}</h2>
      Module not enabled yet
    </div>`,
    panel,
  );

export const panels: readonly Panel[] = [
  { id: 'companies', label: 'Companies & Sites', icon: '🏢', show: showCompanies },
  { id: 'users', label: 'Users', icon: '👤', show: (panel) => showRecords(panel, users) },
  { id: 'sites', label: 'Sites', icon: '📍', show: (panel) => showRecords(panel, sites) },
  { id: 'documents', label: 'Documents', icon: '📄', show: notEnabled('Documents') },
  { id: 'analytics', label: 'Analytics', icon: '📊', show: notEnabled('Analytics') },
  {
    id: 'jobs',
    label: 'Jobs & Errors',
    icon: '⚡',
    show: (panel) =>
      render(
        html`<div class="bv-empty">
          <h2>Jobs & Errors</h2>
          No job data available.
        </div>`,
        panel,
      ),
  },
  { id: 'ai', label: 'AI Message Centre', icon: '🤖', show: showMessages },
];

async function showCompanies(panel: HTMLElement) {
  const heading = html`<div class="bv-cardHeader"><h2>Companies & Sites</h2></div>`;
  // Drawn before the requests, so the panel is not blank while they run.
  render(
    html`${heading}
      <p class="bv-cardBody" role="status">Loading companies…</p>`,
    panel,
  );
  // Both requests start together, and a failure of either rejects the whole panel, leaving that to
  // whoever called show.
  const [all, places] = await Promise.all([companies(), apiData('/api/sites').then(safeArray<ConsoleRecord>)]);
  // Sites are matched by the company's name and not its id, so the two texts must be identical for
  // a site to be listed and counted.
  const sitesOf = (company: ConsoleRecord) => places.filter(({ company_name }) => company_name === company.name);
  render(
    html`${heading}
      <ul class="bv-list">
        ${all.map(
          (company) =>
            html`<li>
              <div>
                <b>${company.name}</b>
                <div class="bv-meta">
                  ${
                    sitesOf(company)
                      .map(({ name }) => name)
                      .join(', ') || 'No sites yet'
                  }
                </div>
              </div>
              <span class="bv-badge">Sites: ${sitesOf(company).length}</span>
            </li>`,
        )}
      </ul>`,
    panel,
  );
}

interface AiMessage {
  sender: string;
  text: string;
  timestamp: string;
}

async function showMessages(panel: HTMLElement) {
  // Made once per showing and placed in the form below. load renders into this element alone,
  // which leaves the textarea as it is.
  const list = document.createElement('div');
  const load = async () => {
    const { ok, data } = await apiFetch<AiMessage[]>('/api/ai/messages');
    // An error answer draws nothing, so the messages already on screen remain.
    if (ok) render(safeArray<AiMessage>(data).map(messageLine), list);
  };
  /** The list stays as it was when something fails here; so does the text, which would be lost otherwise. */
  const change = (button: HTMLButtonElement, path: string, body?: object) =>
    whileBusy(button, button.textContent.trim(), async () => {
      // A message has a body and is sent with a once() value; 'Clear All' has none and goes
      // without.
      const { ok } = await apiFetch(path, { method: 'POST', body, through: body && once() });
      // The list is read again from the server instead of being patched here, so it shows what was
      // actually stored.
      if (ok) await load();
      return ok;
    }).catch((error) => {
      // The change may have been made although its answer was lost, so the list is loaded again
      // while the reason is shown. allSettled keeps a failure of either from going unhandled, and
      // nothing waits for the dialog.
      if (mayHaveArrived(error)) void Promise.allSettled([tell(reasonOf(error)), load()]);
      return false;
    });

  const send = async (event: SubmitEvent) => {
    // Without this the browser would submit the form itself and leave the page.
    event.preventDefault();
    const field = (event.target as HTMLFormElement).querySelector('textarea')!;
    // Kept from before the request, both to send and to compare with the field afterwards. Text of
    // spaces alone is not sent.
    const text = field.value.trim();
    if (!text) return;
    const isSent = await change(event.submitter as HTMLButtonElement, '/api/ai/messages', { sender: 'admin', text });
    // What was typed meanwhile is the next message.
    if (isSent && field.value.trim() === text) field.value = '';
  };
  // 'Clear All' has the type button because it stands inside the form, where a plain button would
  // submit the message.
  render(
    html`<div class="bv-cardHeader"><h2>AI Message Centre</h2></div>
      <form class="bv-cardBody" @submit=${send}>
        <textarea class="bv-input" aria-label="Message" placeholder="Type a message to AI…"></textarea>
        <div class="bv-row">
          <button class="bv-btn primary">Send</button>
          <button
            type="button"
            class="bv-btn"
            @click=${(event: Event) => change(event.currentTarget as HTMLButtonElement, '/api/ai/messages/clear')}
          >
            Clear All
          </button>
        </div>
        ${list}
      </form>`,
    panel,
  );
  // The form is already on screen, so a failed first load leaves an empty list and a message can
  // still be sent.
  await load().catch(() => {});
}

/**
 * The time is shown in the reader's own locale and time zone; a timestamp that Date cannot read
 * would appear as 'Invalid Date'.
 */
const messageLine = ({ sender, text, timestamp }: AiMessage) =>
  html`<p class="bv-row">
    <span class="words"><b>${sender}:</b> ${text}</span
    ><time class="bv-meta end">${new Date(timestamp).toLocaleString()}</time>
  </p>`;
