/** What the wizard accepts, and how it tidies what is typed. */

export const countries = ['United Kingdom', 'England', 'Scotland', 'Wales', 'Northern Ireland', 'Ireland'];
export const industries = ['General Construction', 'Electrical', 'Plumbing', 'Civil Engineering', 'Groundworks'];
export const teamRoles = [
  'Contracts Manager',
  'Quantity Surveyor',
  'Buyer',
  'Site Manager',
  'Foreman',
  'Health & Safety Manager',
  'Project Manager',
  'Engineer',
  'Supervisor',
  'Employee',
  'Admin',
];

export const warning = (text: string) => `\u26A0\uFE0F ${text}`;

/**
 * Checks the shape only: one @, no blanks, and a dot with text on both sides after it. 'a@b' fails
 * for want of that dot.
 */
export const isEmail = (text: string) => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text);

/** An Irish code has its blank in another place, and another shape. */
const hasUkPostcodes = (country: string) => country !== 'Ireland';

/**
 * ' m1 1 ae' becomes 'M11AE' and then 'M1 1AE', as the last three characters form the second part.
 * Up to four characters, such as 'M11A', stay unsplit. Irish codes are only put in capitals.
 */
export function tidyPostcode(typed: string, country: string) {
  if (!hasUkPostcodes(country)) return typed.toUpperCase();
  const code = typed.toUpperCase().replace(/\s/g, '');
  return code.length > 4 ? `${code.slice(0, -3)} ${code.slice(-3)}` : code;
}

/**
 * The country has no rule of its own: it is read to choose the postcode rule and is never the
 * field of a fault.
 */
type GateField = 'addressLine1' | 'county' | 'postCode' | 'accountsEmail';

/** The first thing that keeps the owner on step 1, with the field where it is put right. */
export function firstFault(valueOf: (field: GateField | 'country') => string) {
  const isPostcode = (text: string) =>
    !hasUkPostcodes(valueOf('country')) || /^[a-z]{1,2}\d{1,2}[a-z]?\s?\d[a-z]{2}$/i.test(text);
  // The order decides which message appears. Each test for presence stands before the test of
  // shape for the same field, so an empty postcode is asked for and not called invalid.
  const rules: [GateField, (text: string) => boolean, string][] = [
    ['addressLine1', Boolean, 'Please enter Address Line 1'],
    ['county', Boolean, 'Please enter County'],
    ['postCode', Boolean, 'Please enter Post Code'],
    ['postCode', isPostcode, 'Please enter a valid UK Post Code (e.g., SW1A 1AA)'],
    ['accountsEmail', Boolean, 'Please enter your Accounts Email'],
    ['accountsEmail', isEmail, 'Please enter a valid email address'],
  ];
  // Trimming makes a value of blanks count as empty, and `find` stops at the first rule that is
  // broken.
  const broken = rules.find(([field, holds]) => !holds(valueOf(field).trim()));
  return broken && { field: broken[0], text: broken[2] };
}

export function logoFault({ type, size }: { type: string; size: number }) {
  if (!/image\/(png|jpe?g)/.test(type)) return 'Please upload a PNG or JPG file';
  return size > 5 * 1024 * 1024 ? 'Logo must be less than 5MB' : undefined;
}

/**
 * A comma goes wherever the digits that follow form whole groups of three: '£5000' becomes
 * '£5,000'. `\B` keeps one from landing before the first digit, as in '999', and text that has its
 * commas already stays as it is.
 */
export const formatCurrency = (value: unknown) => String(value).replace(/\B(?=(\d{3})+(?!\d))/g, ',');
