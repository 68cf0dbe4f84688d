/*
 * Packs files into a zip archive held in memory. Each entry is deflated and written behind its own
 * header, and a directory at the end lists the entries again with the place where each one starts.
 * The running offset ties the two together, so it must count the very bytes put out.
 */
import { crc32, deflateRawSync } from 'node:zlib';

export interface ZipEntry {
  path: string;
  content: Uint8Array;
  changed: Date;
}

const [version, namesAreUtf8, deflated] = [20, 0x800, 8];

/** Numbers of two and four bytes, as the format writes them. */
const short = (value: number) => Buffer.of(value & 0xff, value >>> 8);
const long = (value: number) => Buffer.concat([short(value & 0xffff), short(value >>> 16)]);

export function makeZip(entries: readonly ZipEntry[]): Uint8Array {
  const files: Buffer[] = [];
  const directory: Buffer[] = [];
  let offset = 0;
  for (const { path, content, changed } of entries) {
    const [name, packed] = [Buffer.from(path), deflateRawSync(content)];
    // Seconds are halved to fit: 13:45:31 becomes 13 × 2048 + 45 × 32 + 15 = 28079.
    const time = (changed.getHours() << 11) | (changed.getMinutes() << 5) | (changed.getSeconds() >> 1);
    const day = ((changed.getFullYear() - 1980) << 9) | ((changed.getMonth() + 1) << 5) | changed.getDate();
    const facts = Buffer.concat([
      ...[version, namesAreUtf8, deflated, time, day].map(short),
      ...[crc32(content), packed.length, content.length].map(long),
      ...[name.length, 0].map(short),
    ]);
    const file = Buffer.concat([long(0x04034b50), facts, name, packed]);
    const noAttributes = Buffer.alloc(10);
    // The offset must still be the start of this file's header here, so it grows afterwards.
    directory.push(Buffer.concat([long(0x02014b50), short(version), facts, noAttributes, long(offset), name]));
    files.push(file);
    offset += file.length;
  }
  const listed = Buffer.concat(directory);
  const counts = [0, 0, entries.length, entries.length].map(short);
  return Buffer.concat([...files, listed, long(0x06054b50), ...counts, long(listed.length), long(offset), short(0)]);
}
