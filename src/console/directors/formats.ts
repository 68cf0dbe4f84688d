import { asText } from '../../runtime/text.ts';

/** How the operator console writes figures, addresses and files. */

const isMissing = (value: unknown) => value === undefined || value === null || value === '';

export function moneyGBP(pounds: unknown): string {
  const amount = Number(pounds);
  if (isMissing(pounds) || !Number.isFinite(amount)) return '—';
  return `£${amount.toLocaleString(undefined, { maximumFractionDigits: 0 })}`;
}

export function bytesToGB(bytes: unknown): string {
  const amount = Number(bytes);
  return Number.isFinite(amount) && amount > 0 ? `${(amount / 1024 ** 3).toFixed(2)} GB` : '0 GB';
}

/** For showing the console to others: "anna.lee@northgate.co.uk" becomes "a***e@n***e.co.uk". */
export function maskEmail(email: unknown): string {
  const address = asText(email);
  if (!address) return '';
  const at = address.indexOf('@');
  if (at < 1) return 'redacted';
  const [name, ...ending] = address.slice(at + 1).split('.');
  return `${masked(address.slice(0, at))}@${[masked(name || 'domain'), ...ending].join('.')}`;
}

const masked = (word: string) => (word.length <= 2 ? `${word[0]}*` : `${word[0]}***${word.at(-1)}`);

/** A spreadsheet would run a text that begins like a formula; company names come from public registration. */
const harmless = (value: unknown) =>
  typeof value === 'string' && /^[=+\-@\t\r]/.test(value) ? `'${value}` : String(value ?? '');

export const csv = (rows: readonly (readonly unknown[])[]) =>
  rows.map((row) => row.map((cell) => `"${harmless(cell).replaceAll('"', '""')}"`).join(',')).join('\n');
