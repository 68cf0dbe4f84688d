import { expect, test } from 'vitest';
import { csvRows } from './reading.ts';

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
