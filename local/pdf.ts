/*
 * Lays out a titled document of sections on A4 pages and returns the bytes of the PDF. Text goes
 * through writeRow, which wraps it, starts new pages and moves a shared vertical position down, so
 * the order of calls is the order on paper. Page numbers come last, since their total is known
 * only when all rows are written.
 */
import { readFileSync } from 'node:fs';
import { jsPDF } from 'jspdf';
import { addLetters, needsLetters, printable } from '../src/ui/pdf-letters.ts';
import type { Letterhead } from './paper.ts';

/** A plain A4 document, for every request that a real backend answers with a PDF. */

export interface PdfDocument {
  letterhead?: Letterhead;
  title: string;
  subtitle?: string;
  sections: readonly PdfSection[];
}

export interface PdfSection {
  heading?: string;
  paragraphs?: readonly string[];
  /** The first row holds the headings. */
  table?: readonly (readonly string[])[];
}

/**
 * In millimetres. 18 + 174 leaves another 18 at the right of a page 210 wide, and text ends at 277
 * to keep clear of the page number at 287.
 */
const [margin, width, bottom] = [18, 174, 277];

const fontFile = (name: string) =>
  readFileSync(new URL(import.meta.resolve(`dejavu-fonts-ttf/ttf/${name}.ttf`)), 'base64');

/**
 * Font files are read only when the text needs them. The letterhead is reduced to the company's
 * name, so that a logo's long data URL is not searched too.
 */
const fontFor = (pdf: jsPDF, document: PdfDocument) =>
  needsLetters(JSON.stringify({ ...document, letterhead: document.letterhead?.company }))
    ? addLetters(pdf, { normal: fontFile('DejaVuSans'), bold: fontFile('DejaVuSans-Bold') })
    : 'helvetica';

/** At the right of the first line. Gives its height: none where the picture is of a kind that no PDF holds. */
function drawLogo(pdf: jsPDF, logo: string) {
  try {
    const picture = pdf.getImageProperties(logo);
    // Fits the picture into 50 by 14 and keeps its proportions: 200 by 100 is scaled by 0.14 to 28
    // by 14. Smaller pictures are enlarged.
    const scale = Math.min(50 / picture.width, 14 / picture.height);
    const [across, down] = [picture.width * scale, picture.height * scale];
    pdf.addImage(logo, margin + width - across, margin, across, down);
    return down;
  } catch {
    return 0;
  }
}

export function makePdf(document: PdfDocument): Uint8Array<ArrayBuffer> {
  const { letterhead, title, subtitle, sections } = document;
  const pdf = new jsPDF({ unit: 'mm', format: 'a4' });
  const font = fontFor(pdf, document);
  let top = margin;
  let hasLost = false;

  // Writes cells side by side in equal columns. The position is that of the last baseline, so it
  // moves before each line is drawn.
  const writeRow = (cells: readonly string[], size: number, style: 'normal' | 'bold') => {
    pdf.setFont(font, style).setFontSize(size);
    const column = width / cells.length;
    const lineHeight = size * 0.46;
    const columns: string[][] = cells.map((cell) =>
      pdf.splitTextToSize(
        printable(pdf, cell, () => (hasLost = true)),
        column - 2,
      ),
    );
    // Runs to the end of the longest cell, with shorter ones giving empty text. The page is
    // checked for each line, so a long row can continue overleaf.
    for (let line = 0; columns.some((lines) => line < lines.length); line++) {
      if (top + lineHeight > bottom) {
        pdf.addPage();
        top = margin;
      }
      top += lineHeight;
      columns.forEach((lines, position) => pdf.text(lines[line] ?? '', margin + position * column, top));
    }
    top += 2;
  };

  if (letterhead) {
    const logoEnd = margin + (letterhead.logo ? drawLogo(pdf, letterhead.logo) : 0);
    // The empty second cell confines the name to the left half, clear of the logo.
    writeRow([letterhead.company, ''], 11, 'bold');
    // Whichever reaches lower, name or logo, decides where the title starts.
    top = Math.max(top, logoEnd + 2);
  }
  writeRow([title], 18, 'bold');
  if (subtitle) writeRow([subtitle], 10, 'normal');
  for (const { heading, paragraphs = [], table = [] } of sections) {
    top += 3;
    if (heading) writeRow([heading], 13, 'bold');
    for (const paragraph of paragraphs) writeRow([paragraph], 10.5, 'normal');
    for (const [position, row] of table.entries()) {
      writeRow(row, 9, position === 0 ? 'bold' : 'normal');
      pdf.setDrawColor(190).line(margin, top, margin + width, top);
    }
  }

  // Has to follow the sections, because any cell written before may have set the flag.
  if (hasLost)
    writeRow(['“?” stands for signs that this file cannot show. Print the screen to have them all.'], 9, 'bold');

  const pages = pdf.getNumberOfPages();
  for (let page = 1; page <= pages; page++) {
    pdf.setPage(page).setFont(font, 'normal').setFontSize(8);
    pdf.text(`Page ${page} of ${pages}`, margin + width, 287, { align: 'right' });
  }
  return new Uint8Array(pdf.output('arraybuffer'));
}
