import { expect, test } from 'vitest';
import type { Field, Part, QualityForm } from './definition.ts';
import { ncrNumber } from './members/non-conformance.ts';
import { inDays, inOneYear } from './parts.ts';

const modules = import.meta.glob<Record<string, QualityForm>>('./members/*.ts', { eager: true });
const forms = Object.values(modules).flatMap((exported) => Object.values(exported).filter(({ sections }) => sections));

function fieldsOf(part: Part): readonly Field[] {
  if (part.kind === 'group') return part.fields;
  if (part.kind === 'table') return part.rows.flat().filter((cell) => typeof cell !== 'string');
  return part.kind === undefined ? [part] : [];
}

const partsOf = ({ sections }: QualityForm) => sections.flatMap(({ parts }) => parts);

// Names follow from labels, and two fields of one name would share one entry in the kept record.
test.each(forms)('no two fields of $code have the same name', (form) => {
  const tables = partsOf(form).flatMap((part) => (part.kind === 'rows' ? [part.fields] : []));
  for (const fields of [partsOf(form).flatMap(fieldsOf), ...tables]) {
    const names = fields.map(({ name }) => name);
    expect(names).toEqual([...new Set(names)]);
  }
});

test('prefilled dates count calendar days across a leap day', () => {
  expect(inOneYear(new Date(2028, 1, 29))).toBe('2029-03-01');
  expect(inDays(365)(new Date(2027, 11, 19, 23, 30))).toBe('2028-12-18');
});

test("a report's number has four digits and is never 9999", () => {
  expect([0.0007001, 0.9999999].map((chance) => ncrNumber(new Date(2026, 5), chance))).toEqual([
    'NCR-2026-0007',
    'NCR-2026-9998',
  ]);
});
