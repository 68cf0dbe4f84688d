import { backendBase } from '../../runtime/base.ts';
import type { MeRecord } from '../../runtime/me.ts';
import { apiData, type ApiOptions, reasonOf } from '../../runtime/request.ts';
import { asText } from '../../runtime/text.ts';
import { whileBusy } from '../../ui/busy.ts';
import { write } from '../../ui/by-id.ts';
import { localDay } from '../../ui/dates.ts';
import { tell } from '../../ui/dialogs.ts';
import { driveFolders, driveLink } from '../drive-link.ts';
import type { SiteRecord } from '../record.ts';

/** What every tab of the site profile uses: the open site, its requests, message lines, time forms, drive links. */

export { asText, reasonOf };

export interface OpenSite {
  /** The number that names the site in addresses. */
  sitePk: string;
  me: MeRecord | null;
  companyId: string;
  /** The site as the backend has it: what was loaded, and then what was saved. */
  record: Partial<SiteRecord>;
  /** Until it is false no tab loads anything and nothing is saved. */
  isStarting: boolean;
}

/** The one site that this page shows. Start-up fills it. */
export const site: OpenSite = { sitePk: '', me: null, companyId: '', record: {}, isStarting: true };

/** The text of an input of the profile form; the form belongs to the page's frame and is always there. */
const inputText = (id: string) => asText((document.getElementById(id) as HTMLInputElement | null)?.value);

/** The text id and name under which the registers file the site's records. */
export const getSiteBasics = () => ({
  siteId: asText(site.record.site_id) || asText(site.record.job_no) || inputText('p_site_id'),
  siteName: asText(site.record.site_name) || inputText('p_site_name'),
});

/** What a register's requests name; without all three of them a request would reach the wrong records. */
export function siteContext() {
  const { siteId, siteName } = getSiteBasics();
  if (!site.companyId || !siteId || !siteName) throw new Error('Missing site context');
  return { company_id: site.companyId, site_id: siteId, site_name: siteName };
}

/** The body of a successful reply. A refusal throws with the text to show. */
export async function apiFetch<T = any>(path: string, options?: ApiOptions): Promise<T> {
  if (!backendBase()) throw new Error('API base is missing (runtime-config failing).');
  return apiData<T>(path, { ...options, errorFields: ['error'] });
}

export const withQuery = (path: string, query: Record<string, string | number>) =>
  `${path}?${new URLSearchParams(Object.entries(query).map(([name, value]) => [name, String(value)]))}`;

export const pause = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms));

/** Sends a change while its button is busy. A refusal is told in a dialog, after the words for what has failed. */
export const changeFrom = (button: HTMLButtonElement, label: string, failure: string, change: () => Promise<unknown>) =>
  whileBusy(button, label, async () => {
    try {
      await change();
    } catch (error) {
      await tell(`${failure}${reasonOf(error)}`);
    }
  });

/**
 * For a form that is being sent. The function that it gives empties the form when its contents have arrived,
 * but for what has been typed meanwhile: that may be the next visitor.
 */
export function emptyWhenSent(form: HTMLFormElement) {
  const fields = [...form.querySelectorAll<HTMLInputElement>('input, textarea')];
  const sent = fields.map((field) => [field, field.value] as const);
  return () => {
    for (const [field, value] of sent) if (field.value === value) field.value = '';
  };
}

/** Writes a panel's message line. It keeps its text until the next one. */
export function setPanelToast(id: string, text: string, ok = true) {
  showProgress(id, text);
  if (text) document.getElementById(id)?.classList.add(ok ? 'good' : 'bad');
}

/** The same line for what is not decided yet: green would pass for done. */
export function showProgress(id: string, text: string) {
  write(id, text);
  const line = document.getElementById(id);
  if (line) line.className = 'bv-note';
}

/** The page's banner for what went wrong with the site itself; empty text takes it away. */
export function showError(text: string) {
  const banner = document.getElementById('errBanner')!;
  banner.textContent = text;
  banner.hidden = !text;
}

export const timeOfDay = (time: Date) => time.toLocaleTimeString([], { hour: '2-digit', minute: '2-digit' });

const timeForm = { year: 'numeric', month: '2-digit', day: '2-digit', hour: '2-digit', minute: '2-digit' } as const;

export function fmtIso(text: unknown): string {
  const given = asText(text);
  const time = new Date(given);
  return Number.isNaN(time.getTime()) ? given || '-' : time.toLocaleString([], timeForm);
}

export const todayLocalISODate = () => localDay(new Date());

/** Runs the work once the calls have paused for that long. */
export function debounce(work: () => void, ms: number) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  return () => {
    clearTimeout(timer);
    timer = setTimeout(work, ms);
  };
}

/** Opens a page of ours or of others in a new tab that cannot reach this one, nor learn its address. */
export function openInNewTab(address: string) {
  const { protocol } = new URL(address, location.href);
  if (protocol === 'https:' || protocol === 'http:') window.open(address, '_blank', 'noopener,noreferrer');
}

/** Shows the stored document or record behind a register's entry in a new window. */
export async function openRecordRef(ref: unknown) {
  const wanted = asText(ref);
  if (!wanted) return;
  // Browsers open a window only while the press of the button is being answered.
  const view = window.open('', '_blank');
  const { showRecord } = await import('../../ui/file-viewer.ts');
  await showRecord(wanted, view);
}

async function openDriveFolder({ siteId, siteName }: { siteId: string; siteName: string }, folder?: string) {
  if (!siteId || !siteName) return tell('Site ID / name missing');
  openInNewTab(driveLink(site.companyId, siteId, siteName, folder));
}

/** Takes the name as it stands in the form, also before it is saved. */
export const openKestrelboxFromProfile = () =>
  openDriveFolder({ siteId: inputText('p_site_id'), siteName: inputText('p_site_name') });
export const openKestrelboxSafetyFolder = () => openDriveFolder(getSiteBasics(), driveFolders.safety);
export const openKestrelboxPlantFolder = () => openDriveFolder(getSiteBasics(), driveFolders.plant);
export const openKestrelboxInductionsFolder = () => openDriveFolder(getSiteBasics(), driveFolders.inductions);
