/**
 * After going back, a browser fills the fields once more when the page's scripts have run: with what was left in them,
 * maybe by the phone's former user. Fields that a page fills by itself get its own values back, unless somebody has
 * typed in them since.
 */
export function dropFormerEntries(fields: Iterable<HTMLInputElement>) {
  const untouched = new Map([...fields].map((field) => [field, field.value]));
  for (const field of untouched.keys()) field.addEventListener('input', () => untouched.delete(field), { once: true });
  const fillAgain = () => untouched.forEach((value, field) => (field.value = value));
  addEventListener('pageshow', fillAgain, { once: true });
}
