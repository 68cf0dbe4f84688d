import type { Keepable } from './definition.ts';
import { controlsIn, type Entries, entriesOf, fillIn } from './entries.ts';

interface KeptRows {
  lastNumber: number;
  rows: { number: number; entries: Entries }[];
}

export const numberOfRow = (inside: Element) => Number(inside.closest('tr')!.dataset.number);

export function removeRow(inside: Element) {
  const table = inside.closest<HTMLElement>('[data-rows]')!;
  inside.closest('tr')!.remove();
  table.querySelector<HTMLElement>('[data-do="addRow"]')!.focus({ preventScroll: true });
  table.dispatchEvent(new Event('change', { bubbles: true }));
}

/** The page is built with the first row; each further one is a copy of it as it was then. */
export function growingTable(root: HTMLElement): Keepable<KeptRows> & { add(): HTMLElement } {
  const body = root.querySelector('tbody')!;
  const blank = body.rows[0]!.cloneNode(true);
  let lastNumber = 1;

  function numberRow(row: HTMLElement, number: number) {
    row.dataset.number = String(number);
    for (const place of row.querySelectorAll('.rowNumber')) place.textContent = String(number);
    row.querySelector(`[name="${root.dataset.hintsNumber}"]`)?.setAttribute('placeholder', String(number));
    return row;
  }
  const append = (number: number) => body.appendChild(numberRow(blank.cloneNode(true) as HTMLElement, number));

  numberRow(body.rows[0]!, 1);
  return {
    add: () => append(++lastNumber),
    read: () => ({
      lastNumber,
      rows: [...body.rows].map((row) => ({ number: numberOfRow(row), entries: entriesOf(controlsIn(row)) })),
    }),
    restore(kept) {
      body.replaceChildren();
      for (const { number, entries } of kept.rows) fillIn(controlsIn(append(number)), entries);
      lastNumber = kept.lastNumber;
    },
  };
}
