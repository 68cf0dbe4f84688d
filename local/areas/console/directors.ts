import { type Answering, area, forRoles, found } from '../../area.ts';
import { companies, isOperative, users } from '../../people.ts';
import { kind, type Store } from '../../store.ts';
import { sitesOf } from '../sites/records.ts';

/** What the platform's directors see of all companies: seats, subscriptions and totals. */

interface Subscription {
  company_id: string;
  status?: string;
  admin_email?: string;
  /** Measured once a night; the last figures of each company. */
  seats: number;
  operatives: number;
  sites: number;
  records: number;
  expired: number;
  expiring: number;
  storage_bytes?: number;
  stripe_subscription_id?: string;
  stripe_customer_id?: string;
}

const seatPrice = 10;

const subscriptions = kind<Subscription>('subscriptions').everywhere;
const companyOf = (store: Store, { company_id }: Subscription) => companies(store).first({ company_id })!;
const isActive = ({ status }: Subscription) => status === 'active';

/** A company that has only registered has no subscription and has not been measured: it is counted as it stands. */
function unsubscribed(store: Store, company_id: string): Subscription {
  const people = users(store, company_id).all();
  const operatives = people.filter(isOperative).length;
  return {
    company_id,
    admin_email: people.find(({ role }) => role === 'company_admin')?.email,
    seats: people.length - operatives,
    operatives,
    sites: sitesOf({ store, company: company_id }).all().length,
    records: 0,
    expired: 0,
    expiring: 0,
  };
}

const subscriptionOf = (store: Store, company_id: string) =>
  subscriptions(store).first({ company_id }) ?? unsubscribed(store, company_id);
const ofEveryCompany = (store: Store) =>
  companies(store)
    .all()
    .map(({ company_id }) => subscriptionOf(store, company_id));

const rowOf = (store: Store) => (subscription: Subscription) => ({
  id: companyOf(store, subscription).id,
  name: companyOf(store, subscription).company_name,
  company_key: subscription.company_id,
  admin_email: subscription.admin_email,
  subscription_status: subscription.status,
  active_seats: subscription.seats,
  price_per_seat_year: seatPrice,
  invoice_year_est: subscription.seats * seatPrice,
  stripe_subscription_id: subscription.stripe_subscription_id,
  stripe_customer_id: subscription.stripe_customer_id,
});

function totals(store: Store) {
  const all = ofEveryCompany(store);
  const sum = (field: 'seats' | 'operatives' | 'sites' | 'records' | 'expired' | 'expiring' | 'storage_bytes') =>
    all.reduce((total, subscription) => total + (subscription[field] ?? 0), 0);
  return {
    price_per_seat_year: seatPrice,
    companies_total: all.length,
    companies_active: all.filter(isActive).length,
    active_seats: sum('seats'),
    revenue_year_est: sum('seats') * seatPrice,
    users_total: sum('seats') + sum('operatives'),
    operatives_total: sum('operatives'),
    sites_total: sum('sites'),
    compliance_total: sum('records'),
    compliance_expired: sum('expired'),
    compliance_expiring_30d: sum('expiring'),
    storage_used_bytes_total: sum('storage_bytes'),
    storage_companies_reporting: all.filter(({ storage_bytes }) => storage_bytes).length,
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
      companies: ofEveryCompany(store).map(rowOf(store)),
    })),
    'GET /api/director/company/:id/billing': forDirectors(({ store, params }) => {
      const company = found(companies(store).get(params.id!), 'Company');
      const row = rowOf(store)(subscriptionOf(store, company.company_id));
      const { active_seats, price_per_seat_year, invoice_year_est, ...shown } = row;
      return { company: shown, pricing: { active_seats, price_per_seat_year, invoice_year_est } };
    }),
  },

  seed: ({ store, company }) => {
    const gigabyte = 1024 ** 3;
    const own = users(store, company).all();
    const operatives = own.filter(({ role }) => role === 'operative').length;
    const measured = (seats: number, field: number, sites: number) => {
      const records = field * 4;
      const [expired, expiring] = [Math.round(records / 25), Math.round(records / 12)];
      return { seats, operatives: field, sites, records, expired, expiring, storage_bytes: sites * 0.7 * gigabyte };
    };
    const add = (company_id: string, company_name: string, subscription: Omit<Subscription, 'company_id'>) => {
      if (!companies(store).first({ company_id })) companies(store).add({ company_id, company_name });
      const number = company_id.toLowerCase();
      const isPaying = subscription.status && {
        stripe_customer_id: `cus_${number}`,
        stripe_subscription_id: `sub_${number}`,
      };
      subscriptions(store).add({ company_id, ...isPaying, ...subscription });
    };
    const status = 'active';
    add(company, '', {
      status,
      admin_email: 'company.admin@demo.example',
      ...measured(own.length - operatives, operatives, 6),
    });
    add('CALDER', '', { status, admin_email: 'manager@calder.example', ...measured(1, 0, 0), storage_bytes: 0 });
    add('HARROW', 'Harrow Lane Scaffolding', {
      status,
      admin_email: 'office@harrowlane.example',
      ...measured(14, 62, 9),
    });
    add('TIDEWELL', 'Tidewell Marine Civils', {
      status,
      admin_email: 'accounts@tidewell.example',
      ...measured(22, 118, 5),
    });
    add('ORCHARD', 'Orchard & Pike Joinery', {
      status: 'canceled',
      admin_email: 'pike@orchardpike.example',
      ...measured(0, 0, 2),
    });
    add('SLATEGATE', 'Slategate Demolition', { admin_email: 'hello@slategate.example', ...measured(3, 11, 1) });
  },
});
