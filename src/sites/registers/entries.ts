import { asText, firstText } from '../../runtime/text.ts';
import { badge, type Tone } from '../../ui/badge.ts';
import { type Column } from '../../ui/table.ts';

/** How the entries of all registers are put into words. */

const tones: Record<string, Tone> = {
  ACTIVE: 'good',
  ISSUED: 'good',
  CLOSED: 'bad',
  SUPERSEDED: 'bad',
  CANCELLED: 'bad',
  EXPIRED: 'bad',
};

export const statusText = (status: unknown, missing = 'DRAFT') => asText(status).toUpperCase() || missing;

export const statusBadge = (status: string) => badge(status, tones[status]);

/** The first value that says something, else a dash. */
export const firstOf = (...values: unknown[]) => firstText(...values) || '—';

/** The label of a code such as NEAR_MISS; other texts are shown in capitals, as codes without their underscores. */
export function kindLabel(kind: unknown, labels: Readonly<Record<string, string>>, missing: string) {
  const code = asText(kind).toUpperCase();
  if (!code) return missing;
  return labels[code] ?? code.replaceAll('_', ' ');
}

const severityTones: Record<string, Tone> = { high: 'bad', medium: 'warn' };

export const severityColumn: Column<{ severity?: string }> = {
  heading: 'Severity',
  cell: ({ severity }) => (asText(severity) ? badge(severity, severityTones[asText(severity).toLowerCase()]) : '—'),
};
