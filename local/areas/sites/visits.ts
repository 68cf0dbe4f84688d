import type { AskedByUser } from '../../area.ts';
import { localDayOf, localToday } from '../../days.ts';
import { isOperative, peopleNamed, type SavedUser, users } from '../../people.ts';
import { kind, type Reach, type Saved } from '../../store.ts';
import { countOnSite } from '../../../src/sites/records.ts';
import { type SavedSite } from './records.ts';

/** Who comes to a site: its members, their inductions, its visitors, and phones that were seen there. */

export interface SiteMember {
  site_pk: number;
  user_email: string;
  role: string;
  /** Absent for whoever was there from the beginning. */
  added_at?: string;
}

/**
 * A foreman who was put on the site as an operative works there like the others, and so does an operative who was put
 * there in another role.
 */
export const isOfCrew = (person: SavedUser, { role }: Pick<SiteMember, 'role'>) =>
  role === 'operative' || isOperative(person);

export interface Induction {
  site_id: string;
  /** Absent for somebody without an account. */
  operative_id?: number;
  template_id?: number;
  operative_name: string;
  signature_name: string;
  completed_at: string;
  expires_at: string;
  passed: boolean;
  quiz_score_pct?: number;
}

export interface Visit {
  site_id: string;
  visitor_full_name: string;
  visitor_company_name?: string;
  purpose?: string;
  host_name?: string | null;
  vehicle_reg?: string;
  signature_name?: string;
  time_in: string;
  time_out?: string;
  status: 'on_site' | 'signed_out';
}

export interface Ping {
  site_pk: number;
  user_email: string;
  /** Within the site's ring fence. */
  on_site: boolean;
  accuracy_m: number;
  created_at: string;
}

export const members = kind<SiteMember>('site_members');
export const inductions = kind<Induction>('inductions');
export const visits = kind<Visit>('visits');
export const pings = kind<Ping>('location_pings');

/**
 * Whoever came yesterday and has not left is here today too, and counts at the muster point.
 * That holds also where a screen's day has begun before the backend's.
 */
export const wasHereOn = (day: string, { time_in, time_out }: Visit) =>
  localDayOf(time_in) <= day && (!time_out || day <= localDayOf(time_out));

const usualLookback = 240;

export const pingsSince = (reach: Reach, minutes: number) => {
  const earliest = new Date(Date.now() - minutes * 60_000).toISOString();
  return pings(reach).all(({ created_at }) => created_at >= earliest);
};

/** Everybody assigned to the site. */
export const crewOf = (reach: Reach, site: Saved<SavedSite>) =>
  members(reach)
    .all({ site_pk: site.id })
    .flatMap(({ user_email }) => users(reach.store, reach.company).first({ email: user_email }) ?? []);

/** Each of them with the latest induction there. */
export function operativeInductions(asked: AskedByUser, site: Saved<SavedSite>) {
  const given = inductions(asked).all({ site_id: site.site_id });
  const isOf = ownership(asked);
  return crewOf(asked, site).map((person) => {
    const induction = given.findLast((induction) => induction.passed && isOf(person, induction));
    return {
      operative_id: person.id,
      operative_name: person.contact_name,
      operative_email: person.email,
      operative_mobile: person.mobile,
      status: statusOf(induction),
      inducted_at: induction?.completed_at,
      expires_at: induction?.expires_at,
      signature_name: induction?.signature_name,
    };
  });
}

/** By the screen's filter. Whose induction has run out needs one as much as whoever never had any. */
const filters: Record<string, string[]> = {
  inducted: ['Inducted'],
  not_inducted: ['Not inducted', 'Expired'],
  expired: ['Expired'],
};

export const onlyThose = <Person extends { status: string }>(filter: string, people: Person[]) =>
  people.filter(({ status }) => filters[filter]?.includes(status) ?? true);

/** An induction from before somebody had an account belongs to the only one of that name. */
function ownership({ store, company }: Reach) {
  const named = peopleNamed(store, company);
  return ({ id }: SavedUser, { operative_id, operative_name }: Induction) => {
    const [person, namesake] = named(operative_name);
    return id === (operative_id ?? (namesake ? undefined : person?.id));
  };
}

function statusOf(induction?: Induction) {
  if (!induction) return 'Not inducted';
  return induction.expires_at < new Date().toISOString() ? 'Expired' : 'Inducted';
}

/** The counters of the site's dashboard that its people explain. */
export function peopleCounters(asked: AskedByUser, site: Saved<SavedSite>) {
  const operatives = operativeInductions(asked, site);
  const ofSite = visits(asked).all({ site_id: site.site_id });
  return {
    operatives_on_site: countOnSite(pingsSince(asked, usualLookback), site.id),
    operatives_inducted: onlyThose('inducted', operatives).length,
    induction_outstanding: onlyThose('not_inducted', operatives).length,
    visitors_today: ofSite.filter((visit) => wasHereOn(localToday(), visit)).length,
    visitors_checked_in: ofSite.filter(({ status }) => status === 'on_site').length,
  };
}
