import { type Autosave, autosave } from '../ui/autosave.ts';
import type { SiteRecord } from './records.ts';
import { changeSite, loadSite } from './requests.ts';

/** Changes to pins and ring fences that save themselves, each kept with the site that it was made on. */

export interface SiteEdit {
  latitude?: number;
  longitude?: number;
  geofence_enabled?: boolean;
  geofence_radius_m?: number;
}

/** Fields that go out with an edit although nobody has touched them, as a record has them. */
type Companions = (stored: SiteRecord) => SiteEdit;

interface Unsaved {
  edit: SiteEdit;
  companions: Companions[];
  /** Counts the saves begun and ended: when it has moved, a record asked for before may be out of date. */
  saves: number;
  saving: Autosave;
}

const pauseBeforeSaving = 700;
const unsaved = new Map<string, Unsaved>();

type Show = Parameters<typeof autosave>[0]['show'];
let show: Show = () => {};
/** Where the screen says how the saving goes. */
export const reportSaving = (report: Show) => void (show = report);

/** Fields that are set again before they were sent replace their earlier values. */
export function patchSelectedSiteDebounced(siteId: string, edit: SiteEdit, companions: Companions) {
  let entry = unsaved.get(siteId);
  if (!entry) {
    const saving = autosave({ pause: pauseBeforeSaving, save: (isLeaving) => send(siteId, isLeaving), show });
    entry = { edit: {}, companions: [], saves: 0, saving };
    unsaved.set(siteId, entry);
  }
  Object.assign(entry.edit, edit);
  entry.companions.push(companions);
  entry.saving.schedule();
}

async function send(siteId: string, isLeaving: boolean) {
  const entry = unsaved.get(siteId)!;
  const { edit, saves } = entry;
  // As this page last saw them, the companions would undo another window's changes. Unread, they stay out.
  const stored = isLeaving ? undefined : await loadSite(siteId).catch(() => undefined);
  const companions = entry.companions.splice(0);
  const untouched = stored && saves === entry.saves ? companions.map((of) => of(stored)) : [];
  const sent: SiteEdit = Object.assign({}, ...untouched, edit);
  const fields = Object.keys(sent) as (keyof SiteEdit)[];
  if (fields.length === 0) return;
  entry.saves++;
  try {
    // The browser finishes the request also when the page is gone.
    await changeSite(siteId, sent, { keepalive: true });
  } catch (error) {
    entry.companions.push(...companions);
    throw error;
  }
  entry.saves++;
  for (const field of fields) if (edit[field] === sent[field]) delete edit[field];
}

/** Sends now what is still waiting for that site. */
export async function saveEditsOf(siteId: string) {
  const saving = unsaved.get(siteId)?.saving;
  if (saving?.hasUnsavedEdits()) await saving.saveNow();
}

/** A list that was asked for before an edit must not take it back on the screen. */
export const withUnsavedEdits = (sites: SiteRecord[]) =>
  sites.map((site) => {
    const edit = unsaved.get(String(site.id))?.edit;
    return edit ? edited(site, edit) : site;
  });

export const edited = (site: SiteRecord, edit: SiteEdit): SiteRecord => ({
  ...site,
  ...edit,
  lat: edit.latitude ?? site.lat,
  lng: edit.longitude ?? site.lng,
});
