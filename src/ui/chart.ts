import { html, render } from 'lit-html';
import type { Chart, ChartOptions } from 'chart.js';

/** A chart in the product's colours, with its figures as a table for those who cannot see it. */

export interface Series {
  label: string;
  values: readonly (number | null)[];
  /** The name of a colour token, such as "brand" or "bad"; a list gives one for each value. */
  colour?: string | readonly string[];
  /** A dashed line across the chart, for a limit. */
  isLimit?: boolean;
}

export interface Figures {
  type: 'bar' | 'line' | 'doughnut';
  title: string;
  labels: readonly string[];
  series: readonly Series[];
  options?: ChartOptions;
}

const palette = ['brand', 'info', 'good', 'calm', 'warn', 'bad'];
const drawn = new WeakMap<HTMLElement, Chart>();
const newest = new WeakMap<HTMLElement, Figures>();

/** Draws into an empty `.bv-chart`, anew at each call. Should the library not arrive, the table is shown instead. */
export async function drawChart(box: HTMLElement, figures: Figures) {
  newest.set(box, figures);
  const library = await import('chart.js/auto').catch(() => undefined);
  // Calls that waited for the library do not come back in their order.
  if (newest.get(box) !== figures) return;
  render(view(figures, Boolean(library)), box);
  if (!library) return;
  // A long table and its chart in one go would leave a phone deaf.
  if (figures.labels.length > 200) await new Promise((resolve) => setTimeout(resolve, 50));
  if (newest.get(box) !== figures) return;

  const style = getComputedStyle(box);
  const token = (name: string) => style.getPropertyValue(`--${name}`).trim();
  Object.assign(library.Chart.defaults, { color: token('muted'), borderColor: token('line') });
  library.Chart.defaults.font.family = style.fontFamily;

  const { type, labels, series, options } = figures;
  const datasets = series.map(({ label, values, isLimit, colour }, position) => {
    const names = colour ?? (type === 'doughnut' ? palette : palette[position % palette.length]!);
    const paint = typeof names === 'string' ? token(names) : names.map(token);
    const dashes = { borderDash: [6, 4], borderWidth: 2, pointRadius: 0, pointStyle: 'line' as const };
    const limit = isLimit && { type: 'line' as const, ...dashes };
    const borderColor = type === 'doughnut' ? token('surface') : paint;
    return { label, data: [...values], backgroundColor: paint, borderColor, ...limit };
  });
  const legend = {
    display: type === 'doughnut' || series.length > 1,
    position: 'bottom',
    // Shows a limit as the line that it is, not as a box with a dashed edge.
    labels: { usePointStyle: series.some(({ isLimit }) => isLimit) },
  } as const;
  drawn.get(box)?.destroy();
  const chart = new library.Chart(box.querySelector('canvas')!, {
    type,
    data: { labels: [...labels], datasets },
    options: { maintainAspectRatio: false, animation: false, ...options, plugins: { legend, ...options?.plugins } },
  });
  drawn.set(box, chart as Chart);
}

const view = ({ title, labels, series }: Figures, isDrawn: boolean) =>
  html`<canvas aria-hidden="true" ?hidden=${!isDrawn}></canvas>
    <div class=${isDrawn ? 'bv-visuallyHidden' : 'bv-tableWrap'}>
      <table class="bv-table wide" aria-label=${title}>
        <tr>
          <td></td>
          ${series.map(({ label }) => html`<th scope="col">${label}</th>`)}
        </tr>
        ${labels.map(
          (label, position) =>
            html`<tr>
              <th scope="row">${label}</th>
              ${series.map(({ values }) => html`<td>${values[position] ?? '—'}</td>`)}
            </tr>`,
        )}
      </table>
    </div>`;
