/** A built file's name changes with its content. */
const isBuilt = (address: string) => address.startsWith('/_astro/');

/**
 * Keeps pages for the time without a signal, together with the scripts and styles that they load: without them they
 * would open and do nothing. The running worker reads the same cache, so nothing is stored before all has arrived,
 * and no page before its scripts. Rejects when anything is missing.
 */
export async function keep(cacheName: string, addresses: readonly string[]) {
  const arrived = await gather(addresses);
  const cache = await caches.open(cacheName);
  const store = (isDue: (address: string) => boolean) =>
    Promise.all([...arrived].map(([address, response]) => isDue(address) && cache.put(address, response)));
  await store(isBuilt);
  await store((address) => !isBuilt(address));
  const outdated = (await cache.keys()).filter(({ url }) => !arrived.has(addressOf(new URL(url))));
  await Promise.all(outdated.map((request) => cache.delete(request)));
}

async function gather(addresses: readonly string[]) {
  const asked = new Set<string>();
  const arrived = new Map<string, Response>();
  async function get(address: string) {
    if (asked.has(address)) return;
    asked.add(address);
    const response = await fetchWhole(address, 'reload');
    arrived.set(address, response);
    await Promise.all((await filesNamedIn(response)).map(get));
  }
  await Promise.all(addresses.map(get));
  return arrived;
}

async function fetchWhole(address: string, cache?: RequestCache) {
  const response = await fetch(address, { cache });
  if (!response.ok) throw new Error(`${address} answered ${response.status}`);
  await response.clone().blob();
  return response;
}

const patienceForWeakSignal = 4000;

/** The network's answer if it comes in time and is of use, else the one kept under `address`. */
export async function freshOrKept(cacheName: string, request: Request, address: string) {
  const keptAt = (file: string) => caches.match(file, { cacheName, ignoreVary: true });
  const kept = await keptAt(address);
  if (!kept) return fetch(request);
  if (isBuilt(address)) return kept;

  async function fresh() {
    const response = await fetch(request);
    if (response.status >= 500) throw new Error(`${address} answered ${response.status}`);
    // The page of a newer build is of no use without its scripts.
    const files = (await filesNamedIn(response)).filter(isBuilt);
    await Promise.all(files.map(async (file) => (await keptAt(file)) ?? fetchWhole(file)));
    return response;
  }
  const tooLate = new Promise<Response>((resolve) => setTimeout(resolve, patienceForWeakSignal, kept));
  return Promise.race([fresh().catch(() => kept), tooLate]);
}

const links = /<(?:script|link)\b[^>]*?\b(?:src|href)="([^"]+\.(?:js|css|svg|json))"/g;
const imports = /\b(?:from|import)\s*\(?\s*["'`]([^"'`]+\.js)["'`]/g;

const addressOf = ({ pathname, search }: URL) => pathname + search;

async function filesNamedIn(response: Response) {
  const type = response.headers.get('Content-Type') ?? '';
  if (!/html|javascript/.test(type)) return [];
  const { origin } = new URL(response.url);
  return [...(await response.clone().text()).matchAll(type.includes('html') ? links : imports)]
    .map(([, file = '']) => new URL(file, response.url))
    .filter((file) => file.origin === origin)
    .map(addressOf);
}
