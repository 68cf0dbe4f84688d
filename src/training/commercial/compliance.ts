import { asText, firstText } from '../../runtime/text.ts';
import { isDayOnly } from '../../ui/dates.ts';
import { toldApart } from '../../ui/site-chooser.ts';
import { type ExpiryStatus, expiryStatus } from '../expiry.ts';
import type { TrainingRecord } from '../records.ts';

/** Every operative against the certificates that a client asks for. */

export const CERTS = [
  { key: 'CSCS', heading: 'CSCS', keyword: 'cscs' },
  { key: 'CPCS', heading: 'CPCS', keyword: 'cpcs' },
  { key: 'NPORS', heading: 'NPORS', keyword: 'npors' },
  { key: 'SMSTS', heading: 'SMSTS', keyword: 'smsts' },
  { key: 'SSSTS', heading: 'SSSTS', keyword: 'sssts' },
  { key: 'FIRST_AID', heading: 'First Aid', keyword: 'first' },
  { key: 'ASBESTOS', heading: 'Asbestos', keyword: 'asbestos' },
  { key: 'MANUAL', heading: 'Manual', label: 'Manual Handling', keyword: 'manual' },
  { key: 'FIRE', heading: 'Fire', keyword: 'fire' },
  { key: 'IPAF', heading: 'IPAF', keyword: 'ipaf' },
];

export interface Operative {
  key: string;
  name: string;
  company: string;
  site_id: string;
  site_name: string;
  cells: Record<string, ExpiryStatus>;
  overall: Exclude<ExpiryStatus, 'na'>;
}

const rank = { good: 3, warn: 2, bad: 1, na: 0 };
const alphabetically = new Intl.Collator('en-GB', { sensitivity: 'base' }).compare;

export const cellOf = ({ cells }: Operative, certificate: string) => cells[certificate] ?? 'na';

function certificateOf(record: TrainingRecord) {
  const text = firstText(record.awarding_body, record.record_type, record.doc_type).toLowerCase();
  return CERTS.find(({ keyword }) => text.includes(keyword))?.key;
}

/** A missing certificate counts as much as an expired one. */
function overallOf(operative: Operative) {
  const lowest = Math.min(...CERTS.map(({ key }) => rank[cellOf(operative, key)]));
  if (lowest === rank.good) return 'good';
  return lowest === rank.warn ? 'warn' : 'bad';
}

export function compute(records: readonly TrainingRecord[], today = new Date()): Operative[] {
  const operatives = new Map<string, Operative>();
  // Ten thousand records share a few hundred dates, and reading a date is the slowest step.
  const statusOn = new Map<string, ExpiryStatus>();
  for (const record of records) {
    const id = firstText(record.operative_id, record.op_id, record.opId);
    const name = firstText(record.operative_name, record.name);
    const key = id ? `id:${id}` : `name:${name.toLowerCase()}`;
    const operative = operatives.get(key) ?? {
      key,
      name: name || 'Unknown',
      company: '',
      site_id: '',
      site_name: '',
      cells: {},
      overall: 'bad',
    };
    operatives.set(key, operative);
    operative.company ||= firstText(record.company_name, record.company_id, record.subcontractor);
    operative.site_id ||= asText(record.site_id);
    operative.site_name ||= asText(record.site_name);

    const certificate = certificateOf(record);
    const expiry = firstText(record.plant_expiry, record.expiry, record.expires_at, record.expiry_date);
    const status = statusOn.get(expiry) ?? (isDayOnly(expiry) ? expiryStatus(expiry, today) : 'na');
    statusOn.set(expiry, status);
    if (certificate && rank[status] > rank[cellOf(operative, certificate)]) operative.cells[certificate] = status;
  }
  return [...operatives.values()]
    .map((operative): Operative => ({ ...operative, overall: overallOf(operative) }))
    .sort((one, other) => alphabetically(one.name, other.name));
}

export type Filters = Record<'search' | 'company' | 'status' | 'site' | 'certificate', string>;

export function matching(operatives: readonly Operative[], { search, company, status, site, certificate }: Filters) {
  const wanted = search.trim().toLowerCase();
  return operatives.filter(
    (operative) =>
      operative.name.toLowerCase().includes(wanted) &&
      (!company || operative.company === company) &&
      (!status || operative.overall === status) &&
      (!site || operative.site_id === site || operative.site_name === site) &&
      (!certificate || cellOf(operative, certificate) !== 'na'),
  );
}

export function sitesIn(records: readonly TrainingRecord[]) {
  const sites = new Map<string, { name: string; number: unknown }>();
  for (const { site_id, site_name } of records) {
    const value = firstText(site_id, site_name);
    if (value && !sites.has(value)) sites.set(value, { name: firstText(site_name, site_id), number: site_id });
  }
  const labels = toldApart([...sites.values()]);
  return [...sites.keys()]
    .map((value, position) => ({ value, label: labels[position]! }))
    .sort((one, other) => alphabetically(one.label, other.label));
}

export const companiesIn = (operatives: readonly Operative[]) =>
  [...new Set(operatives.map(({ company }) => company).filter(Boolean))]
    .sort(alphabetically)
    .map((value) => ({ value, label: value }));
