/** Reading the fields of records: they come from several systems, and any of them may be missing. */

export const asText = (value: unknown) => String(value ?? '').trim();

/** The first of the names under which a text may have come, or empty text. */
export const firstText = (...values: unknown[]) => values.map(asText).find(Boolean) ?? '';

/** The fields of a reply, whatever came. */
export const asRecord = (value: unknown) =>
  (typeof value === 'object' && value !== null ? value : {}) as Record<string, unknown>;

export function safeNumber(value: unknown, fallback: unknown = 0): number {
  return [value, fallback].map(Number).find(Number.isFinite) ?? 0;
}

/** The entries of a list, whatever came. */
export const safeArray = <T = unknown>(value: unknown): T[] => (Array.isArray(value) ? value : []);

/** Undefined for a text that is no JSON. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/**
 * The backend writes `null` where it has nothing. In a reply that has passed through here such a field is simply
 * absent, as the types say and as default values expect, and a list of records has no gaps.
 */
export function withoutNulls(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value;
  const fields = value as Record<string, unknown>;
  for (const name in fields) fields[name] = withoutNulls(fields[name]) ?? undefined;
  // In a list of figures or texts, the place may count.
  const isListOfRecords =
    Array.isArray(value) && value.every((entry) => entry === undefined || typeof entry === 'object');
  return isListOfRecords ? value.filter((entry) => entry !== undefined) : value;
}

/** "1 photo", "3 photos". */
export const counted = (count: number, thing: string) => `${count} ${thing}${count === 1 ? '' : 's'}`;
