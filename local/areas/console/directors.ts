/*
 * Answers the directors' routes by counting stored records afresh at each request. A company's row
 * joins its subscription with its users, and the list and the billing page both take their figures
 * from that row. The totals go their own way: they leave out companies without any user on record,
 * then gather the people, cards, sites and files of the rest. Seeding writes the subscriptions
 * that all this reads, along with some companies that have no users.
 */
import { type Answering, area, forRoles, found } from '../../area.ts';
import { localDayOf, localToday, oneDay } from '../../days.ts';
import { companies, type Company, isOperative, type User, users, usersOnRecord } from '../../people.ts';
import { kind, type Saved, type Store } from '../../store.ts';
import { driveFiles } from '../drive/records.ts';
import { currentSites } from '../sites/records.ts';
import { cardsInUse, currentCards, endOf, withHolders } from '../training/records.ts';

/** What the platform's directors see of all companies: seats, subscriptions and totals. */

interface Subscription {
  company_id: string;
  status?: string;
  admin_email?: string;
  /** Of an invented company, where nobody can be counted. */
  sample_seats?: number;
  stripe_subscription_id?: string;
  stripe_customer_id?: string;
}

const seatPrice = 10;

const subscriptions = kind<Subscription>('subscriptions').everywhere;
/**
 * A company without a subscription yields an empty object, so callers can destructure at once and
 * find each field undefined.
 */
const subscriptionOf = (store: Store, company_id: string): Partial<Subscription> =>
  subscriptions(store).first({ company_id }) ?? {};

/**
 * Disabled users still count as on record here, so a company whose people have all been switched
 * off does not turn into a sample.
 */
const isSample = (store: Store, { company_id }: Company) => !usersOnRecord(store, company_id).first({});

/**
 * An explicit 0 in sample_seats stands, since only a missing value leads to the count. Operatives
 * take no seat: 3 office users and 40 operatives make 3.
 */
const seatsOf = (store: Store, { company_id }: Company) =>
  subscriptionOf(store, company_id).sample_seats ?? users(store, company_id).all((user) => !isInField(user)).length;

const isInField = ({ role }: User) => role === 'operative';

function rowOf(store: Store, company: Saved<Company>) {
  const { company_id, company_name } = company;
  const { status, admin_email, stripe_subscription_id, stripe_customer_id } = subscriptionOf(store, company_id);
  const active_seats = seatsOf(store, company);
  // The estimate does not look at the status: SLATEGATE has none, yet its 3 seats come to 30 a
  // year. The billing route expects `id`, while `company_key` is the code by which subscriptions
  // and users are found.
  return {
    id: company.id,
    name: isSample(store, company) ? `${company_name} (Sample data)` : company_name,
    company_key: company_id,
    admin_email: admin_email ?? users(store, company_id).first({ role: 'company_admin' })?.email,
    subscription_status: status,
    active_seats,
    price_per_seat_year: seatPrice,
    invoice_year_est: active_seats * seatPrice,
    stripe_subscription_id,
    stripe_customer_id,
  };
}

/** Counts records alone: an invented company has none. */
function totals(store: Store) {
  const real = companies(store)
    .all()
    .filter((company) => !isSample(store, company));
  const reaches = real.map(({ company_id }) => ({ store, company: company_id }));
  const people = reaches.flatMap(({ company }) => users(store, company).all());
  const seats = people.filter((user) => !isInField(user)).length;
  const ends = reaches.flatMap((reach) => currentCards(withHolders(reach, cardsInUse(reach)))).map(endOf);
  // A card ending today is expiring and not yet expired, and the thirtieth day ahead still counts.
  // A card without an end would appear in compliance_total alone.
  const [now, aMonthAhead] = [localToday(), localDayOf(new Date(Date.now() + 30 * oneDay))];
  // Companies without files drop out first, so that the length of this list is the number
  // reporting storage.
  const files = reaches.map((reach) => driveFiles(reach).all()).filter(({ length }) => length > 0);
  return {
    price_per_seat_year: seatPrice,
    companies_total: real.length,
    companies_active: real.filter(({ company_id }) => subscriptionOf(store, company_id).status === 'active').length,
    active_seats: seats,
    revenue_year_est: seats * seatPrice,
    users_total: people.length,
    operatives_total: people.filter(isOperative).length,
    sites_total: reaches.flatMap((reach) => currentSites(reach)).length,
    compliance_total: ends.length,
    compliance_expired: ends.filter((end) => end && end < now).length,
    compliance_expiring_30d: ends.filter((end) => end >= now && end <= aMonthAhead).length,
    storage_used_bytes_total: files.flat().reduce((sum, { size }) => sum + size, 0),
    storage_companies_reporting: files.length,
  };
}

export const forDirectors = (answer: Answering) => forRoles(['director'], answer);

export default area({
  routes: {
    'GET /api/director/me': forDirectors(({ user }) => ({
      ok: true,
      user: { email: user.email, contact_name: user.contact_name },
    })),
    'GET /api/director/overview': forDirectors(({ store }) => totals(store)),
    'GET /api/director/companies': forDirectors(({ store }) => ({
      companies: companies(store)
        .all()
        .map((company) => rowOf(store, company)),
    })),
    'GET /api/director/company/:id/billing': forDirectors(({ store, params }) => {
      const row = rowOf(store, found(companies(store).get(params.id!), 'Company'));
      // Pricing is lifted out of the same row that the list shows, so both follow one calculation.
      const { active_seats, price_per_seat_year, invoice_year_est, ...shown } = row;
      return { company: shown, pricing: { active_seats, price_per_seat_year, invoice_year_est } };
    }),
  },

  seed: ({ store, company }) => {
    const subscribe = (company_id: string, admin_email: string, subscription: Partial<Subscription>) => {
      const number = company_id.toLowerCase();
      // Without a status this is undefined, which spreads to nothing, so no Stripe ids are stored.
      // A canceled company still gets its ids.
      const isPaying = subscription.status && {
        stripe_customer_id: `cus_${number}`,
        stripe_subscription_id: `sub_${number}`,
      };
      subscriptions(store).add({ company_id, admin_email, ...isPaying, ...subscription });
    };
    subscribe(company, 'company.admin@demo.example', { status: 'active' });
    subscribe('CALDER', 'manager@calder.example', { status: 'active' });
    // No user is added, and that absence is what marks the company as a sample in the list and
    // keeps it out of the totals.
    const invent = (company_id: string, company_name: string, ...subscription: [string, Partial<Subscription>]) => {
      companies(store).add({ company_id, company_name });
      subscribe(company_id, ...subscription);
    };
    invent('HARROW', 'Harrow Lane Scaffolding', 'office@harrowlane.example', { status: 'active', sample_seats: 14 });
    invent('TIDEWELL', 'Tidewell Marine Civils', 'accounts@tidewell.example', { status: 'active', sample_seats: 22 });
    invent('ORCHARD', 'Orchard & Pike Joinery', 'pike@orchardpike.example', { status: 'canceled', sample_seats: 0 });
    invent('SLATEGATE', 'Slategate Demolition', 'hello@slategate.example', { sample_seats: 3 });
  },
});
