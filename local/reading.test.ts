import { expect, test } from 'vitest';
import { makePdf } from './pdf.ts';
import { csvRows, readText, textIn } from './reading.ts';

test.each([
  [
    '\uFEFFa,b\r\n"x, ""y""","two\nlines"\r\n',
    [
      ['a', 'b'],
      ['x, "y"', 'two\nlines'],
    ],
  ],
  [
    'a;b\n1,5;\n\n;2',
    [
      ['a', 'b'],
      ['1,5', ''],
      ['', '2'],
    ],
  ],
])('the table %j is read', (text, rows) => expect(csvRows(text)).toEqual(rows));

test('accents and quotation marks survive, also in files from Windows', () => {
  expect(readText(Buffer.from('Kerbs – phase 2'))).toBe('Kerbs – phase 2');
  expect(readText(Buffer.from('Kerbs \x96 phase 2', 'latin1'))).toBe('Kerbs – phase 2');
  expect(textIn('claim.pdf', makePdf({ title: 'Mr O’Neill, José', sections: [] }))).toContain('Mr O’Neill, José');
  expect(textIn('claim.pdf', Buffer.from('%PDF stream\n(O\\222Neill \\(QS\\)) Tj endstream'))).toBe('O’Neill (QS)');
});
