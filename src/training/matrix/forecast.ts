import { html, render, svg } from 'lit-html';
import { byId } from '../../ui/by-id.ts';
import { twoDigits } from '../../ui/dates.ts';
import { emptyList, listContents } from '../../ui/list-card.ts';
import { recordList } from '../../ui/record-list.ts';
import { recordTable } from '../../ui/table.ts';
import type { ForecastRow } from '../records.ts';
import { costForecast } from '../requests.ts';

const [step, barWidth, tallest, baseline] = [32, 24, 180, 200];

function bar({ year, month, total_cost }: ForecastRow, position: number, largest: number) {
  const height = largest > 0 ? Math.round((total_cost / largest) * tallest) : 0;
  const left = position * step + 30;
  const middle = left + barWidth / 2;
  // A period is wider than its bar: level, it would run into its neighbours.
  return svg`<rect x=${left} y=${baseline - height} width=${barWidth} height=${height} rx="6" />
    <text x=${middle} y=${baseline - height - 8}>£${Math.round(total_cost)}</text>
    <text x=${middle} y="218" transform="rotate(-40 ${middle} 218) translate(-5 4)">${year}-${twoDigits(month)}</text>`;
}

function chart(rows: ForecastRow[]) {
  if (rows.length === 0) return emptyList('No cost data available.');
  const largest = Math.max(...rows.map(({ total_cost }) => total_cost));
  const width = rows.length * step + 60;
  return html`<svg
    width=${width}
    height="240"
    viewBox="0 0 ${width} 240"
    role="img"
    aria-label="The table’s costs as bars"
  >
    ${rows.map((row, position) => bar(row, position, largest))}
  </svg>`;
}

const view = (rows: ForecastRow[]) =>
  html`<div class="bv-grid halves">
    <div class="bars">${chart(rows)}</div>
    <div>
      ${recordTable({
        label: 'Training Cost Rolling Forecast',
        rows,
        isWide: true,
        columns: [
          { heading: 'Year', cell: ({ year }) => year },
          { heading: 'Month', cell: ({ month }) => twoDigits(month) },
          { heading: 'Total Cost (£)', cell: ({ total_cost }) => `£${total_cost.toFixed(2)}`, is: 'number' },
          { heading: 'Trainings', cell: ({ num_trainings }) => num_trainings, is: 'number' },
        ],
      })}
    </div>
  </div>`;

async function askForRows() {
  const rows = await costForecast().then(
    ({ forecast }) => forecast ?? [],
    () => undefined,
  );
  if (!Array.isArray(rows) || rows.some(({ total_cost }) => typeof total_cost !== 'number'))
    throw new Error('Could not load forecast.');
  return rows;
}

export const loadForecast: () => Promise<void> = recordList(askForRows, (state) =>
  render(listContents(state, view, loadForecast), byId('forecast')),
);
