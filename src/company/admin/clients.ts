import { html, render } from 'lit-html';
import { changeStoredList, readStoredRecords } from '../../runtime/stored.ts';
import { openDialog, tell } from '../../ui/dialogs.ts';
import { markInvalid } from '../../ui/field-error.ts';
import { emptyList } from '../../ui/list-card.ts';
import { isFilledIn, keepEntriesOf } from '../../ui/unsent.ts';
import { noRoom } from './stored.ts';

/** The clients that this browser knows. A client is known by its exact name. */

const labels = { name: 'Client Name', contact: 'Contact Email', phone: 'Phone', address: 'Address' };
type Client = Record<keyof typeof labels, string>;
const fields = Object.keys(labels) as (keyof Client)[];

const clientsKey = 'CLIENTS';

const withClient = (client: Client) => (clients: Client[]) =>
  clients.some(({ name }) => name === client.name)
    ? clients.map((other) => (other.name === client.name ? client : other))
    : [...clients, client];

export const openClientDirectory = () =>
  openDialog((dialog, finish) => {
    const field = (name: keyof Client) => dialog.querySelector<HTMLInputElement>(`[name="${name}"]`)!;

    function editClient(client: Partial<Client>) {
      for (const name of fields) field(name).value = field(name).defaultValue = client[name] ?? '';
      field('name').focus();
    }

    async function saveClient(event: Event) {
      event.preventDefault();
      const client = Object.fromEntries(fields.map((name) => [name, field(name).value.trim()])) as Client;
      if (!client.name) return tell('Client name required').then(() => markInvalid(field('name')));
      if (!changeStoredList(clientsKey, withClient(client))) return tell(noRoom);
      editClient({});
      draw();
    }

    const entry = (client: Partial<Client>) =>
      html`<li>
        <div>
          <b>${client.name}</b
          ><span class="bv-meta">${[client.contact, client.phone, client.address].filter(Boolean).join(' · ')}</span>
        </div>
        <button type="button" class="bv-btn small" aria-label="Edit ${client.name}" @click=${() => editClient(client)}>
          Edit
        </button>
      </li>`;

    function draw() {
      const clients = readStoredRecords<Client>(clientsKey);
      render(
        html`<form @submit=${saveClient}>
          <h2>Clients</h2>
          ${
            clients.length > 0
              ? html`<ul class="bv-list bv-card">
                  ${clients.map(entry)}
                </ul>`
              : emptyList('No clients yet.')
          }
          <h3>Add / Edit Client</h3>
          <div class="bv-fields">
            ${fields.map((name) => html`<label>${labels[name]}<input class="bv-input" name=${name} placeholder=${labels[name]} autocomplete="off" /></label>`)}
          </div>
          <button
            type="button"
            class="bv-btn ghost"
            @click=${() => tell('A client questionnaire link will be sent to the client (demo: implement email/send logic).')}
          >
            Send Client Questionnaire
          </button>
          <div class="bv-dialogButtons">
            <button type="button" class="bv-btn" @click=${() => finish(null)}>Cancel</button>
            <button class="bv-btn primary">Save Client</button>
          </div>
        </form>`,
        dialog,
      );
    }

    dialog.setAttribute('aria-label', 'Clients');
    dialog.dataset.byButton = '';
    keepEntriesOf(dialog, () => isFilledIn(dialog));
    draw();
  });
