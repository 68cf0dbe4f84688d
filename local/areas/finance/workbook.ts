import { inflateRawSync } from 'node:zlib';

/** The cells of an XLSX workbook's first sheet, as text. A date stays the number of days that the sheet keeps. */
export function sheetRows(workbook: Buffer): string[][] {
  const parts = partsOf(workbook);
  const shared = [...(parts.get('xl/sharedStrings.xml')?.() ?? '').matchAll(/<si>(.*?)<\/si>/gs)].map(([, item = '']) =>
    textOf(item),
  );
  const sheet = parts.get('xl/worksheets/sheet1.xml')?.() ?? '';
  return [...sheet.matchAll(/<row\b[^>]*(?<!\/)>(.*?)<\/row>/gs)].map(([, row = '']) => {
    const cells: string[] = [];
    for (const [, attributes = '', content = ''] of row.matchAll(/<c\b([^>]*)(?<!\/)>(.*?)<\/c>/gs)) {
      const value = textOf(content);
      cells[columnOf(attributes) ?? cells.length] = attributes.includes('t="s"')
        ? (shared[Number(value)] ?? '')
        : value;
    }
    return Array.from(cells, (cell = '') => cell.trim());
  });
}

/** Empty cells are left out of a row: "C7" says where one stands. */
function columnOf(attributes: string) {
  const letters = /\br="([A-Z]{1,3})\d/.exec(attributes)?.[1];
  return letters ? [...letters].reduce((column, letter) => column * 26 + letter.charCodeAt(0) - 64, 0) - 1 : undefined;
}

const entities: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" };

const textOf = (markup: string) =>
  [...markup.matchAll(/<[tv](?: [^>]*)?>([^<]*)/g)]
    .map(([, text]) => text)
    .join('')
    .replace(/&(\w+);/g, (whole, name: string) => entities[name] ?? whole);

/** A workbook is a ZIP archive; its directory stands at the end. */
function partsOf(zip: Buffer) {
  const parts = new Map<string, () => string>();
  let entry = zip.readUInt32LE(zip.lastIndexOf('PK\x05\x06') + 16);
  while (zip.readUInt32LE(entry) === 0x02014b50) {
    const [isPacked, size, header] = [
      zip.readUInt16LE(entry + 10) !== 0,
      zip.readUInt32LE(entry + 20),
      zip.readUInt32LE(entry + 42),
    ];
    const nameEnd = entry + 46 + zip.readUInt16LE(entry + 28);
    parts.set(zip.toString('utf8', entry + 46, nameEnd), () => {
      const start = header + 30 + zip.readUInt16LE(header + 26) + zip.readUInt16LE(header + 28);
      const content = zip.subarray(start, start + size);
      return String(isPacked ? inflateRawSync(content, { maxOutputLength: 50_000_000 }) : content);
    });
    entry = nameEnd + zip.readUInt16LE(entry + 30) + zip.readUInt16LE(entry + 32);
  }
  return parts;
}
