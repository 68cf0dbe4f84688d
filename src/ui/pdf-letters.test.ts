import { readFileSync } from 'node:fs';
import { jsPDF } from 'jspdf';
import { expect, test } from 'vitest';
import { addLetters, printable } from './pdf-letters.ts';

const fontFile = (name: string) => readFileSync(`node_modules/dejavu-fonts-ttf/ttf/${name}.ttf`, 'base64');
const files = { normal: fontFile('DejaVuSans'), bold: fontFile('DejaVuSans-Bold') };

test.each([
  ['Łukasz Wójcik', 13],
  ['Олександр', 9],
  ['عبد الله', 8],
  ['\u0645\u062d\u0645\u0651\u064e\u062f', 6],
])('a PDF has every sign of "%s"', (name, signs) => {
  const pdf = new jsPDF();
  pdf.setFont(addLetters(pdf, files));
  pdf.text(
    printable(pdf, name, () => expect.unreachable()),
    10,
    10,
  );
  const [, written = ''] = /<(\w+)> Tj/.exec(pdf.output())!;
  expect(written.length / 4).toBeGreaterThanOrEqual(signs);
});
