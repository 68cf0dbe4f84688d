import { asText } from '../../runtime/text.ts';

/** How the operator console writes figures, addresses and files. */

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
