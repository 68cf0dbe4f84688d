/**
 * Keeps a page for the time without a signal, together with the scripts and styles that it loads: without them it
 * would open and do nothing. Rejects when anything is missing.
 */
export async function keep(cache: Cache, address: string, kept = new Set<string>()): Promise<void> {
  if (kept.has(address)) return;
  kept.add(address);
  const response = await fetch(address, { cache: 'reload' });
  if (!response.ok) throw new Error(`${address} answered ${response.status}`);
  await cache.put(address, response.clone());
  const type = response.headers.get('Content-Type') ?? '';
  const files = /html|javascript/.test(type) ? filesNamedIn(await response.text(), type, response.url) : [];
  await Promise.all(files.map((file) => keep(cache, file, kept)));
}

const links = /<(?:script|link)\b[^>]*?\b(?:src|href)="([^"]+\.(?:js|css|svg|json))"/g;
const imports = /\b(?:from|import)\s*\(?\s*["'`]([^"'`]+\.js)["'`]/g;

function filesNamedIn(text: string, type: string, address: string) {
  const { origin } = new URL(address);
  return [...text.matchAll(type.includes('html') ? links : imports)]
    .map(([, file = '']) => new URL(file, address))
    .filter((file) => file.origin === origin)
    .map((file) => file.pathname + file.search);
}
