import { type Autosave, autosave } from '../ui/autosave.ts';
import type { SiteRecord } from './records.ts';
import { changeSite } from './requests.ts';

/** Changes to pins and ring fences that save themselves, each kept with the site that it was made on. */

export interface SiteEdit {
  latitude?: number;
  longitude?: number;
  geofence_enabled?: boolean;
  geofence_radius_m?: number;
}

interface Unsaved {
  edit: SiteEdit;
  saving: Autosave;
}

const pauseBeforeSaving = 700;
const unsaved = new Map<string, Unsaved>();

type Show = Parameters<typeof autosave>[0]['show'];
let show: Show = () => {};
/** Where the screen says how the saving goes. */
export const reportSaving = (report: Show) => void (show = report);

/** Fields that are set again before they were sent replace their earlier values. */
export function patchSelectedSiteDebounced(siteId: string, edit: SiteEdit) {
  let entry = unsaved.get(siteId);
  if (!entry) {
    entry = { edit: {}, saving: autosave({ pause: pauseBeforeSaving, save: () => send(siteId), show }) };
    unsaved.set(siteId, entry);
  }
  Object.assign(entry.edit, edit);
  entry.saving.schedule();
}

async function send(siteId: string) {
  const { edit } = unsaved.get(siteId)!;
  const sent: SiteEdit = { ...edit };
  // The browser finishes the request also when the page is gone.
  await changeSite(siteId, sent, { keepalive: true });
  for (const field of Object.keys(sent) as (keyof SiteEdit)[]) if (edit[field] === sent[field]) delete edit[field];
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
