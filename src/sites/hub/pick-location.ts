import { byId } from '../../ui/by-id.ts';
import { tell } from '../../ui/dialogs.ts';
import { createMap, type DraggablePin, draggablePin, remeasure, whenPressed } from '../../ui/map/map.ts';
import { hubBasemap } from '../../ui/map/tile-sources.ts';
import { AUTO_FOCUS_ZOOM } from '../../ui/map/view.ts';
import type { AddressForm } from '../address-form.ts';
import type { Position } from '../records.ts';

/** The small map that places one site exactly. It writes into the form that opened it. */

const remeasureAfterOpening = 80;

let map: ReturnType<typeof createMap> | undefined;
let pin: DraggablePin | undefined;
let target: AddressForm;

export function openMapPicker(form: AddressForm) {
  target = form;
  byId<HTMLDialogElement>('modalBackdrop').showModal();
  map ??= createPickMap();
  pin?.remove();
  const position = form.position();
  if (position) setPickedLatLng(position);
  remeasure(map, remeasureAfterOpening);
}

function createPickMap() {
  const box = byId('mapPick');
  box.classList.remove('bv-skeleton');
  const created = createMap(box, hubBasemap(window.__BV_TILE_PROXY_OK__ === true, { sharp: true }));
  pin = draggablePin(created, { title: 'Picked location', onDrop: (dropped) => target.writePosition(dropped) });
  whenPressed(created, ({ latlng }) => {
    pin?.moveTo(latlng);
    target.writePosition(latlng);
  });
  return created;
}

/** Shows a position that was found elsewhere, while the small map is open. */
export function setPickedLatLng(position: Position) {
  if (!byId<HTMLDialogElement>('modalBackdrop').open) return;
  pin?.moveTo(position);
  map?.setView(position, AUTO_FOCUS_ZOOM);
}

/** Puts the picked place, its address and its hospital into the form. False without a pin. */
export async function applyPickedLatLng(): Promise<boolean> {
  const position = pin?.position();
  if (!position) {
    await tell('Click the map to drop a pin first.');
    return false;
  }
  target.writePosition(position);
  await target.describe(position);
  return true;
}

export const closeMapPicker = () => byId<HTMLDialogElement>('modalBackdrop').close();
