import { changeStoredList, readStoredRecords } from '../runtime/stored.ts';
import { tell } from '../ui/dialogs.ts';
import {
  completed,
  defaultTemplate,
  type HighwaysJob,
  type PackLibraryEntry,
  type PackTemplate,
  packStatus,
  withRequirements,
} from './records.ts';
import { forStaffOnly } from './staff-only.ts';

/** Highways records never reach the backend: this device has the only copy. */

export const jobsKey = 'highways_jobs';
export const packsKey = 'highways_packs';

export const deviceIsFull = 'Not saved: this device has no room left. Print and delete finished jobs, then try again.';

/** False, and the user has been told, when the device did not take the change. */
export function changeList<Entry extends object>(key: string, change: (entries: Entry[]) => readonly Entry[]) {
  const isStored = changeStoredList(key, change);
  if (!isStored) void tell(deviceIsFull);
  return isStored;
}

export const getJobs = () => readStoredRecords<HighwaysJob>(jobsKey).map(completed);
export const saveJobs = (change: (jobs: HighwaysJob[]) => HighwaysJob[]) => changeList(jobsKey, change);

export function getTemplates() {
  const stored = readStoredRecords<PackTemplate>('highways_templates');
  return (stored.length > 0 ? stored : [defaultTemplate]).map((template) => withRequirements(template));
}

export const getTemplate = (id: string) => getTemplates().find((template) => template.id === id) ?? defaultTemplate;
export const statusOf = (job: HighwaysJob) => packStatus(job, getTemplate(job.templateId));

export const getPacks = () => readStoredRecords<PackLibraryEntry>(packsKey);

/** Draws now, and again when another window has written or the browser's way back brings the page out of its memory. */
export function keepShowing(key: string, draw: () => void) {
  const show = forStaffOnly(draw);
  addEventListener('storage', (event) => (event.key ?? key) === key && show());
  addEventListener('pageshow', ({ persisted }) => persisted && show());
  show();
}

const randomFrom = (least: number) => least + Math.floor(Math.random() * 9 * least);
const isSame = (one = '', other = '') => one.toLowerCase() === other.toLowerCase();

/** Offers the job's location to the safety audits as a site. The job stands whether or not this is stored. */
export function addSiteEntry({ id, locationText, workType, client }: HighwaysJob) {
  const entry = {
    id: id.replace(/^HW-/, 'S-HW-'),
    name: locationText || `${workType} (Mobile Works)`,
    status: 'live',
    tenderNo: `T-HW-${randomFrom(1000)}`,
    siteNo: `BV-HW-${randomFrom(10_000)}`,
    lat: null,
    lng: null,
    fence: { shape: 'circle', radius: 100 },
    hospital: '-',
    muster: '-',
    emergency: '-',
    operatives: [],
    geoSignIn: 'off',
    files: [],
  };
  changeStoredList<{ name?: unknown; client?: unknown }>('brontavel_sites_hub_v1', (sites) =>
    sites.some((site) => isSame(String(site.name ?? ''), locationText) && isSame(String(site.client ?? ''), client))
      ? sites
      : [entry, ...sites],
  );
}
