import boldLetters from 'dejavu-fonts-ttf/ttf/DejaVuSans-Bold.ttf?url';
import letters from 'dejavu-fonts-ttf/ttf/DejaVuSans.ttf?url';
import { jsPDF } from 'jspdf';
import { fetchFile } from '../../ui/files.ts';
import { addLetters, needsLetters, printable } from '../../ui/pdf-letters.ts';
import { fileToDataURL } from '../../ui/pictures.ts';

/** Sets a document's blocks as text on A4 pages, in points, so that it can be searched and no line is cut by a page's end. */

const [margin, indentStep] = [20, 16];
const headingSizes: Record<string, number> = { H1: 18, H2: 14, H3: 12, H4: 11, H5: 11, H6: 11 };
const blocks = /^(H\d|P|DIV|SECTION|ARTICLE|BLOCKQUOTE|PRE|UL|OL|LI|TABLE|THEAD|TBODY|TFOOT|TR|HR)$/;

/** For these alone nobody should have to wait for a font. */
const lookalikes: Record<string, string> = { '≤': '<=', '≥': '>=', '→': '->', '−': '-', '\t': ' ' };
const plain = (text: string) => text.normalize().replace(/[≤≥→−\t]/g, (sign) => lookalikes[sign]!);

const fontFile = async (address: string) =>
  (await fileToDataURL(await fetchFile(address, { token: null }))).split(',')[1]!;

async function fontFor(pdf: jsPDF, text: string) {
  if (!needsLetters(text)) return 'helvetica';
  const [normal, bold] = await Promise.all([fontFile(letters), fontFile(boldLetters)]);
  return addLetters(pdf, { normal, bold });
}

const wordsOf = (node: Node): string =>
  node.nodeName === 'BR' ? '\n' : (node.nodeValue?.replace(/\s+/g, ' ') ?? [...node.childNodes].map(wordsOf).join(''));

function markerOf(item: Element) {
  const list = item.parentElement;
  return list instanceof HTMLOListElement ? `${list.start + [...list.children].indexOf(item)}. ` : '• ';
}

/** `tellLost` hears of signs that no font at hand has: "?" stands in their place. */
export async function pagesOf(content: Node, tellLost: () => unknown): Promise<Blob> {
  const pdf = new jsPDF({ unit: 'pt', format: 'a4', orientation: 'portrait' });
  const font = await fontFor(pdf, plain(content.textContent ?? ''));
  const [right, bottom] = [pdf.internal.pageSize.getWidth() - margin, pdf.internal.pageSize.getHeight() - margin];
  let top = margin;

  function makeRoom(height: number) {
    if (top + height <= bottom) return;
    pdf.addPage();
    top = margin;
  }

  function writeRow(cells: readonly string[], left: number, headingSize?: number) {
    const size = headingSize ?? 10.5;
    const width = (right - left) / cells.length;
    pdf.setFont(font, headingSize ? 'bold' : 'normal').setFontSize(size);
    const columns: string[][] = cells.map((cell) =>
      pdf.splitTextToSize(printable(pdf, plain(cell.trim()), tellLost), width - 6),
    );
    // A heading stays with the line that follows it.
    if (headingSize) makeRoom(size * 5);
    if (headingSize && top > margin) top += size * 0.7;
    for (let line = 0; columns.some((lines) => line < lines.length); line++) {
      makeRoom(size * 1.35);
      columns.forEach((lines, column) => pdf.text(lines[line] ?? '', left + column * width, top, { baseline: 'top' }));
      top += size * 1.35;
    }
    top += 4;
  }

  function writeTableRow(row: HTMLTableRowElement, left: number) {
    writeRow([...row.cells].map(wordsOf), left, row.querySelector('td') ? undefined : 10.5);
    pdf.setDrawColor(190).line(left, top - 3, right, top - 3);
  }

  /** Gives the marker back while no words have taken it: a list item may begin with a paragraph of its own. */
  function writeBlock(block: Node, left: number, marker = ''): string {
    let words = '';
    const endLine = () => {
      if (words.trim()) {
        writeRow([marker + words.trim()], left, headingSizes[block.nodeName]);
        marker = '';
      }
      words = '';
    };
    for (const node of block.childNodes) {
      if (!blocks.test(node.nodeName)) {
        words += block.nodeName === 'PRE' ? node.textContent : wordsOf(node);
        continue;
      }
      endLine();
      if (node instanceof HTMLTableRowElement) writeTableRow(node, left);
      else if (node instanceof HTMLLIElement) writeBlock(node, left + indentStep, markerOf(node));
      else marker = writeBlock(node, left, marker);
    }
    endLine();
    return marker;
  }

  writeBlock(content, margin);
  return pdf.output('blob');
}
