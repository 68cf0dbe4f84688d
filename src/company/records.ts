/*
 * Holds the shapes in which company data travels between pages and backend, with a few constants
 * and one check beside them. Rows read out of imported files, the company's details, its finances
 * and its insurance have interfaces of their own, and the set-up record joins them by extension or
 * nesting. Shapes with optional fields describe data that may arrive incomplete, so code that
 * reads them has to allow for absent values.
 */
import type { TeamMember } from '../people/records.ts';

/** What a company says about itself: at set-up, in its profile and on its documents. */

export interface ImportedEmployee {
  name: string;
  phone: string;
  email: string;
  role: string;
}

export interface ImportedClient {
  company: string;
  contact: string;
  phone: string;
  email: string;
}

export interface ImportedSubcontractor extends ImportedClient {
  trade: string;
}

export interface CompanyDataExtract {
  employees: ImportedEmployee[];
  clients: ImportedClient[];
  subcontractors: ImportedSubcontractor[];
}

export interface InsuranceExtract {
  success?: boolean;
  provider?: string;
  /**
   * A reading may give the amount as a number or as text; formatCurrency turns either into text
   * with commas for the form.
   */
  public_liability?: number | string;
  employers_liability?: number | string;
  start_date?: string;
  expiry_date?: string;
}

export interface CompanyDetails {
  companyReg: string;
  addressLine1: string;
  addressLine2: string;
  county: string;
  country: string;
  postCode: string;
  industryType: string;
}

export interface FinancialDetails {
  accountsEmail: string;
  vatNumber: string;
}

/** Cover amounts travel as they were typed: "10,000,000". */
export interface Insurance {
  provider: string;
  publicLiability: string;
  employersLiability: string;
}

/**
 * The three imported lists and the address fields lie at the top level of this record, while
 * finances and insurance stay nested.
 */
export interface CompanySetupData extends CompanyDetails, CompanyDataExtract {
  nextJobNumber: string;
  nextContractNumber: string;
  teamMembers: TeamMember[];
  financialDetails: FinancialDetails;
  insurance: Insurance;
}

export interface CompanyProfile {
  company_id?: string;
  company_info?: Partial<CompanyDetails> & { companyName?: string; company_id?: string };
  /** Below the backend base. */
  logo_path?: string;
  team_members?: Partial<TeamMember>[];
  team_count?: number;
  financial_details?: Partial<FinancialDetails>;
}

/**
 * `as const` keeps the literal names, from which CompanyBranding takes its text fields: a name
 * added here becomes a required string there.
 */
export const brandingTexts = [
  'company_name',
  'trading_name',
  'company_number',
  'vat_number',
  'address_line1',
  'address_line2',
  'city',
  'postcode',
  'phone',
  'email',
  'website',
] as const;

export const defaultColours = { primary_color: '#ff7b00', secondary_color: '#0066cc' };

export interface CompanyBranding extends Record<(typeof brandingTexts)[number], string> {
  company_id: string;
  logo_url: string | null;
  primary_color: string;
  secondary_color: string;
  certifications: string[];
  accreditations: string[];
}

export interface FilingSettings {
  cloud_provider: string;
  local_folder: string;
  template_folder: string;
}

export interface NotificationPreferences {
  notify_email: boolean;
  notify_sms: boolean;
  notify_in_app: boolean;
  sms_number: string;
}

export interface CompanyMeRecord extends Partial<NotificationPreferences> {
  id?: string | number;
  name?: string;
  email?: string;
  num_sites?: number;
  num_operatives?: number;
}

/**
 * Takes exactly six hex digits after the #, in capitals or not: '#FF7B00' passes, '#f70' and 'red'
 * do not. A value that passes counts as a string for the compiler from then on.
 */
export const isColour = (value: unknown): value is string => typeof value === 'string' && /^#[\da-f]{6}$/i.test(value);

/** The questionnaire's answers with which somebody could take or divert money. */
export const confidentialAnswers = ['utr_number', 'bank_account_name', 'bank_sort_code', 'bank_account_number'];
