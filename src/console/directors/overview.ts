/*
 * Shows the totals over all companies twice: as tiles of figures and as a bar chart on a canvas.
 * The chart's geometry is worked out apart from the drawing, in plain numbers, so it can be
 * checked without a canvas. Nothing is kept between calls, so each drawing starts from the
 * overview and the canvas's present size.
 */
import { html } from 'lit-html';
import { safeNumber } from '../../runtime/text.ts';
import { moneyGBP } from '../../ui/money.ts';
import { bytesToGB } from './formats.ts';

/** Counts over all companies. Whatever is absent counts as 0, but for the price of a seat. */
export type DirectorOverview = Partial<
  Record<
    | 'price_per_seat_year'
    | 'companies_total'
    | 'companies_active'
    | 'active_seats'
    | 'revenue_year_est'
    | 'users_total'
    | 'operatives_total'
    | 'sites_total'
    | 'compliance_total'
    | 'compliance_expired'
    | 'compliance_expiring_30d'
    | 'storage_used_bytes_total'
    | 'storage_companies_reporting',
    number
  >
>;

/**
 * Only an absent price becomes 10; a price of 0 is shown as 0.
 */
export const seatPrice = (overview: DirectorOverview) => `Price/seat/year: £${overview.price_per_seat_year ?? 10}`;

const count = (value: unknown) => safeNumber(value).toLocaleString();

/**
 * Revenue gets its 0 here because moneyGBP would write an absent amount as a dash, unlike the
 * counts beside it.
 */
export const figures = (overview: DirectorOverview) => html`
  ${figure('Companies', count(overview.companies_total), 'Total onboarded')}
  ${figure('Active Companies', count(overview.companies_active), 'Subscription active')}
  ${figure('Active Seats', count(overview.active_seats), 'Portal access (active)')}
  ${figure('Est. Annual Revenue', moneyGBP(overview.revenue_year_est ?? 0), 'Seats × price')}
  ${figure('Users', count(overview.users_total), 'Total users')}
  ${figure('Operatives (field)', count(overview.operatives_total), 'From company record')}
  ${figure('Sites', count(overview.sites_total), 'From sites table (or legacy field)')}
  ${summary('Compliance summary', 'Based on training record expiries', [
    ['Total', count(overview.compliance_total)],
    ['Expired', count(overview.compliance_expired)],
    ['Expiring 30d', count(overview.compliance_expiring_30d)],
  ])}
  ${summary('Kestrelbox usage summary', 'Latest measured storage usage', [
    ['Used', bytesToGB(overview.storage_used_bytes_total)],
    ['Companies reporting', count(overview.storage_companies_reporting)],
  ])}
`;

const figure = (title: string, value: string, note: string) =>
  html`<div class="figure">
    <span class="bv-meta">${title}</span><b>${value}</b><span class="bv-meta">${note}</span>
  </div>`;

/**
 * The facts are pairs of name and finished text; numbers have to be formatted before they come
 * here.
 */
const summary = (title: string, note: string, facts: [string, string][]) =>
  html`<div class="figure summary">
    <span class="bv-meta">${title}</span>
    <dl class="bv-facts">
      ${facts.map(
        ([name, value]) =>
          html`<dt>${name}</dt>
            <dd>${value}</dd>`,
      )}
    </dl>
    <span class="bv-meta">${note}</span>
  </div>`;

/**
 * Free space on each side of the chart, in the same units as the width and height given to
 * placeBars.
 */
const inset = 18;
const gap = 14;

/**
 * The order here is the order from left to right. Values are passed on unchecked, since placeBars
 * turns them into usable numbers.
 */
const barsIn = (overview: DirectorOverview): [string, unknown][] => [
  ['Companies', overview.companies_total],
  ['Active', overview.companies_active],
  ['Seats', overview.active_seats],
  ['Operatives', overview.operatives_total],
  ['Sites', overview.sites_total],
];

/** Where each bar stands on a drawing surface of that size. Even an empty one can be seen. */
export function placeBars(overview: DirectorOverview, width: number, height: number) {
  const bars = barsIn(overview).map(([label, given]) => ({ label, value: Math.max(0, safeNumber(given)) }));
  const gaps = (bars.length - 1) * gap;
  const chartWidth = width - 2 * inset;
  const chartHeight = height - 2 * inset;
  // At least 22 wide. Five bars with their gaps then need 166, so on a surface narrower than 202
  // they reach into the insets.
  const barWidth = Math.max(22, Math.floor((chartWidth - gaps) / bars.length));
  // Rounding down leaves a few units over, and half of them go to the left to centre the bars.
  const left = inset + Math.floor((chartWidth - bars.length * barWidth - gaps) / 2);
  // At least 1, so that a chart of zeros does not divide by zero.
  const scale = Math.max(1, ...bars.map(({ value }) => value));
  // The foot of the bars, 24 above the lower inset to leave room for the labels. At a height of
  // 240 it is 198.
  const base = inset + chartHeight - 24;
  return bars.map(({ label, value }, index) => {
    // The 40 taken off leaves room for the labels and for the number above the tallest bar. At a
    // height of 240 that bar is 164 tall and starts at 34; an empty one is 2 tall.
    const tall = Math.max(2, Math.floor((value / scale) * (chartHeight - 40)));
    return { label, value, x: left + index * (barWidth + gap), y: base - tall, width: barWidth, height: tall };
  });
}

/** Drawn at the size in which it shows, so that its words stay readable on a phone. */
export function drawOverviewChart(canvas: HTMLCanvasElement, overview: DirectorOverview) {
  const brush = canvas.getContext('2d');
  const { clientWidth: width, clientHeight: height } = canvas;
  // A canvas that is not displayed has no width, and there is nothing to draw on.
  if (!brush || !width) return;
  const bars = placeBars(overview, width, height);
  // The drawing itself cannot be read by a screen reader, so the label carries the same values.
  canvas.ariaLabel = `Overview chart: ${bars.map(({ label, value }) => `${label} ${value}`).join(', ')}`;

  // Setting the size also clears the canvas and resets its scale, so the scaling below does not
  // add up over repeated drawings. At a ratio of 2, a width of 920 gets 1840 pixels while all
  // coordinates stay as placeBars gave them.
  canvas.width = width * devicePixelRatio;
  canvas.height = height * devicePixelRatio;
  brush.scale(devicePixelRatio, devicePixelRatio);
  brush.fillStyle = 'rgb(0 0 0 / 25%)';
  brush.fillRect(0, 0, width, height);
  brush.font = '12px system-ui, sans-serif';
  brush.textAlign = 'center';
  for (const bar of bars) {
    // Made for each bar, because a gradient is placed in canvas coordinates and has to span that
    // bar from top to foot.
    const amber = brush.createLinearGradient(0, bar.y, 0, bar.y + bar.height);
    amber.addColorStop(0, '#ffb347');
    amber.addColorStop(1, '#ff7a00');
    brush.fillStyle = amber;
    brush.fillRect(bar.x, bar.y, bar.width, bar.height);
    const middle = bar.x + bar.width / 2;
    brush.fillStyle = '#eef2f8';
    brush.textBaseline = 'bottom';
    brush.fillText(String(Math.round(bar.value)), middle, bar.y - 6);
    brush.fillStyle = '#a9b5c7';
    brush.textBaseline = 'top';
    // At a height of 240 the labels start at 204, which is 6 below the foot of the bars.
    brush.fillText(bar.label, middle, height - 2 * inset);
  }
}
