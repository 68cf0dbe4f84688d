export interface Choice {
  value: string;
  label: string;
}

/**
 * The choices of a list, with the record's own value among them. Without it the browser would show the first choice
 * and saving the record would change it silently.
 */
export function withStored(choices: readonly Choice[], stored: unknown): Choice[] {
  const value = String(stored ?? '');
  const isKnown = !value || choices.some((choice) => choice.value === value);
  return isKnown ? [...choices] : [...choices, { value, label: value }];
}
