import { newestWins, reasonOf } from '../../runtime/request.ts';
import { asRecord } from '../../runtime/text.ts';
import { write } from '../../ui/by-id.ts';
import { timeOfDay } from '../../ui/dates.ts';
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
const startRequest = newestWins();

async function loadDashboardPayload(): Promise<void> {
  const isNewest = startRequest();
  const savesBefore = savesUntilNow();
  for (const place of counted.flatMap(placesOf)) place.textContent = '…';
  write('dashUpdated', '…');
  try {
    const { overview, counters, generated_at } = await askBackend<SiteDashboard>(`/api/sites/${site.sitePk}/dashboard`);
    if (!isNewest()) return;
    // An answer from before the last save would bring the old name and contacts back.
    if (savesBefore !== savesUntilNow()) return await loadDashboardPayload();
    if (overview) {
      updateHeaderFromOverview(overview);
      form.showMeta(metaOf(overview));
    }
    for (const tile of counted) showCounter(tile, asRecord(counters));
    write('dashUpdated', timeOfDay(generated_at ? new Date(generated_at) : new Date()));
    showFailure('');
  } catch (error) {
    if (isNewest()) {
      for (const tile of counted) showCounter(tile, {});
      showFailure(`The figures did not load: ${reasonOf(error)}`);
    }
    throw error;
  }
}

/** After a change that the counters count. A failure is shown beside them and stops nothing else. */
export const refreshDashboard = () => loadDashboardPayload().catch(() => {});

/** The overview has a tile for a counter, and the other tabs repeat it in one line. */
const placesOf = ({ id }: Tile) => [...document.querySelectorAll(`#${id}, [data-repeats="${id}"]`)];

function showCounter(tile: Tile, values: Record<string, unknown>) {
  const value = tile.counters?.map((name) => values[name]).find((count) => count !== undefined);
  for (const place of placesOf(tile)) {
    place.textContent = value === undefined ? '—' : String(value);
    if (tile.tone) place.classList.toggle(`count-${tile.tone}`, Number(value) > 0);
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
