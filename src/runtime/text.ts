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

/** "1 photo", "3 photos". */
export const counted = (count: number, thing: string) => `${count} ${thing}${count === 1 ? '' : 's'}`;
