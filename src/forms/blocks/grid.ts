import type { Block, BoundBlock } from '../engine/definition.ts';
import { bindEvidence, type Evidence } from './evidence.ts';

/** Checks down the side, days or one status across. Each cell is a tick or a choice. */
export interface GridBlock extends Block<GridRow[]> {
  kind: 'grid';
  /** What stands above the checks. */
  heading: string;
  items: readonly string[];
  columns: readonly { key: string; label: string }[];
  /** Value and shown text of each choice, the empty one first. Without it a cell is a tick. */
  options?: readonly (readonly [value: string, text: string])[];
  notes?: { label: string; placeholder: string };
  evidence?: string;
}

export interface GridRow extends Partial<Evidence> {
  item: string;
  /** By column key: true or false for a tick, else the chosen value. */
  cells: Record<string, string | boolean>;
  /** As typed. */
  notes: string;
}

export interface BoundGrid extends BoundBlock<GridRow[]> {
  /** Answers all checks that are in sight: on a phone, those of one day. */
  setAll(value: string): void;
  has(value: string): boolean;
  /** Changes what stands above a column. */
  head(key: string, text: string): void;
}

type Cell = HTMLInputElement | HTMLSelectElement;

export const grid = (options: Omit<GridBlock, 'kind' | 'bind'>): GridBlock => ({
  kind: 'grid',
  ...options,
  bind(root, page): BoundGrid {
    const rows = [...root.querySelectorAll<HTMLElement>('[data-item]')].map((element) => ({
      cells: [...element.querySelectorAll<Cell>('[data-cell]')],
      notes: element.querySelector<HTMLInputElement>('[data-notes]'),
      evidence: options.evidence ? bindEvidence(element.querySelector('.evidence')!, page) : undefined,
    }));
    const choices = rows.flatMap(({ cells }) => cells);
    const showTodaysColumn = showOneColumn(root, options.columns);
    const showAnswers = bindQuickAnswers(root);
    const showToday = () => {
      showTodaysColumn();
      showAnswers();
    };
    const openers = root.querySelectorAll<HTMLButtonElement>('.more button');
    for (const opener of openers) opener.addEventListener('click', () => (opener.ariaExpanded = 'true'));
    return {
      collect: () =>
        rows.map(({ cells, notes, evidence }, index) => ({
          item: options.items[index]!,
          cells: Object.fromEntries(cells.map((cell) => [cell.dataset.cell!, valueOf(cell)])),
          notes: notes?.value ?? '',
          ...evidence?.collect(),
        })),
      showToday,
      reset() {
        rows.forEach(({ evidence }) => evidence?.reset());
        showToday();
        for (const opener of openers) opener.ariaExpanded = 'false';
      },
      settled: () => Promise.all(rows.map(({ evidence }) => evidence?.settled?.())),
      setAll(value) {
        const isOneColumn = Boolean(root.querySelector('.columns')?.getClientRects().length);
        for (const cell of choices) if (!isOneColumn || !cell.closest('[data-aside]')) cell.value = value;
        showAnswers();
        root.dispatchEvent(new Event('input', { bubbles: true }));
      },
      has: (value) => choices.some((cell) => valueOf(cell) === value),
      head: (key, text) => {
        for (const heading of root.querySelectorAll(`[data-head="${key}"]`)) heading.textContent = text;
        bringChosenColumnIntoView(root);
      },
    };
  },
});

const valueOf = (cell: Cell) => (cell.type === 'checkbox' ? (cell as HTMLInputElement).checked : cell.value);

/** A phone has room for one column at a time; it starts with today's. */
function showOneColumn(root: HTMLElement, columns: GridBlock['columns']) {
  const show = (key: string) => {
    for (const cell of root.querySelectorAll('[data-column]')) {
      cell.toggleAttribute('data-aside', (cell as HTMLElement).dataset.column !== key);
    }
    for (const choice of root.querySelectorAll<HTMLInputElement>('.columns input')) {
      choice.checked = choice.value === key;
    }
    bringChosenColumnIntoView(root);
  };
  const picker = root.querySelector('.columns');
  picker?.addEventListener('change', ({ target }) => show((target as HTMLInputElement).value));
  // To look at another day is no entry.
  picker?.addEventListener('input', (event) => event.stopPropagation());
  const showTodays = () => {
    const today = ['sun', 'mon', 'tue', 'wed', 'thu', 'fri', 'sat'][new Date().getDay()];
    show((columns.find(({ key }) => key.toLowerCase() === today) ?? columns[0]!).key);
  };
  showTodays();
  return showTodays;
}

/** A phone's large buttons answer for the column that it shows. The answers themselves stay in the table's choices. */
function bindQuickAnswers(root: HTMLElement) {
  const buttons = [...root.querySelectorAll<HTMLButtonElement>('.quick button')];
  const choiceOf = (button: HTMLButtonElement) =>
    button.closest('tr')!.querySelector<HTMLSelectElement>('.cell:not([data-aside]) select')!;
  const show = () => {
    for (const button of buttons) button.ariaPressed = String(choiceOf(button).value === button.dataset.answer);
  };
  for (const button of buttons) {
    button.addEventListener('click', () => {
      const choice = choiceOf(button);
      // A second press takes the answer back.
      choice.value = choice.value === button.dataset.answer ? '' : button.dataset.answer!;
      for (const type of ['input', 'change']) choice.dispatchEvent(new Event(type, { bubbles: true }));
    });
  }
  root.addEventListener('change', show);
  return show;
}

/** Moves only the row of columns, never the page. */
function bringChosenColumnIntoView(root: HTMLElement) {
  const column = root.querySelector('.columns :checked')?.parentElement;
  if (!column) return;
  const bar = column.parentElement!;
  bar.scrollLeft = column.offsetLeft - (bar.clientWidth - column.clientWidth) / 2;
}
