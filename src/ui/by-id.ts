/** An element that the page is known to have. */
export function byId<T extends HTMLElement = HTMLElement>(id: string): T {
  const element = document.getElementById(id);
  if (!element) throw new Error(`The page has no element "#${id}"`);
  return element as T;
}

export const input = (id: string) => byId<HTMLInputElement>(id);

/** What a field holds, without the blanks around it. */
export const typed = (id: string) => input(id).value.trim();

/** Writes a text into its place, if the page has that place. A reply may lack any of its fields. */
export function write(id: string, text: string | number | undefined) {
  const place = document.getElementById(id);
  if (place) place.textContent = String(text ?? '—');
}
