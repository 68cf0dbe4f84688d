/*
 * Presses on the map, drops of the pin and changes in the ring fields all end in save(), which
 * changes the site in hub.sites and hands the edit to the debounced patch. When that patch reports
 * success, the list is loaded again and the ring fields follow what came back. Who is selected and
 * whether edit mode is on live in hub; the pin, the rings and the half-drawn fence live here.
 * wireSelected() connects the controls, while pressForSelected() takes map presses from outside.
 * Before the map exists, pin and ring calls do nothing, yet the fields still work.
 */
import { newestWins, reasonOf } from '../../runtime/request.ts';
import { byId, input } from '../../ui/by-id.ts';
import { openBeforeChoosing } from '../../ui/choices.ts';
import { tell } from '../../ui/dialogs.ts';
import type { DraggablePin, Ring } from '../../ui/map/map.ts';
import { _linkRadiusNumberAndRange, drawnRadius } from '../../ui/map/radius.ts';
import { isFenced, type Position, positionOf, readRadius, rounded, type SiteRecord } from '../records.ts';
import { edited, patchSelectedSiteDebounced, reportSaving, saveEditsOf, type SiteEdit } from '../site-edits.ts';
import { drawPins, drawRows, loadSites } from './list.ts';
import { hub, isSelected, selectedSite } from './state.ts';

/**
 * The selected site on the map: looking at it and, in edit mode, moving its pin and drawing its ring fence.
 * Edit pin, ring and ring fields always belong to the selected site and change together with the selection.
 */

const firstHint = 'Select a site, then click the map or drag the pin to update. Changes auto-save.';

let isDrawingFence = false;
/** The first of the two clicks that draw a ring fence. */
let ringCentre: Position | null = null;

/**
 * Made at first use, because the map may come later than the first selection. They are then kept
 * and only moved, drawn or removed.
 */
let editPin: DraggablePin | undefined;
let editRing: Ring | undefined;
let savedRing: Ring | undefined;

/**
 * Each call begins a turn and returns a check that turns false once a later turn has begun.
 */
const startFocus = newestWins();

function setToast(text: string, isBad = false) {
  const line = byId('selectedEditToast');
  line.textContent = text;
  line.className = isBad ? 'bv-error wide' : 'bv-meta wide';
}

/** A press on a pin selects without moving the map; one in the list goes there. */
export async function selectSite({ id }: Pick<SiteRecord, 'id'>, from: 'list' | 'map' = 'list') {
  // Kept as text because isSelected() compares it with String(site.id); a number would match no
  // site.
  hub.selectedSiteId = String(id);
  drawRows();
  // The controls change over at once, before any request. For a press in the list, focusSelected()
  // fills them again after the reload.
  if (hub.isEditing) showEdited();
  if (from === 'map') return;
  byId('mapCard').scrollIntoView({ behavior: 'smooth', block: 'nearest' });
  await focusSelected();
}

export function deselect() {
  hub.selectedSiteId = '';
  savedRing?.remove();
  if (hub.isEditing) showEdited();
}

export async function focusSelected() {
  if (!hub.selectedSiteId) return tell('Select a site first');
  // A fence with only its centre set is given up, so the next click in draw mode sets a new
  // centre.
  ringCentre = null;
  const isNewest = startFocus();
  try {
    // Waiting edits go out before the list is asked for. In the other order the answer could bring
    // back the values from before the edit.
    await saveEditsOf(hub.selectedSiteId);
    await loadSites({ orThrow: true });
  } catch (error) {
    // Only the latest focus reports its failure; an overtaken one ends silently.
    if (isNewest()) await tell(reasonOf(error));
    return;
  }
  // Another focus may have begun during the two waits, and this older one must no longer move the
  // map.
  if (!isNewest()) return;
  const site = selectedSite();
  const position = site && positionOf(site);
  if (!position) return tell('Selected site has no pin. Set on map or geocode address.');
  hub.map?.centreOn(position);
  if (hub.isEditing) {
    showEdited();
    // This edit has no field of its own. pinAndRingOf takes the place of the default ringOf, so
    // that the rounded position is at hand beside the ring.
    save({}, pinAndRingOf);
  }
  showSavedRing(site);
}

function showSavedRing(site: SiteRecord) {
  savedRing ??= hub.map?.ring('saved');
  // Removed first in every case, so a site without a fence does not keep the ring of the one
  // before. A missing radius becomes NaN and null becomes 0; neither is above 0, so nothing is
  // drawn.
  savedRing?.remove();
  const position = positionOf(site);
  const radius = Number(site.geofence_radius_m);
  if (position && isFenced(site) && radius > 0) savedRing?.draw(position, radius);
}

/**
 * The keys are the record's own field names, so the result can go to save() as it is. Any value
 * but '0' counts as switched on.
 */
const ringFields = () => ({
  geofence_enabled: input('sel_geofence_enabled').value !== '0',
  geofence_radius_m: readRadius(input('sel_geofence_radius_m').value),
});

const ringOf = (site: SiteRecord) => ({
  geofence_enabled: isFenced(site),
  geofence_radius_m: readRadius(site.geofence_radius_m),
});

function pinAndRingOf(site: SiteRecord) {
  const position = positionOf(site);
  // Spreading an undefined position adds nothing: a site without a pin yields the two ring fields
  // alone.
  return { ...(position && rounded(position)), ...ringOf(site) };
}

/**
 * Number field and slider must show the same radius. Setting a value from code fires no input or
 * change event, so this does not start a save.
 */
function writeRadius(radius: number | string) {
  input('sel_geofence_radius_m').value = String(radius);
  input('sel_geofence_radius_m_range').value = String(radius);
}

/** Fills the edit controls from the selected site, or empties them. */
function showEdited() {
  const site = selectedSite();
  ringCentre = null;
  editPin?.remove();
  editRing?.remove();
  drawPins();
  byId('editedSite').textContent = site?.site_name ?? 'No site selected';
  // A radius that is missing, null or 0 shows as 250. This only fills the fields and saves
  // nothing.
  writeRadius(site?.geofence_radius_m || 250);
  input('sel_geofence_enabled').value = site && !isFenced(site) ? '0' : '1';
  const position = site && positionOf(site);
  // Comes after the fields are filled, because the ring around the pin is drawn from the fields
  // and not from the site.
  if (position) placeEditPin(position);
}

function placeEditPin(position: Position) {
  editPin ??= hub.map?.pin({
    title: 'Selected site pin',
    hint: 'Drag or click map to move',
    opacity: 0.95,
    // After a drag the map stays where it is; a click on the map centres it on the new place.
    onDrop: (dropped) => setSelectedEditPin(dropped, false),
  });
  editPin?.moveTo(position);
  applySelectedEditCircle(position);
}

function applySelectedEditCircle(position: Position) {
  editRing ??= hub.map?.ring('edited');
  const { geofence_enabled, geofence_radius_m } = ringFields();
  if (geofence_enabled) editRing?.draw(position, geofence_radius_m);
  else editRing?.remove();
}

function setSelectedEditPin(position: Position, recentre: boolean) {
  if (!hub.map || !hub.selectedSiteId) return;
  placeEditPin(position);
  if (recentre) hub.map.centreOn(position);
  // The pin stands exactly where it was put, while the list and the patch get the rounded
  // position.
  save(rounded(position));
}

/** The edit is kept in the list at once, so that the pin does not jump back while it is being saved. */
function save(edit: SiteEdit, companions = ringOf) {
  // Makes a new array and replaces just the selected site, leaving the other records as they were.
  hub.sites = hub.sites.map((site) => (isSelected(site) ? edited(site, edit) : site));
  patchSelectedSiteDebounced(hub.selectedSiteId, edit, companions);
}

export async function toggleSelectedEditMode() {
  hub.isEditing = !hub.isEditing;
  byId('toggleSelectedEditMode').setAttribute('aria-pressed', String(hub.isEditing));
  byId('selectedEditWrap').hidden = !hub.isEditing;
  showEdited();
  // Edit mode may be switched on before anything is selected. focusSelected() would then complain,
  // so it is skipped.
  if (hub.isEditing) return hub.selectedSiteId ? focusSelected() : undefined;
  setDrawing(false);
  // showEdited() above has put pin and ring back for a site with a position, so they are taken off
  // again here.
  editPin?.remove();
  editRing?.remove();
  setToast(firstHint);
}

function setDrawing(isOn: boolean) {
  isDrawingFence = isOn;
  ringCentre = null;
  byId('toggleSelectedDrawFenceMode').setAttribute('aria-pressed', String(isOn));
  byId('mapBig').classList.toggle('drawing', isOn);
}

export async function toggleSelectedDrawFenceMode() {
  if (!hub.isEditing) return tell('Turn on Edit Selected first.');
  if (!hub.selectedSiteId) return tell('Select a site first.');
  setDrawing(!isDrawingFence);
  setToast(
    isDrawingFence
      ? 'Ring fence draw ON: click to set center, then click again to set radius.'
      : 'Ring fence draw OFF: click map or drag pin to move.',
  );
}

export const isSelectedEdited = () => hub.isEditing && hub.selectedSiteId !== '';

/** True when the press on the map was meant for the selected site. */
export function pressForSelected(position: Position): boolean {
  // False leaves the press to the caller, which can offer it to something else. True means it was
  // used up here.
  if (!isSelectedEdited()) return false;
  if (!isDrawingFence) setSelectedEditPin(position, true);
  else if (ringCentre) drawRingTo(position, ringCentre);
  else startRingAt(position);
  return true;
}

function startRingAt(position: Position) {
  // Set before anything is saved: while a centre is waiting, reports of saving leave the hint
  // below on screen.
  ringCentre = position;
  // Must be on before the pin is placed, since placing it draws the ring only when this field says
  // so.
  input('sel_geofence_enabled').value = '1';
  setSelectedEditPin(position, true);
  save({ geofence_enabled: true });
  setToast('Ring fence: click once more to set radius (distance from center).');
}

function drawRingTo(position: Position, centre: Position) {
  // Cleared before anything can fail, so the next click starts a new fence either way. Draw mode
  // itself stays on.
  ringCentre = null;
  try {
    const radius = drawnRadius(hub.map!.metresBetween(centre, position));
    writeRadius(radius);
    input('sel_geofence_enabled').value = '1';
    applySelectedEditCircle(centre);
    // The centre was saved with the first click, so only the two ring fields go out now.
    save(ringFields());
    setToast(`Ring fence set: ${radius}m (auto-saving…)`);
  } catch {
    setToast('Ring fence draw failed. Try again.', true);
  }
}

function ringFieldChanged(field: keyof ReturnType<typeof ringFields>) {
  if (!isSelectedEdited()) return;
  redrawEditRing();
  save({ [field]: ringFields()[field] });
}

/** The ring may have been changed elsewhere. A radius that says the same stays as it is being typed. */
function followRingOf(site: SiteRecord) {
  const { geofence_enabled, geofence_radius_m } = ringOf(site);
  if (geofence_radius_m !== ringFields().geofence_radius_m) writeRadius(geofence_radius_m);
  input('sel_geofence_enabled').value = geofence_enabled ? '1' : '0';
  redrawEditRing();
}

function redrawEditRing() {
  const site = selectedSite();
  // The edit pin's place comes first; the site's stored position serves only when there is none.
  const position = editPin?.position() ?? (site && positionOf(site));
  if (position) applySelectedEditCircle(position);
}

export function wireSelected() {
  _linkRadiusNumberAndRange('sel_geofence_radius_m', 'sel_geofence_radius_m_range', () =>
    ringFieldChanged('geofence_radius_m'),
  );
  const enabled = input('sel_geofence_enabled');
  enabled.addEventListener('change', () => ringFieldChanged('geofence_enabled'));
  enabled.addEventListener('keydown', openBeforeChoosing);
  byId('focusSelected').addEventListener('click', focusSelected);
  byId('toggleSelectedEditMode').addEventListener('click', toggleSelectedEditMode);
  byId('toggleSelectedDrawFenceMode').addEventListener('click', toggleSelectedDrawFenceMode);

  reportSaving((state, error) => {
    if (state === 'failed') return setToast(`Save failed: ${reasonOf(error)}`, true);
    // Between the two clicks of a ring fence the line says what to do next.
    if (!ringCentre) setToast(state === 'saved' ? 'Saved' : 'Saving…');
    if (state !== 'saved') return undefined;
    // Loads what the backend now holds. The saved ring is drawn again only if showSavedRing() has
    // made one before.
    void loadSites().then(() => {
      const site = selectedSite();
      if (site && hub.isEditing) followRingOf(site);
      if (site && savedRing) showSavedRing(site);
    });
  });
}
