/** Reading the fields of records: they come from several systems, and any of them may be missing. */

export const asText = (value: unknown) => String(value ?? '').trim();

/** The first of the names under which a text may have come, or empty text. */
export const firstText = (...values: unknown[]) => values.map(asText).find(Boolean) ?? '';
