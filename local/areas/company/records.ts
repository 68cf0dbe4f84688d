import type {
  CompanyBranding,
  CompanyDataExtract,
  CompanyDetails,
  FilingSettings,
  FinancialDetails,
  Insurance,
  NotificationPreferences,
} from '../../../src/company/records.ts';
import type { TeamMember } from '../../../src/people/records.ts';
import { asText } from '../../../src/runtime/text.ts';
import { refuse } from '../../area.ts';
import { randomHex } from '../../random.ts';
import type { Letterhead } from '../../paper.ts';
import { kind, type Reach } from '../../store.ts';
import { companyNameOf } from '../people/records.ts';
import { sitesOf } from '../sites/records.ts';

/** What the set-up wizard saved, in the shape that the operator console reads. One for each company. */
export interface SetupRecord extends CompanyDataExtract {
  company_id: string;
  /** Names the record to the operators without naming its company. */
  filename: string;
  saved_at: string;
  logo_path?: string;
  company_info: CompanyDetails;
  team_members: TeamMember[];
  financial_details: FinancialDetails;
  insurance: Insurance;
  next_contract_number: string;
}

export const setupRecords = kind<SetupRecord>('company_setup_records');

export const brandings = kind<CompanyBranding>('company_brandings');

interface Preferences {
  logo_path?: string;
  job_number_start?: string;
  filing?: FilingSettings;
  notifications?: NotificationPreferences;
}

const preferences = kind<Preferences>('company_preferences');

export const preferencesOf = (reach: Reach): Preferences => preferences(reach).first({}) ?? {};

export function changePreferences(reach: Reach, changes: Preferences) {
  const kept = preferences(reach).first({});
  if (kept) preferences(reach).change(kept.id, changes);
  else preferences(reach).add(changes);
}

/** The logo of the profile, else that of the documents. A picture element can load it: it needs no token. */
export const logoPathOf = (reach: Reach) =>
  preferencesOf(reach).logo_path ?? brandings(reach).first({})?.logo_url ?? undefined;

export interface KeptFile {
  name: string;
  type: string;
  /** Base64. */
  content: string;
}

export const keptFile = async (file: File): Promise<KeptFile> => ({
  name: file.name,
  type: file.type,
  content: Buffer.from(await file.arrayBuffer()).toString('base64'),
});

export const logos = kind<KeptFile & { key: string }>('company_logos');

/** Gives the picture's path, which nobody can guess. */
export function addLogo(reach: Reach, picture: KeptFile) {
  const key = randomHex(12);
  logos(reach).add({ ...picture, key });
  return `/api/company/logo/${key}`;
}

/** What stands at the head of the company's documents: its branding, else the name under which it registered. */
export function letterheadOf(reach: Reach): Letterhead {
  const { company_name, logo_url } = brandings(reach).first({}) ?? {};
  const logo = logos(reach).first(({ key }) => Boolean(logo_url?.endsWith(`/${key}`)));
  return {
    company: company_name || companyNameOf(reach),
    logo: logo && `data:${logo.type};base64,${logo.content}`,
  };
}

export async function logoIn(file: unknown) {
  if (!(file instanceof File) || file.size === 0) throw refuse(400, 'No logo was sent');
  if (!file.type.startsWith('image/')) throw refuse(400, 'A logo has to be a picture');
  if (file.size > 5 * 1024 * 1024) throw refuse(413, 'Logo must be less than 5MB');
  return keptFile(file);
}

/** A job number also names the site's folder, so it may hold nothing that means something in a path. */
export function jobNumberStartIn(typed: unknown) {
  const start = asText(typed);
  if (/^([a-z\d][a-z\d -]{0,22})?\d$/i.test(start)) return start;
  throw refuse(400, 'A job number is made of letters, digits and hyphens and ends in a digit, such as 2025-001');
}

/** The first number of the company's series that no site has. Without a series the sites' own numbers count on. */
export function nextJobNumber(reach: Reach) {
  const newest = sitesOf.everywhere(reach.store).all().at(-1)?.id ?? 0;
  const start = preferencesOf(reach).job_number_start ?? `${reach.company.slice(0, 2)}-${1001 + newest}`;
  const [, prefix = '', digits = ''] = /^(.*?)(\d+)$/.exec(start) ?? [];
  const taken = new Set(
    sitesOf(reach)
      .all()
      .map(({ site_id }) => site_id),
  );
  for (let number = BigInt(digits); ; number++) {
    const candidate = prefix + String(number).padStart(digits.length, '0');
    if (!taken.has(candidate)) return candidate;
  }
}

export interface Questionnaire {
  received_at: string;
  answers: Record<string, string>;
  files: (KeptFile & { field: string })[];
}

export const questionnaires = kind<Questionnaire>('company_questionnaires');
