import { asText } from '../runtime/text.ts';

const byteUnits = ['B', 'KB', 'MB', 'GB', 'TB'];

/** "512 B", "1.5 MB". */
export function formatBytes(bytes: unknown): string {
  const amount = Math.max(0, Number(bytes) || 0);
  const power = Math.min(byteUnits.length - 1, Math.floor(Math.log2(Math.max(1, amount)) / 10));
  return `${(amount / 1024 ** power).toFixed(power === 0 ? 0 : 1)} ${byteUnits[power]}`;
}

/** "45s", "12m 5s", "2h 30m". */
export function formatDuration(seconds: number): string {
  const whole = Math.max(0, Math.round(seconds) || 0);
  const [hours, minutes] = [Math.floor(whole / 3600), Math.floor(whole / 60) % 60];
  if (hours > 0) return `${hours}h ${minutes}m`;
  return minutes > 0 ? `${minutes}m ${whole % 60}s` : `${whole}s`;
}

/** The first letters of the first two words: "Ann Lee" is "AL". */
export const initials = (name: unknown) =>
  asText(name)
    .split(/\s+/, 2)
    .map(([first = '']) => first.toUpperCase())
    .join('');
