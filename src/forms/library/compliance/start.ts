import { html, nothing, render } from 'lit-html';
import { apiData } from '../../../runtime/request.ts';
import { asText } from '../../../runtime/text.ts';
import { badge } from '../../../ui/badge.ts';
import { byId, write } from '../../../ui/by-id.ts';
import { drawChart } from '../../../ui/chart.ts';
import { readDate } from '../../../ui/dates.ts';
import { emptyList, failedLoad, listContents } from '../../../ui/list-card.ts';
import { type ListState, recordList } from '../../../ui/record-list.ts';
import { type ChoosableSite, offerSites } from '../../../ui/site-chooser.ts';
import { type Column, headline, recordTable } from '../../../ui/table.ts';
import { currentSite, firstLetters } from '../here.ts';
import { dailyStats, operativeCompliance } from '../requests.ts';
import { bandOf, type ComplianceDailyStat, filterPerformance, type OperativeCompliance, scoreOf } from './records.ts';

const siteChoice = byId<HTMLSelectElement>('siteChoice');
const siteId = () => siteChoice.value;
let filter = 'all';
let operatives: ListState<OperativeCompliance[]> | undefined;

/** Made once: a new one for each day would stall a phone on a site that has run for years. */
let dayFormat: Intl.DateTimeFormat | undefined;

function dayLabel({ date }: ComplianceDailyStat) {
  const day = readDate(date);
  dayFormat ??= new Intl.DateTimeFormat('en-GB', { day: 'numeric', month: 'short' });
  return day ? dayFormat.format(day) : asText(date);
}

/** Without days the figures are dashes: those of the site before must not stay under another site's name. */
function showDays(days: readonly ComplianceDailyStat[]) {
  const latest = days.at(-1);
  write('formsCompleted', latest?.forms_completed ?? '—');
  write('formsPending', latest?.forms_incomplete ?? '—');
  write('completionFigure', latest?.completion_rate === undefined ? '—' : Math.round(latest.completion_rate));
  write('lateSubmissions', latest?.forms_late ?? '—');
  write('latestDay', latest ? dayLabel(latest) : '');
  void drawChart(byId('completionChart'), {
    type: 'line',
    title: 'Completion trend',
    labels: days.map(dayLabel),
    series: [{ label: 'Completion Rate (%)', values: days.map((day) => day.completion_rate) }],
    options: {
      scales: { x: { ticks: { sampleSize: 10 } }, y: { min: 0, max: 100 } },
      elements: {
        ...(days.length > 100 && { point: { radius: 0 } }),
        line: { cubicInterpolationMode: 'monotone', fill: { target: 'origin', above: 'rgb(255 122 0 / 14%)' } },
      },
    },
  });
  const slices = latest
    ? [latest.forms_on_time, latest.forms_incomplete, latest.forms_late, latest.forms_required - latest.forms_completed]
    : [0, 0, 0, 0];
  void drawChart(byId('statusChart'), {
    type: 'doughnut',
    title: 'Status breakdown',
    labels: ['Completed', 'Pending', 'Late', 'Incomplete'],
    series: [
      {
        label: 'Forms',
        values: slices.map((forms) => (Number.isNaN(forms) ? null : forms)),
        colour: ['good', 'brand', 'bad', 'line-field'],
      },
    ],
  });
}

const loadCompliance = recordList(
  () => dailyStats(siteId()),
  (state) => {
    if (state.is === 'failed') console.error('Error loading compliance data:', state.reason);
    else showDays((state.is === 'loaded' ? state.reply : state.earlier) ?? []);
    render(
      state.is === 'failed' ? html`<div class="bv-card">${failedLoad(state.reason, loadAll)}</div>` : nothing,
      byId('problem'),
    );
    byId('problem').hidden = state.is !== 'failed';
  },
  siteId,
);

const loadOperatives = recordList(
  () => operativeCompliance(siteId()),
  (state) => {
    if (state.is === 'failed') console.error('Error loading operative performance:', state.reason);
    operatives = state;
    drawTable();
  },
  siteId,
);

const columns: Column<OperativeCompliance>[] = [
  {
    heading: 'Operative',
    cell: ({ user_name }) =>
      html`<div class="person">
        <span class="avatar" aria-hidden="true">${firstLetters(user_name || '?')}</span>
        <div>${headline(user_name || 'Name unknown', 'Operative')}</div>
      </div>`,
  },
  { heading: 'Required', is: 'number', cell: (row) => row.forms_required },
  { heading: 'Completed', is: 'number', cell: (row) => html`<b>${row.forms_completed}</b>` },
  { heading: 'On time', is: 'number', cell: (row) => html`<span class="good">${row.forms_on_time}</span>` },
  { heading: 'Late', is: 'number', cell: (row) => html`<span class="bad">${row.forms_late}</span>` },
  {
    heading: 'Score',
    is: 'status',
    cell: (row) =>
      html`<div class="score">
        ${badge(`${Math.round(scoreOf(row))}%`, bandOf(row).tone)}
        <progress class="bv-progress ${bandOf(row).tone}" max="100" value=${scoreOf(row)} aria-hidden="true"></progress>
      </div>`,
  },
  { heading: 'Status', is: 'status', cell: (row) => badge(bandOf(row).text, bandOf(row).tone) },
];

function drawTable() {
  const table = (everybody: OperativeCompliance[]) => {
    const rows = filterPerformance(everybody, filter);
    if (rows.length > 0) return recordTable({ label: 'Operative performance', columns, rows });
    return emptyList(everybody.length > 0 ? 'No operative has this rating.' : 'No operatives work on this site yet.');
  };
  render(listContents(operatives, table, loadAll), byId('performanceBody'));
}

function loadAll() {
  void loadCompliance(true);
  void loadOperatives(true);
}

/** The device's current site, else the company's first. Without the list the page stays with site 1. */
async function start() {
  const reply = await apiData<{ sites?: ChoosableSite[] }>('/api/sites/list', { patience: 8000 }).catch(() => null);
  const sites = reply?.sites;
  if (sites?.length === 0) return showNoSites();
  if (sites) {
    const current = sites.find((site) => (site.site_name ?? site.name) === currentSite());
    offerSites(siteChoice, sites, { chosen: (current ?? sites.find(({ id }) => id === 1) ?? sites[0]!).id });
  }
  loadAll();
}

function showNoSites() {
  siteChoice.hidden = true;
  render(
    html`<p class="bv-note">Your company has no site yet. <a href="/subcontractor/sites-hub">Create a site</a></p>`,
    byId('problem'),
  );
  byId('problem').hidden = false;
  for (const button of filterButtons) button.toggleAttribute('disabled', true);
  render(emptyList('No site, so no daily forms yet.'), byId('performanceBody'));
}

const filterButtons = document.querySelectorAll<HTMLElement>('.filter-btn');
for (const button of filterButtons) {
  button.addEventListener('click', () => {
    filter = button.dataset.filter!;
    for (const other of filterButtons) other.setAttribute('aria-pressed', String(other === button));
    drawTable();
  });
}
siteChoice.addEventListener('change', loadAll);
showDays([]);
void start();
