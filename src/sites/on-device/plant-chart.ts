/*
 * Draws the table of the plant stored on this device and draws it again when another window
 * changes that list. Photos still held in the records are moved to the picture store in the
 * background.
 */
import { html, render } from 'lit-html';
import { newestWins } from '../../runtime/request.ts';
import { movePhotosToPictureStore, plantKey, plantPhoto, storedPlant } from './plant.ts';

const startReading = newestWins();

async function renderChart() {
  const isNewest = startReading();
  const plant = await storedPlant();
  // Reading the photos takes time, so a slower, earlier reading must not overwrite a later one.
  if (!isNewest()) return;
  const rows = plant.map(
    (record) =>
      html`<tr>
        <td>${plantPhoto(record, 80, 60)}</td>
        <td data-th="Plant Name">${record.plantName}</td>
        <td data-th="Serial No">${record.serialNo}</td>
        <td data-th="Site">${record.siteName}</td>
        <td data-th="Certificate">${record.certName}</td>
        <td data-th="Expiry">${record.certExpiry}</td>
        <td data-th="Defect">
          <span class="bv-badge ${record.defectDesc ? 'bad' : 'good'}">${record.defectDesc || 'No Defects'}</span>
        </td>
      </tr>`,
  );
  const none = html`<tr>
    <td colspan="7">No plant records found.</td>
  </tr>`;
  render(plant.length > 0 ? rows : none, document.getElementById('plantRows')!);
}

// The browser sends this event to the other windows, not to the one that wrote.
addEventListener('storage', ({ key }) => key === plantKey && renderChart());
void renderChart();
void movePhotosToPictureStore();
