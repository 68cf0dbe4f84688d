import { html, render } from 'lit-html';
import { plantKey, plantPhoto, storedPlant } from './plant.ts';

function renderChart() {
  const plant = storedPlant();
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

addEventListener('storage', ({ key }) => key === plantKey && renderChart());
renderChart();
