/*
 * Redeems a share code and lists the records it opens, each with a button for its front picture if
 * there is one. A submit clears the list before it asks, so a failure leaves the placeholder
 * standing.
 */
import { html, nothing, render } from 'lit-html';
import { ApiError, reasonOf } from '../../runtime/request.ts';
import { input, typed } from '../../ui/by-id.ts';
import { tell } from '../../ui/dialogs.ts';
import { fetchFile, openFile } from '../../ui/files.ts';
import { emptyList } from '../../ui/list-card.ts';
import { onSubmit, placeOf } from '../forms.ts';
import { type SharedRecord, uploadAt, validateCode } from './requests.ts';

/**
 * Looked up at the first draw and then reused.
 */
let place: HTMLElement | undefined;
const draw = (content: unknown) => render(content, (place ??= placeOf('records')));

const viewFront = (path: string) => openFile(() => fetchFile(uploadAt(path)), { what: 'card' });

const recordView = ({ name, cscs_number, plant_expiry, doc_front_path }: SharedRecord) =>
  html`<li>
    <div>
      <h3>${name} (${cscs_number})</h3>
      <p>Expiry: ${plant_expiry}</p>
    </div>
    ${doc_front_path ? html`<button class="bv-btn small" @click=${() => viewFront(doc_front_path)}>View front</button>` : nothing}
  </li>`;

async function redeem() {
  if (!typed('code')) return tell('Enter code');
  // The records of an earlier code must not pass for this one's.
  draw(emptyList('Redeem a code to see them.'));
  try {
    const { records } = await validateCode(typed('code'));
    // Missing records give `undefined` and an empty list gives 0; both are falsy and lead to the
    // text for no records.
    const list =
      records?.length &&
      html`<ul class="bv-list">
        ${records.map(recordView)}
      </ul>`;
    draw(list || emptyList('No records found for this operative.'));
  } catch (error) {
    // A status of 400 or more gets one fixed text; other failures show their own reason.
    await tell(
      error instanceof ApiError && error.status >= 400 ? 'Invalid or expired code' : `Error: ${reasonOf(error)}`,
    );
  }
}

// A link with `?code=` fills the field only when it is empty, and the visitor still has to submit.
input('code').value ||= new URLSearchParams(location.search).get('code') ?? '';
onSubmit('redeemForm', 'Checking…', redeem);
