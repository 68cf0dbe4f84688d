/*
 * Turns the companies of the operator console into table rows, a CSV export and a plain text about
 * one company's billing. Table and export share the fallback name and the masking of addresses, so
 * both show a company alike in privacy mode. Nothing is kept here: the caller passes the companies
 * and the privacy flag each time, and gets the press of a billing button back through a callback.
 */
import { html, type TemplateResult } from 'lit-html';
import { csv } from '../../ui/csv.ts';
import { moneyGBP } from '../../ui/money.ts';
import { maskEmail } from './formats.ts';

/**
 * Only the id is certain. The table fills gaps with a dash or "pending", while the export leaves
 * the cell empty.
 */
export interface DirectorCompanyRow {
  id: number;
  name?: string;
  company_key?: string;
  admin_email?: string;
  subscription_status?: string;
  active_seats?: number;
  invoice_year_est?: number;
  price_per_seat_year?: number;
  stripe_subscription_id?: string;
  stripe_customer_id?: string;
}

export interface CompanyBilling {
  company?: { id: number; subscription_status?: string; stripe_subscription_id?: string };
  pricing?: { active_seats?: number; price_per_seat_year?: number; invoice_year_est?: number };
}

/**
 * An empty name counts as missing too: id 2 without a name becomes "Company #2".
 */
const nameOf = ({ id, name }: DirectorCompanyRow) => name || `Company #${id}`;
const emailOf = ({ admin_email }: DirectorCompanyRow, isPrivate: boolean) =>
  isPrivate ? maskEmail(admin_email) : (admin_email ?? '').trim();

/** An address has no blank, so a narrow column would break it in mid-word. */
const breakingAtJoints = (email: string) => email.split(/(?=[@.])/).map((part) => html`<wbr />${part}`);

/**
 * Spans the seven cells of a company's row; a column more or less there has to be followed here.
 */
export const messageRow = (text: string) =>
  html`<tr>
    <td colspan="7">${text}</td>
  </tr>`;

/**
 * An empty list gives one message row instead of none. Seats and price fall back only when absent,
 * so a 0 is shown as 0, whereas an empty status also reads "pending". The callback gets the
 * pressed button itself, even if the click landed on something inside it.
 */
export const companyRows = (
  companies: readonly DirectorCompanyRow[],
  isPrivate: boolean,
  showBilling: (id: number, button: HTMLButtonElement) => void,
): TemplateResult | TemplateResult[] =>
  companies.length === 0
    ? messageRow('No companies yet')
    : companies.map(
        (company) =>
          html`<tr>
            <td>
              <b>${nameOf(company)}</b>
              <div class="bv-meta">Key: ${company.company_key || '—'}</div>
            </td>
            <td data-th="Admin email">${breakingAtJoints(emailOf(company, isPrivate) || '—')}</td>
            <td data-th="Status">
              <b class=${company.subscription_status === 'canceled' ? 'bad' : 'accent'}
                >${company.subscription_status || 'pending'}</b
              >
            </td>
            <td data-th="Seats">${company.active_seats ?? '—'}</td>
            <td data-th="Invoice (annual est.)">
              <b>${moneyGBP(company.invoice_year_est)}</b>
              <div class="bv-meta">£${company.price_per_seat_year ?? '—'}/seat/yr</div>
            </td>
            <td data-th="Stripe">${stripeIds(company)}</td>
            <td>
              <button
                class="bv-btn"
                aria-label=${`Billing of ${nameOf(company)}`}
                @click=${(event: Event) => showBilling(company.id, event.currentTarget as HTMLButtonElement)}
              >
                Billing
              </button>
            </td>
          </tr>`,
      );

/**
 * A single dash stands for both ids missing; if just one is missing, the dash takes its place
 * beside the other.
 */
const stripeIds = ({ stripe_subscription_id, stripe_customer_id }: DirectorCompanyRow) =>
  stripe_subscription_id || stripe_customer_id
    ? html`sub: ${stripe_subscription_id || '—'}<br />cust: ${stripe_customer_id || '—'}`
    : '—';

/**
 * Any part of the reply may be absent, and each gap becomes a dash on its own line. Amounts are
 * written as they came, without the rounding of the table.
 */
export const billingText = ({ company, pricing }: CompanyBilling) =>
  [
    `Billing for Company #${company?.id ?? '—'}`,
    '',
    `Status: ${company?.subscription_status ?? '—'}`,
    `Seats (active): ${pricing?.active_seats ?? '—'}`,
    `Price/seat/year: £${pricing?.price_per_seat_year ?? '—'}`,
    `Est. annual invoice: £${pricing?.invoice_year_est ?? '—'}`,
    '',
    `Stripe subscription: ${company?.stripe_subscription_id || '—'}`,
  ].join('\n');

/**
 * Matched to the cells of companiesCsv by position alone, so both lists must change together and
 * in the same order.
 */
const columns = [
  'company_id',
  'company_name',
  'subscription_status',
  'active_seats',
  'price_per_seat_year',
  'invoice_year_est',
  'admin_email',
  'stripe_customer_id',
  'stripe_subscription_id',
];

/**
 * Privacy changes the address column only. Absent values are passed on as they are and come out as
 * empty quoted cells.
 */
export const companiesCsv = (companies: readonly DirectorCompanyRow[], isPrivate: boolean) =>
  csv([
    columns,
    ...companies.map((company) => [
      company.id,
      nameOf(company),
      company.subscription_status,
      company.active_seats,
      company.price_per_seat_year,
      company.invoice_year_est,
      emailOf(company, isPrivate),
      company.stripe_customer_id,
      company.stripe_subscription_id,
    ]),
  ]);
