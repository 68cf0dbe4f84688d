import { asText } from '../runtime/text.ts';

const byteUnits = ['B', 'KB', 'MB', 'GB', 'TB'];

/** "512 B", "1.5 MB". */
export function formatBytes(bytes: unknown): string {
  const amount = Math.max(0, Number(bytes) || 0);
  const power = Math.min(byteUnits.length - 1, Math.floor(Math.log2(Math.max(1, amount)) / 10));
  return `${(amount / 1024 ** power).toFixed(power === 0 ? 0 : 1)} ${byteUnits[power]}`;
}

/** The first letters of the first two words: "Ann Lee" is "AL". */
export const initials = (name: unknown) =>
  asText(name)
    .split(/\s+/, 2)
    .map(([first = '']) => first.toUpperCase())
    .join('');
