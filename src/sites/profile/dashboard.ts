import { asRecord } from '../../runtime/text.ts';
import { byId, write } from '../../ui/by-id.ts';
import { timeOfDay } from '../../ui/dates.ts';
import { recordList } from '../../ui/record-list.ts';
import { type SiteMeta, textOfField } from '../records.ts';
import { form } from './form.ts';
import { type Overview, updateHeaderFromOverview } from './header.ts';
import { askBackend } from './requests.ts';
import { savesUntilNow } from './saving.ts';
import { site } from './open-site.ts';
import { alertTiles, dashboardTiles, type Tile } from './tiles.ts';

/** The site's figures: one request, made again after every change that they count. */

interface SiteDashboard {
  overview?: Overview;
  counters?: Record<string, unknown>;
  generated_at?: string;
}

const counted = [...dashboardTiles, ...alertTiles].filter((tile: Tile) => tile.counters) as Tile[];

async function fetchDashboard(): Promise<SiteDashboard> {
  const savesBefore = savesUntilNow();
  const dashboard = await askBackend<SiteDashboard>(`/api/sites/${site.sitePk}/dashboard`);
  // An answer from before the last save would bring the old name and contacts back.
  return savesBefore === savesUntilNow() ? dashboard : fetchDashboard();
}

/** Called whenever a tab is shown. */
export const loadDashboardPayload = recordList(fetchDashboard, (state) => {
  if (state.is === 'loading') {
    for (const place of [...counted.flatMap(placesOf), byId('dashUpdated')]) place.textContent = '…';
  } else if (state.is === 'failed') {
    showCounters({});
    showFailure(`The figures did not load: ${state.reason}`);
  } else {
    showDashboard(state.reply);
    showFailure('');
  }
});

/** After a change that the counters count. A failure is shown beside them and stops nothing else. */
export const refreshDashboard = () => loadDashboardPayload(true);

function showDashboard({ overview, counters, generated_at }: SiteDashboard) {
  if (overview) {
    updateHeaderFromOverview(overview);
    form.showMeta(metaOf(overview));
  }
  showCounters(asRecord(counters));
  write('dashUpdated', timeOfDay(generated_at ? new Date(generated_at) : new Date()));
}

/** The overview has a tile for a counter, and the other tabs repeat it in one line. */
const placesOf = ({ id }: Tile) => [...document.querySelectorAll(`#${id}, [data-repeats="${id}"]`)];

function showCounters(values: Record<string, unknown>) {
  for (const tile of counted) {
    const value = tile.counters?.map((name) => values[name]).find((count) => count !== undefined);
    for (const place of placesOf(tile)) {
      place.textContent = value === undefined ? '—' : String(value);
      if (tile.tone) place.classList.toggle(`count-${tile.tone}`, Number(value) > 0);
    }
  }
}

function showFailure(text: string) {
  document.getElementById('dashFailure')!.hidden = !text;
  write('dashFailureText', text);
}

function metaOf(overview: Overview): Partial<SiteMeta> {
  const meta = {
    // A site that nobody has edited here has its contract number in its own record alone.
    contract_no: overview.contract_no ?? textOfField(site.record, 'contract_no'),
    principal_contractor: textOfField(overview, 'principal_contractor'),
    site_manager_name: textOfField(overview.site_manager, 'name'),
    site_manager_phone: textOfField(overview.site_manager, 'phone'),
    site_manager_email: textOfField(overview.site_manager, 'email'),
    project_value: textOfField(overview, 'project_value'),
  };
  return Object.fromEntries(Object.entries(meta).filter(([, text]) => text !== undefined));
}
