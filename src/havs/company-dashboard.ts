import { render } from 'lit-html';
import { signInAddress } from '../runtime/next.ts';
import { ApiError, newestWins, reasonOf } from '../runtime/request.ts';
import { getStoredToken } from '../runtime/session.ts';
import { byId, input } from '../ui/by-id.ts';
import { drawChart } from '../ui/chart.ts';
import { todayLocalISODate } from '../ui/dates.ts';
import { emptyList, listContents } from '../ui/list-card.ts';
import type { ListState } from '../ui/record-list.ts';
import { type Column, headline, recordTable } from '../ui/table.ts';
import { keepToday, whenDayChanges } from '../ui/today.ts';
import { loadMappingWidgets, showMappingFailure, wireMapping } from './mapping.ts';
import { bandOf, type DailyExposureRow, figureOf, type SiteExposureRow, siteOf } from './records.ts';
import { askWhoIsCalling, havsItems } from './requests.ts';
import { bandBadge, bandTones, fmtDur, fmtPoints, show, tellOfTimeWithoutTool, withDecimals } from './words.ts';

const mostOperativesShown = 25;
const mostSitesCharted = 10;

const siteColumns: Column<SiteExposureRow>[] = [
  { heading: 'Site', cell: (site) => headline(siteOf(site) || '—') },
  { heading: 'Operatives', is: 'number', cell: (site) => figureOf(site.operatives) ?? 0 },
  { heading: 'Total time', is: 'number', cell: (site) => fmtDur(site.total_seconds, 'supervisor') },
  { heading: 'Total points', is: 'number', cell: (site) => fmtPoints(site.total_points, [site]) },
  { heading: 'Max A(8)', is: 'number', cell: (site) => withDecimals(site.max_a8) },
  { heading: 'Band', is: 'status', cell: (site) => bandBadge(bandOf(site)) },
];

const operativeColumns: Column<DailyExposureRow>[] = [
  { heading: 'Operative', cell: (row) => headline(row.operative_email || '—') },
  { heading: 'Site', cell: (row) => siteOf(row) || '—' },
  { heading: 'A(8)', is: 'number', cell: (row) => withDecimals(row.daily_a8_estimate) },
  { heading: 'Points', is: 'number', cell: (row) => fmtPoints(row.daily_points, [row]) },
  { heading: 'Time', is: 'number', cell: (row) => fmtDur(row.total_seconds, 'supervisor') },
  { heading: 'Band', is: 'status', cell: (row) => bandBadge(bandOf(row)) },
];

/** A list that did not come is not an empty one: "Red 0" would tell a supervisor that all is well. */
function showOperatives(state: ListState<DailyExposureRow[]>) {
  const rows = state.is === 'loaded' ? state.reply : undefined;
  show('count-all', String(rows?.length ?? '—'));
  for (const band of ['green', 'amber', 'red'] as const) {
    const count = rows?.filter((row) => bandOf(row) === band).length;
    show(`count-${band}`, String(count ?? '—'), count ? bandTones[band] : '');
  }
  tellOfTimeWithoutTool('withoutTool', rows ?? []);
  const table = (all: DailyExposureRow[]) =>
    all.length === 0
      ? emptyList('No operative totals for this date.')
      : recordTable({ label: 'Top risk', columns: operativeColumns, rows: all.slice(0, mostOperativesShown) });
  render(listContents(state, table, load), byId('operatives'));
}

function showSites(state: ListState<SiteExposureRow[]>) {
  const table = (rows: SiteExposureRow[]) =>
    rows.length === 0
      ? emptyList('No site totals for this date.')
      : recordTable({ label: 'Sites', columns: siteColumns, rows });
  render(listContents(state, table, load), byId('sites'));

  const charted = state.is === 'loaded' ? state.reply.slice(0, mostSitesCharted) : [];
  byId('sitesChartBox').hidden = charted.length === 0;
  if (charted.length === 0) return;
  void drawChart(byId('sitesChart'), {
    type: 'bar',
    title: 'Total points of each site',
    labels: charted.map((site) => siteOf(site) || '—'),
    series: [
      { label: 'Total points', values: charted.map((site) => Number(withDecimals(figureOf(site.total_points) ?? 0))) },
    ],
    options: { scales: { y: { beginAtZero: true } }, datasets: { bar: { maxBarThickness: 72 } } },
  });
}

const stateOf = <Row>(asking: Promise<Row[]>) =>
  asking.then(
    (reply): ListState<Row[]> => ({ is: 'loaded', reply }),
    (error): ListState<Row[]> => ({ is: 'failed', reason: reasonOf(error) }),
  );

function showDay(sites: ListState<SiteExposureRow[]>, operatives: ListState<DailyExposureRow[]>) {
  showSites(sites);
  showOperatives(operatives);
  if (sites.is === 'loading') show('dataPill', 'Loading…', 'warn');
  else if (sites.is !== 'loaded' || operatives.is !== 'loaded') show('dataPill', 'Error', 'bad');
  else show('dataPill', `Loaded ${sites.reply.length} sites, ${operatives.reply.length} operatives`, 'good');
}

const startLoad = newestWins();

async function load() {
  const isNewest = startLoad();
  const hasToken = Boolean(getStoredToken());
  show('authPill', hasToken ? 'Bearer token' : 'Ingest key / session', hasToken ? 'good' : 'warn');
  showDay({ is: 'loading' }, { is: 'loading' });
  try {
    const { company } = await askWhoIsCalling();
    if (!isNewest()) return;
    show('bvPageSubtitle', `${company || '—'} • supervisor view`);
    void loadMappingWidgets(company);
    const query = { company_id: company, work_date: input('workDate').value || todayLocalISODate() };
    const day = await Promise.all([
      stateOf(havsItems<SiteExposureRow>('/api/havs/daily/sites', query)),
      stateOf(havsItems<DailyExposureRow>('/api/havs/supervisor/summary', query)),
    ]);
    if (isNewest()) showDay(...day);
  } catch (error) {
    if (error instanceof ApiError && error.status === 401) return location.replace(signInAddress());
    if (!isNewest()) return;
    show('bvPageSubtitle', `Auth error: ${reasonOf(error)}`);
    const failure = { is: 'failed', reason: reasonOf(error) } as const;
    showDay(failure, failure);
    showMappingFailure(failure.reason);
  }
}

keepToday(input('workDate'));
whenDayChanges(load);
// Otherwise one day's figures would stand under another day's date.
input('workDate').addEventListener('change', load);
byId('reload').addEventListener('click', load);
wireMapping();
void load();
