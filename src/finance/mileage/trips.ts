import { apiData, ApiError, type ApiOptions, reasonOf } from '../../runtime/request.ts';
import { byId, input, typed } from '../../ui/by-id.ts';
import { askYesNo, tell } from '../../ui/dialogs.ts';
import { markInvalid } from '../../ui/field-error.ts';
import { setPanelToast } from '../../ui/message-line.ts';
import { positionFix } from '../../ui/position.ts';
import { once } from '../../ui/unanswered.ts';
import type { MileageTrip, TripPlace } from '../records.ts';
import { showStatus } from '../status.ts';
import { forgetTrip, keepTrip, runningTrip } from './running-trip.ts';
import { renderList } from './trip-list.ts';
import { milesOf, type TrackFix } from './trip-rules.ts';

/** Starting and stopping a trip: by hand, or at the `fix` at which the rules said so. */

const timeOf = (fix?: TrackFix) => new Date(fix?.ts_ms ?? Date.now()).toISOString();
/** Closer than this, start and end are one place. */
const shortestTripMiles = 0.05;

let isUnderWay = false;
export const isChanging = () => isUnderWay;

export function showRunning() {
  const trip = runningTrip();
  if (trip) showStatus(trip.auto ? 'Trip running (auto)' : 'Trip running', 'good');
  else showStatus('No active trip');
  markNextStep();
}

function markNextStep() {
  byId('startTrip').classList.toggle('primary', !runningTrip());
  byId('stopTrip').classList.toggle('primary', Boolean(runningTrip()));
}

export async function startTrip(fix?: TrackFix) {
  if (runningTrip()) return tell('A trip is running. Stop it before you start another.');
  await change('Start', 'Starting…', fix, async () => {
    const place = await placeOf(fix);
    const { trip } = await post<{ trip: MileageTrip }>(
      'start',
      {
        purpose: typed('purpose'),
        trip_kind: typed('tripKind') || null,
        site_id: typed('site') || null,
        notes: typed('notes') || null,
        started_at: timeOf(fix),
        start_location: place,
      },
      fix ? undefined : once(),
    );
    const isKept = keepTrip({
      id: trip.id,
      started_at: trip.started_at,
      start_location: trip.start_location ?? place,
      auto: Boolean(fix),
      auto_miles: 0,
      last_fix: place && { lat: place.lat, lng: place.lng, ts_ms: fix?.ts_ms ?? Date.now() },
    });
    if (!isKept)
      setPanelToast(
        'tripNote',
        'This device has no room to keep the trip. Leave this page open until you have stopped it.',
        false,
      );
    showRunning();
  });
}

export async function stopTrip(fix?: TrackFix) {
  const trip = runningTrip();
  if (!trip) return tell('No active trip. Start a trip first.');
  const miles = Number(typed('miles'));
  if (typed('miles') && !(Number.isFinite(miles) && miles > 0))
    return markInvalid(input('miles'), 'Miles must be a positive number');
  await change('Stop', 'Stopping…', fix, async () => {
    const end_location = await placeOf(fix);
    const miles_total = milesOf(trip, end_location, miles);
    const isBackAtStart = miles_total !== null && miles_total < shortestTripMiles;
    if (!fix && isBackAtStart && !(await mayEndWithoutMiles())) {
      showRunning();
      return markInvalid(input('miles'), 'Enter the miles that you drove.');
    }
    try {
      await post('stop', { trip_id: trip.id, stopped_at: timeOf(fix), end_location, miles_total });
    } catch (error) {
      if (fix || !(error instanceof ApiError) || error.status !== 404) throw error;
      if (await mayDiscard(error.message, miles_total)) forgetTrip();
      return showRunning();
    }
    forgetTrip();
    markNextStep();
    input('miles').value = '';
    showStatus('Trip stopped', 'good');
  });
}

const mayEndWithoutMiles = () =>
  askYesNo('This trip ends where it began, so no miles could be measured.', {
    verb: 'Stop without miles',
    decline: 'Enter miles',
  });

/** No other trip starts while one runs, so one that the backend does not know would bar the page for good. */
const mayDiscard = (reason: string, miles: number | null) =>
  askYesNo(
    `Stop failed: ${reason}\n\nRemove this trip from the device, so that another can start? ${miles ? `Its ${miles.toFixed(1)} miles are not recorded.` : 'It is not recorded.'}`,
    { verb: 'Remove trip', decline: 'Keep trip', isDestructive: true },
  );

/** One at a time. Whoever drives cannot close a dialog, so what fails by itself is only written on the page. */
async function change(name: string, progress: string, fix: TrackFix | undefined, work: () => Promise<void>) {
  if (isUnderWay) return;
  isUnderWay = true;
  showStatus(progress);
  setPanelToast('tripNote', '');
  try {
    await work();
    void renderList();
  } catch (error) {
    const failure = `${name} failed: ${reasonOf(error)}`;
    showStatus(`${name} failed`, 'bad');
    if (fix) setPanelToast('tripNote', failure, false);
    else void tell(failure);
  } finally {
    isUnderWay = false;
  }
}

function post<Reply>(path: string, body: object, through?: ApiOptions['through']) {
  return apiData<Reply>(`/api/mileage/trips/${path}`, {
    method: 'POST',
    body,
    through,
    succeedsBy: 'success',
    credentials: 'include',
  });
}

async function placeOf(fix?: TrackFix): Promise<TripPlace | null> {
  const place = fix ?? (await getLocationBestEffort());
  return place && { lat: place.lat, lng: place.lng, accuracy_m: place.accuracy_m || null };
}

const getLocationBestEffort = () => positionFix(8000, 15_000).catch(() => null);
