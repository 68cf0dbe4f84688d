/** A paper form as data: its tables in the paper's order, with the printed texts and the empty boxes. */
export interface Transcript {
  title: string;
  /** Where they are not those of the other forms. */
  header?: { title: string; subtitle: string; frequency: string };
  /** Its check grid needs the sheet on its side. */
  isLandscape?: true;
  blocks: readonly Block[];
}

export type Block = { heading: string } | { line: string } | Sheet;

export interface Sheet {
  /** The columns' shares of the width. */
  widths: readonly number[];
  head?: readonly Row[];
  rows: readonly Row[];
}

export type Row = readonly (string | Cell)[];

export interface Cell {
  text: string;
  span?: number;
  /** A label names the box beside it; an example shows how to fill it in. */
  is?: 'label' | 'example';
  /** Room to write in. */
  lines?: number;
}

export const label = (text: string, span?: number): Cell => ({ text, span, is: 'label' });
export const example = (text: string, span?: number): Cell => ({ text, span, is: 'example' });
export const across = (span: number, text = '', lines?: number): Cell => ({ text, span, lines });
export const times = <Item>(count: number, item: (number: number) => Item) =>
  Array.from({ length: count }, (_, position) => item(position + 1));
export const empty = (count: number) => times(count, () => '');

/** Labels, each with its box, two to a row. */
export function boxes(...labels: string[]): Sheet {
  const rows = times(Math.ceil(labels.length / 2), (number): Row => {
    const [first, second] = labels.slice(number * 2 - 2);
    return second ? [label(first!), '', label(second), ''] : [label(first!), across(3)];
  });
  return { widths: [2, 3, 2, 3], rows };
}

/** A heading with room to write below it. */
export const room = (heading: string, lines = 4): Sheet => ({
  widths: [1],
  rows: [[label(heading)], [across(1, '', lines)]],
});

export const declaration =
  'I confirm that I have carried out this inspection and that the findings above are a true record.';

export const signOff = (
  words = declaration,
  labels = ['Inspector name', 'Date of inspection', 'Signature'],
): Sheet => ({
  widths: labels.map(() => 1),
  rows: [[across(labels.length, words)], labels.map((text) => label(text)), labels.map(() => across(1, '', 2))],
});

export const comments = (subject: string, worked?: [string, string, string]): Sheet => ({
  widths: [2, 5, 4],
  head: [[label(subject), label('Additional comments'), label('Action taken')]],
  rows: [...(worked ? [worked.map((text) => example(text))] : []), ...times(4, () => empty(3))],
});

interface Grid {
  subject: string;
  columns: number;
  examples: string[];
  /** Rows that take a value for each item, not a yes or no. */
  values?: string[];
  checks: string[];
}

/** A pair of columns for each item inspected, and a blank row after each check. */
export function checkGrid({ subject, columns, examples, values = [], checks }: Grid): Sheet {
  const pairs = (text: (number: number) => string) =>
    times(Math.ceil(columns / 2), (number) => example(text(number), Math.min(2, columns - number * 2 + 2)));
  return {
    widths: [10, ...times(columns, () => 1)],
    head: [
      [label(subject), ...pairs((number) => examples[number - 1] ?? '')],
      [label('Check'), ...times(columns, (number) => label(number % 2 ? 'Yes' : 'No'))],
    ],
    rows: [
      ...values.map((value) => [value, ...pairs(() => '')]),
      ...checks.flatMap((check) => [[check, ...empty(columns)], [across(columns + 1, '', 0)]]),
    ],
  };
}
