import type { MileageTrip, TripPlace } from '../../../src/finance/records.ts';
import { asRecord, asText } from '../../../src/runtime/text.ts';
import { area, type AskedByUser, type Demo, forUsers, found, refuse } from '../../area.ts';
import { localDayOf } from '../../days.ts';
import { kind, type Reach } from '../../store.ts';
import { sitesOf } from '../sites/records.ts';
import { checkedMiles, claimMileage, claimsOf, mayClaim } from './claims.ts';
import { csvAnswer } from './records.ts';

/** Each user's own journeys. A business trip that ends with miles becomes a claim. */

type Trip = Omit<MileageTrip, 'id'> & { user: number; started_at: string; claim?: number };

export const tripsOf = kind<Trip>('mileage-trips');

const ownTrips = (asked: AskedByUser) => tripsOf(asked).all({ user: asked.user.id }).reverse();

function checkedTime(sent: unknown) {
  const time = Date.parse(asText(sent));
  if (Number.isNaN(time)) throw refuse(400, 'The time is not valid');
  return new Date(time).toISOString().replace(/\.\d+/, '');
}

function placeIn(sent: unknown): TripPlace | null {
  const { lat, lng, accuracy_m } = asRecord(sent);
  return typeof lat === 'number' && typeof lng === 'number'
    ? { lat, lng, accuracy_m: Number(accuracy_m) || null }
    : null;
}

function start(asked: AskedByUser) {
  const { body, user } = asked;
  const trip = tripsOf(asked).add({
    user: user.id,
    started_at: checkedTime(body.started_at),
    purpose: asText(body.purpose),
    trip_kind: ['business', 'personal'].find((known) => known === body.trip_kind) ?? null,
    site_id: asText(body.site_id) || null,
    notes: asText(body.notes) || null,
    start_location: placeIn(body.start_location),
  });
  return { success: true, trip };
}

function stop(asked: AskedByUser) {
  const { body, user } = asked;
  const trip = found(
    ownTrips(asked).find(({ id }) => id === Number(body.trip_id)),
    'Trip',
  );
  const miles = Number(body.miles_total) >= 0.05 ? checkedMiles(body.miles_total) : null;
  // The answer to the first stop may have been lost on the road. The second counts only if the drive went on.
  if (trip.stopped_at && (miles ?? 0) < (trip.miles_total ?? 0) + 0.05) return { success: true };
  withdrawClaim(asked, trip);

  const stopped_at = checkedTime(body.stopped_at);
  const isClaimed = miles && trip.trip_kind === 'business' && mayClaim(user);
  tripsOf(asked).change(trip.id, {
    stopped_at,
    end_location: placeIn(body.end_location),
    miles_total: miles,
    duration_seconds: Math.max(0, (Date.parse(stopped_at) - Date.parse(trip.started_at)) / 1000),
    claim: isClaimed ? claimTrip(asked, trip, miles).id : undefined,
  });
  return { success: true };
}

function claimTrip(reach: Reach, { user, started_at, purpose, site_id }: Trip, miles: number) {
  const site = sitesOf(reach).first((known) => known.site_id.toLowerCase() === site_id?.toLowerCase());
  const [date, description] = [localDayOf(started_at), purpose || 'Trip'];
  return claimMileage(reach, { user, date, miles, description, site_pk: site?.id ?? null });
}

function withdrawClaim(reach: Reach, trip: Trip) {
  const claim = trip.claim && claimsOf(reach).get(trip.claim);
  if (!claim) return;
  if (claim.status !== 'submitted')
    throw refuse(409, `This trip was stopped before, and its claim for ${claim.miles} miles is ${claim.status}.`);
  claimsOf(reach).remove(claim.id);
}

function exportTrips(asked: AskedByUser) {
  const columns = [
    'started_at',
    'stopped_at',
    'purpose',
    'trip_kind',
    'site_id',
    'miles_total',
    'duration_seconds',
    'notes',
  ] as const;
  return csvAnswer('mileage_trips.csv', [columns, ...ownTrips(asked).map((trip) => columns.map((name) => trip[name]))]);
}

function seed(demo: Demo) {
  const user = demo.person('operative').id;
  const site = sitesOf(demo).first({});
  for (const [ago, purpose, miles, minutes] of [
    [4, 'Materials pickup', 14.2, 35],
    [2, 'Site visit', 48.6, 74],
  ] as const) {
    const started_at = checkedTime(demo.inDays(-ago));
    const stopped_at = checkedTime(demo.inDays(-ago, minutes / 60));
    const trip = { user, purpose, started_at, stopped_at, trip_kind: 'business', site_id: site?.site_id };
    const claim = claimTrip(demo, trip, miles).id;
    tripsOf(demo).add({ ...trip, miles_total: miles, duration_seconds: minutes * 60, claim });
  }
}

export default area({
  routes: {
    'GET /api/mileage/trips': forUsers((asked) => ({
      items: ownTrips(asked).slice(0, Number(asked.query.get('limit')) || 25),
    })),
    'POST /api/mileage/trips/start': forUsers(start),
    'POST /api/mileage/trips/stop': forUsers((asked) => asked.store.together(() => stop(asked))),
    'GET /api/mileage/trips/export.csv': forUsers(exportTrips),
  },
  after: ['sites/sites'],
  seed,
});
