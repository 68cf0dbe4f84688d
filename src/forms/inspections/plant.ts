import { utcDay } from '../../ui/dates.ts';
import type { BoundGrid } from '../blocks/grid.ts';
import { signature } from '../blocks/signature.ts';
import { statement } from '../common.ts';
import { autoTimeLine } from '../engine/dates.ts';
import type { DateDefault, FormPage, Gate, Section } from '../engine/definition.ts';

/** What the check sheets for machines have in common. */

export const STATUS_OPTIONS = [
  ['', '-'],
  ['OK', 'OK'],
  ['NA', 'N/A'],
  ['DEFECT', 'DEFECT'],
] as const;

export const DAYS = ['Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat', 'Sun'].map((label) => ({
  key: label.toLowerCase(),
  label,
}));

export const statusColumn = [{ key: 'status', label: 'Status' }];

export const plantSignature = (status = 'sigStatus', hint?: string) =>
  signature({ name: 'signature_base64', label: 'Signature', surface: 'sigPad', status, hint });

export const declaration = (signatureStatus?: string): Section => ({
  heading: 'Declaration',
  aside: 'Confirmation + signature',
  parts: [statement, { name: 'inspected_by', label: 'Inspected by', required: true }, plantSignature(signatureStatus)],
});

/** The day can be changed; the time under it says when the sheet was begun. */
export const inspectedToday: DateDefault[] = [
  { field: 'inspection_date', value: utcDay },
  { field: 'timeStampMini', value: autoTimeLine },
];

export const gridOf = (page: FormPage, name: string) => page.block<BoundGrid>(name);

/** The answers of these grids under the names of their cells: "daily_0_mon", "check_4_status". */
export const statusesOf = (page: FormPage, ...grids: string[]) =>
  Object.fromEntries(
    grids.flatMap((grid) =>
      gridOf(page, grid)
        .collect()
        .flatMap(({ cells }, item) =>
          Object.entries(cells).map(([column, answer]) => [`${grid}_${item}_${column}`, answer]),
        ),
    ),
  );

/** Whoever signs calls the machine fit. After another fleet number, the answers that stood there are gone. */
export const anyChecked = (...grids: string[]): Gate => ({
  when: (page) => !Object.values(statusesOf(page, ...grids)).some(Boolean),
  confirm: 'No check is answered. Submit all the same?',
});

export const notesOf = (page: FormPage, ...grids: string[]) =>
  Object.fromEntries(
    grids.flatMap((grid) =>
      gridOf(page, grid)
        .collect()
        .map(({ notes }, item) => [`${grid}_${item}_notes`, notes]),
    ),
  );

export const anyDefectsSelected = (page: FormPage, ...grids: string[]) =>
  grids.some((grid) => gridOf(page, grid).has('DEFECT'));

/** Asks for the description of a defect in its own field. */
export function askToDescribe(page: FormPage, question: string) {
  const field = page.field('defects_desc');
  if (field.value.trim()) return;
  field.value = question;
  field.dataset.question = question;
}

/** A question that stands there alone describes no defect: it goes with the last one. */
export function takeBackQuestion(page: FormPage, ...grids: string[]) {
  const field = page.field('defects_desc');
  if (field.value === field.dataset.question && !anyDefectsSelected(page, ...grids)) field.value = '';
}

export const isBlank = (name: string) => (page: FormPage) => !page.text(name);
