import { jsPDF } from 'jspdf';

/** A plain A4 document, for every request that a real backend answers with a PDF. */

export interface PdfDocument {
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

const [margin, width, bottom] = [18, 174, 277];

/** The built-in fonts know Western letters only, and one other sign would garble its whole line. */
const printable = (text: string) => text.replace(/[^\n -~\u00a0-\u00ff€‘’“”•–—…]/gu, '?');

export function makePdf({ title, subtitle, sections }: PdfDocument): Uint8Array<ArrayBuffer> {
  const pdf = new jsPDF({ unit: 'mm', format: 'a4' });
  let top = margin;

  const writeRow = (cells: readonly string[], size: number, style: 'normal' | 'bold') => {
    pdf.setFont('helvetica', style).setFontSize(size);
    const column = width / cells.length;
    const lineHeight = size * 0.46;
    const columns: string[][] = cells.map((cell) => pdf.splitTextToSize(printable(cell), column - 2));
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

  const pages = pdf.getNumberOfPages();
  for (let page = 1; page <= pages; page++) {
    pdf.setPage(page).setFont('helvetica', 'normal').setFontSize(8);
    pdf.text(`Page ${page} of ${pages}`, margin + width, 287, { align: 'right' });
  }
  return new Uint8Array(pdf.output('arraybuffer'));
}
