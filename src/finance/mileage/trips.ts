import { apiData, ApiError, reasonOf } from '../../runtime/request.ts';
import { input, typed } from '../../ui/by-id.ts';
import { askYesNo, tell } from '../../ui/dialogs.ts';
import { markInvalid } from '../../ui/field-error.ts';
import { setPanelToast } from '../../ui/message-line.ts';
import { positionFix } from '../../ui/position.ts';
import { mayHaveArrived } from '../../ui/unanswered.ts';
import type { MileageTrip, TripPlace } from '../records.ts';
import { showStatus } from '../status.ts';
import { forgetTrip, noteStart, runningTrip, takeUp, unansweredStart } from './running-trip.ts';
import { lockDetails, showRunning } from './trip-card.ts';
import { loadTrips, renderList } from './trip-list.ts';
import { listed, milesOf, type StoredMileageTrip, type TrackFix } from './trip-rules.ts';

/** Starting and stopping a trip: by hand, or at the `fix` at which the rules said so. */

const timeOf = (fix?: TrackFix) => new Date(fix?.ts_ms ?? Date.now()).toISOString();
/** Closer than this, start and end are one place. */
const shortestTripMiles = 0.05;

let isUnderWay = false;
export const isChanging = () => isUnderWay;

export async function startTrip(fix?: TrackFix) {
  if (runningTrip()) return tell('A trip is running. Stop it before you start another.');
  await change('Start', 'Starting…', fix, async () => {
    const start = async () => {
      if (await isStartWanted(fix)) await sendStart(fix);
    };
    await (fix ? oneWindowAtATime(start) : start());
    showRunning();
  });
}

/** Each window that follows the device has the same reason to start at the same moment. The second finds the trip. */
const oneWindowAtATime = (start: () => Promise<void>) =>
  navigator.locks ? navigator.locks.request('bv_mileage_start', start) : start();

/** After a start without an answer, the list says whether it arrived. Auto waits for the list; a person may go ahead. */
async function isStartWanted(fix?: TrackFix) {
  try {
    if (unansweredStart()) await loadTrips();
  } catch (error) {
    if (fix) throw error;
    const question = 'A start was sent before and no answer came. That trip may be running. Start another?';
    if (!(await askYesNo(question, { verb: 'Start another', isDestructive: true }))) return false;
  }
  return !runningTrip();
}

async function sendStart(fix?: TrackFix) {
  const place = await placeOf(fix);
  const sent = { started_at: timeOf(fix), start_location: place };
  const last_fix = place && { lat: place.lat, lng: place.lng, ts_ms: fix?.ts_ms ?? Date.now() };
  const [earlier, start] = [unansweredStart(), { ...sent, auto: Boolean(fix), auto_miles: 0, last_fix }];
  noteStart(start);
  try {
    const { trip } = await post<{ trip: MileageTrip }>('start', {
      purpose: typed('purpose'),
      trip_kind: typed('tripKind') || null,
      site_id: typed('site') || null,
      notes: typed('notes') || null,
      ...sent,
    });
    takeUp(start, trip);
  } catch (error) {
    if (!mayHaveArrived(error)) {
      noteStart(earlier);
      throw error;
    }
    await renderList();
    if (!runningTrip()) throw new Error(`${reasonOf(error)} The trip may have started all the same.`);
  }
}

export async function stopTrip(fix?: TrackFix) {
  if (!runningTrip() && unansweredStart()) await renderList();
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
      if (fix || !(error instanceof ApiError) || !(await isBeyondStopping(trip, error))) throw error;
      if (await mayDiscard(error.message, miles_total)) forgetTrip();
      return showRunning();
    }
    forgetTrip();
    showRunning();
    input('miles').value = '';
    showStatus('Trip stopped', 'good');
    void tellOtherMiles(trip, miles_total);
  });
}

const asListed = async (trip: StoredMileageTrip) => listed(trip, await loadTrips().catch(() => []));

const isBeyondStopping = async (trip: StoredMileageTrip, { status }: ApiError) =>
  status === 404 || (status < 500 && Boolean((await asListed(trip))?.stopped_at));

/** A backend that had the trip stopped already, by a stop whose answer was lost, may agree and keep the first miles. */
async function tellOtherMiles(trip: StoredMileageTrip, sent: number | null) {
  const kept = Number((await asListed(trip))?.miles_total ?? NaN);
  if (sent && Math.abs(sent - kept) > 0.5)
    setPanelToast('tripNote', `This trip is recorded with ${kept.toFixed(1)} miles, not ${sent.toFixed(1)}.`, false);
}

const mayEndWithoutMiles = () =>
  askYesNo('This trip ends where it began, so no miles could be measured.', {
    verb: 'Stop without miles',
    decline: 'Enter miles',
  });

/** No other trip starts while one runs, so one that the backend will not stop would bar the page for good. */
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
  lockDetails(true);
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
    lockDetails();
  }
}

function post<Reply>(path: string, body: object) {
  return apiData<Reply>(`/api/mileage/trips/${path}`, {
    method: 'POST',
    body,
    succeedsBy: 'success',
    credentials: 'include',
  });
}

async function placeOf(fix?: TrackFix): Promise<TripPlace | null> {
  const place = fix ?? (await getLocationBestEffort());
  return place && { lat: place.lat, lng: place.lng, accuracy_m: place.accuracy_m || null };
}

const getLocationBestEffort = () => positionFix(8000, 15_000).catch(() => null);
