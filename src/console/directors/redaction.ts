/*
 * Turns a stored set-up record into the labelled texts that the operator console puts on screen.
 * redacted replaces missing sections with empty ones, then sends most single values through one
 * rule that depends on privacy mode. Addresses are joined and insurance amounts reformatted by
 * helpers first. Team members' names and emails are withheld in both modes. The record itself is
 * left unchanged.
 */
import { asText } from '../../runtime/text.ts';

/** What the operators may see of a company's set-up record. */

type Texts<Name extends string> = Partial<Record<Name, string | number | null>>;

/**
 * Each section and each value in it may be missing or null, so readers need a fallback at both
 * levels.
 */
export interface OnboardingDataRecord {
  logo_path?: string;
  company_info?: Texts<
    'companyReg' | 'industryType' | 'addressLine1' | 'addressLine2' | 'county' | 'country' | 'postCode'
  >;
  team_members?: Texts<'name' | 'email' | 'mobile' | 'role'>[];
  financial_details?: Texts<
    'bankName' | 'accountHolder' | 'sortCode' | 'accountNumber' | 'accountsEmail' | 'vatNumber'
  >;
  insurance?: Texts<'provider' | 'publicLiability' | 'employersLiability'>;
  employees?: unknown[];
  clients?: unknown[];
  subcontractors?: unknown[];
}

const [basePrice, pricePerUser] = [149, 10];

export function redacted(record: OnboardingDataRecord, isPrivate: boolean) {
  const [company, money, insurance] = [
    record.company_info ?? {},
    record.financial_details ?? {},
    record.insurance ?? {},
  ];
  // A present value reads 'redacted' in privacy mode and as itself otherwise. The fallback for an
  // absent one is worked out per call, so a caller that passes its own, as the address does, gets
  // it in both modes.
  const shown = (value: unknown, absent = isPrivate ? '' : 'N/A') =>
    asText(value) ? (isPrivate ? 'redacted' : asText(value)) : absent;
  // The last four characters show in both modes: 87654321 becomes ****4321.
  const accountNumber = asText(money.accountNumber);
  const team = (record.team_members ?? []).map(({ mobile, role }) => ({
    name: 'redacted',
    email: '',
    mobile: asText(mobile) ? 'redacted' : 'N/A',
    role: asText(role),
  }));
  // The base price covers the first member, and the floor of 0 keeps an empty team from lowering
  // it: no members cost 149, three cost 149 + 20 = 169.
  const additional = Math.max(0, team.length - 1);
  return {
    company: {
      'Company Reg:': shown(company.companyReg),
      'Industry:': shown(company.industryType),
      'Address:': shown(addressOf(company), 'N/A'),
    },
    team,
    cost: `Monthly Cost: £${basePrice} base + (£${pricePerUser} × ${additional} additional users) = £${basePrice + pricePerUser * additional}/month`,
    financial: {
      'Bank:': shown(money.bankName),
      'Account Holder:': shown(money.accountHolder),
      'Sort Code:': shown(money.sortCode),
      'Account Number:': accountNumber ? `****${accountNumber.slice(-4)}` : 'N/A',
      'Accounts Email:': 'redacted',
      'VAT Number:': shown(money.vatNumber, 'Not provided'),
    },
    insurance: {
      'Provider:': shown(insurance.provider),
      'Public Liability:': coverOf(insurance.publicLiability),
      'Employers Liability:': coverOf(insurance.employersLiability),
    },
    imported: {
      'Employees:': record.employees?.length ?? 0,
      'Clients:': record.clients?.length ?? 0,
      'Subcontractors:': record.subcontractors?.length ?? 0,
    },
  };
}

function addressOf({
  addressLine1,
  addressLine2,
  county,
  country,
  postCode,
}: NonNullable<OnboardingDataRecord['company_info']>) {
  // Empty parts are dropped before joining, so no stray separators appear: '1 Mill Lane', Kent and
  // ME1 1AA give '1 Mill Lane, Kent, ME1 1AA'. With no parts at all the result is empty, which
  // redacted shows as 'N/A'.
  const joined = (parts: unknown[], by: string) => parts.map(asText).filter(Boolean).join(by);
  return joined([joined([addressLine1, addressLine2], ' '), county, joined([country, postCode], ' ')], ', ');
}

/** The set-up wizard keeps an amount as it was typed: "10,000,000". */
function coverOf(amount: unknown) {
  // Pound signs, commas and spaces would make Number give NaN. Text that still is no number, empty
  // text and zero all end as 'N/A'.
  const pounds = Number(asText(amount).replace(/[£,\s]/g, ''));
  return pounds ? `£${pounds.toLocaleString()}` : 'N/A';
}
