import { html, nothing } from 'lit-html';
import { AsyncDirective, directive } from 'lit-html/async-directive.js';
import { ref } from 'lit-html/directives/ref.js';
import { repeat } from 'lit-html/directives/repeat.js';

/** Records as a table at the desk and as a list on the phone, where the first column is each record's headline. */

export interface Column<Row> {
  heading: string;
  cell: (row: Row, position: number) => unknown;
  /** A number keeps to the right. A status needs no heading on the phone. Actions stand last, their heading unseen. */
  is?: 'number' | 'status' | 'actions';
}

export interface Table<Row> {
  /** Says to a screen reader what the rows are. */
  label: string;
  columns: readonly Column<Row>[];
  rows: readonly Row[];
  /** Keeps a row's elements, and with them the focus and a busy button, with their record. Its `id`, if not told. */
  key?: (row: Row) => unknown;
  rowClass?: (row: Row) => string;
  /** Columns that must be compared stay columns on the phone, and scroll. */
  isWide?: boolean;
}

export const rowsAtATime = 50;

interface LongList {
  length: number;
  /** Draws that many of its records, from the first. */
  view: (shown: number) => unknown;
}

/** Thousands of rows at once would stall a phone: more are drawn as the end comes into sight, and all for printing. */
class GrowingList extends AsyncDirective {
  private shown = rowsAtATime;
  private list!: LongList;

  render(list: LongList) {
    // A filter begins anew. Where colleagues have only closed a few records, the place scrolled to stays.
    if (list.length < (this.list?.length ?? 0) * 0.75) this.shown = rowsAtATime;
    this.list = list;
    addEventListener('beforeprint', this.showAll);
    return this.view();
  }

  protected override disconnected() {
    removeEventListener('beforeprint', this.showAll);
    this.end?.disconnect();
  }

  private showAll = () => this.show(Infinity);
  private showMore = () => this.show(this.shown + 2 * rowsAtATime);

  private show(count: number) {
    this.shown = count;
    this.setValue(this.view());
  }

  private end?: IntersectionObserver;
  private watchEnd = (button?: Element) => {
    this.end ??= new IntersectionObserver((seen) => seen.at(-1)?.isIntersecting && this.showMore());
    this.end.disconnect();
    if (button) this.end.observe(button);
  };

  private view() {
    const left = this.list.length - this.shown;
    return html`${this.list.view(this.shown)}
    ${
      left > 0
        ? html`<button type="button" class="bv-btn ghost full" ${ref(this.watchEnd)} @click=${this.showMore}>
            Show more (${left})
          </button>`
        : nothing
    }`;
  }
}

export const growingList = directive(GrowingList);

export const recordTable = <Row>(table: Table<Row>): unknown =>
  growingList({ length: table.rows.length, view: (shown) => tableOf(table, shown) });

export function tableOf<Row>({ label, columns, rows, key = idOf, rowClass, isWide }: Table<Row>, shown: number) {
  const drawn = rows.slice(0, shown);
  const keys = drawn.map(key);
  const canBeTold = !keys.includes(undefined) && new Set(keys).size === keys.length;
  return html`<div
    class="bv-tableWrap"
    tabindex=${isWide ? 0 : nothing}
    role=${isWide ? 'region' : nothing}
    aria-label=${isWide ? label : nothing}
  >
    <table class="bv-table ${isWide ? 'wide' : ''}" aria-label=${label}>
      <thead>
        <tr>
          ${columns.map(
            ({ heading, is }) =>
              html`<th scope="col" class=${is ?? nothing}>
                <span class=${is === 'actions' ? 'bv-visuallyHidden' : nothing}>${heading}</span>
              </th>`,
          )}
        </tr>
      </thead>
      <tbody>
        ${repeat(
          drawn,
          (_, position) => (canBeTold ? keys[position] : position),
          (row, position) =>
            html`<tr class=${rowClass?.(row) || nothing}>
              ${columns.map(({ heading, cell, is }, column) => {
                const isNamed = column > 0 && is !== 'status' && is !== 'actions';
                return html`<td class=${is ?? nothing} data-th=${isNamed ? heading : nothing}>
                  ${cell(row, position)}
                </td>`;
              })}
            </tr>`,
        )}
      </tbody>
    </table>
  </div>`;
}

const idOf = (row: unknown): unknown => (row as { id?: unknown } | null)?.id;

/** A record's first cell: its name, and small print below it. */
export const headline = (name: unknown, smallPrint?: unknown) =>
  html`<b>${name}</b>${smallPrint ? html`<div class="bv-meta">${smallPrint}</div>` : nothing}`;
