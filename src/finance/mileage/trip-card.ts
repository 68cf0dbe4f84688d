import { byId, input } from '../../ui/by-id.ts';
import { setPanelToast } from '../../ui/message-line.ts';
import type { MileageTrip } from '../records.ts';
import { showStatus } from '../status.ts';
import { isTripUnkept, runningTrip } from './running-trip.ts';
import { listed } from './trip-rules.ts';

/** Only the start carries these: what was typed into them later would be dropped. */
const details = Object.entries({ purpose: 'purpose', site: 'site_id', tripKind: 'trip_kind', notes: 'notes' } as const);

export function lockDetails(isLocked = Boolean(runningTrip())) {
  for (const [id] of details) input(id).disabled = isLocked;
}

/** After a reload, only the list knows what the running trip was started with. */
export function showDetails(trips: readonly MileageTrip[]) {
  const running = runningTrip();
  const trip = running && listed(running, trips);
  if (trip) for (const [id, member] of details) input(id).value = trip[member] ?? '';
}

export function showRunning() {
  const trip = runningTrip();
  if (trip) showStatus(trip.auto ? 'Trip running (auto)' : 'Trip running', 'good');
  else showStatus('No active trip');
  const noRoom = 'This device has no room to keep the trip. Leave this page open until you have stopped it.';
  setPanelToast('tripNote', isTripUnkept() ? noRoom : '', false);
  byId('startTrip').classList.toggle('primary', !trip);
  byId('stopTrip').classList.toggle('primary', Boolean(trip));
  lockDetails();
}
