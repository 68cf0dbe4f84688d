import { readFile, stat } from 'node:fs/promises';
import { extname, resolve, sep } from 'node:path';

/** Serves the built screens: an address without an ending is a page. */

const types: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.txt': 'text/plain; charset=utf-8',
};

/** The join page reads an invitation's token from the end of its own address. */
export const pageFor = (address: string) => address.replace(/^\/join\/[^/?]*(?=$|\?)/, '/join');

export async function screenAt(address: string, folder: string): Promise<Response> {
  // A folder's own page is also known as its index.
  const path = safeDecode(pageFor(new URL(address).pathname)).replace(/\/index$/, '/');
  const candidates = path.endsWith('/') ? [`${path}index.html`, `${path.slice(0, -1)}.html`] : [path, `${path}.html`];
  for (const candidate of candidates) {
    const file = resolve(folder, `.${candidate}`);
    if (file.startsWith(resolve(folder) + sep) && (await isFile(file))) return fileResponse(file, 200);
  }
  return fileResponse(resolve(folder, '404.html'), 404);
}

function safeDecode(path: string) {
  try {
    return decodeURIComponent(path);
  } catch {
    return '/404';
  }
}

const isFile = (path: string) =>
  stat(path).then(
    (found) => found.isFile(),
    () => false,
  );

async function fileResponse(file: string, status: number) {
  // Built scripts and styles carry their content's hash in their names; everything else may change under its name.
  const caching = file.includes(`${sep}_astro${sep}`) ? 'public, max-age=31536000, immutable' : 'no-cache';
  return new Response(await readFile(file), {
    status,
    headers: { 'Content-Type': types[extname(file)] ?? 'application/octet-stream', 'Cache-Control': caching },
  });
}
