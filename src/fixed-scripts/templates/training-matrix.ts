/*
 * Waits for the page's load event, asks the backend for the records and draws one row for each
 * into the table body. A failure is only written to the console.
 */
import { html, render } from 'lit-html';
import { apiData } from '../../runtime/request.ts';
import { byId } from '../../ui/by-id.ts';

/** Fills an older page's table with training records of the older form. */

interface OlderRecord {
  name?: string;
  qualification?: string;
  expiry?: string;
  image_url?: string;
}

/**
 * Any field may be missing: lit renders undefined as nothing, so the cell stays empty and no image
 * is made without an address.
 */
const row = ({ name, qualification, expiry, image_url }: OlderRecord) =>
  html`<tr>
    <td>${name}</td>
    <td>${qualification}</td>
    <td>${expiry}</td>
    <td>${image_url && html`<img src=${image_url} alt="Card Preview" style="height: 40px" />`}</td>
  </tr>`;

addEventListener('load', async () => {
  try {
    const records = await apiData<OlderRecord[]>('/api/training-matrix');
    const body = byId('trainingMatrixTableBody');
    // The first lit render adds to what an element holds, so the page's own rows have to go first.
    // They go only once the records have arrived; a failed request leaves them standing.
    body.replaceChildren();
    render(records.map(row), body);
  } catch (error) {
    console.error('The training matrix could not be loaded', error);
  }
});
