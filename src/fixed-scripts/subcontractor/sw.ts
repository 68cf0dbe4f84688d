/*
 * Answers the portal's requests by kind: pages come from the network first, static files from the
 * cache first. Backend paths, other origins and anything but GET are left to the browser. All kept
 * answers live in the one cache called cacheName, filled in part by the take-over and in part by
 * fileOnce.
 */
import { takeOver, worker } from '../../workers/worker.ts';

/** Keeps the company portal open through gaps in the signal. Answers of the backend are never kept. */

const cachePrefix = 'brontavel-subcontractor-';
/**
 * The name is the version of all kept files. Changing it starts an empty cache, and the clean-up
 * below removes the former one.
 */
const cacheName = `${cachePrefix}v1-2026-03-01a`;
const dashboard = '/subcontractor/subcontractor-dashboard';
const keptAddresses = [
  dashboard,
  '/subcontractor/shared-responsive.css',
  '/subcontractor/manifest.json',
  '/js/runtime-config.js',
  '/config.js',
  '/config.v2.js',
  '/images/logo.png',
];

const staticFile = /\.(css|m?js|png|jpe?g|webp|gif|svg|ico|woff2?)$/i;

takeOver({
  before: async () => {
    const cache = await caches.open(cacheName);
    // Each address is added separately and failures are let pass, so one missing file does not
    // cost the others their place.
    await Promise.allSettled(keptAddresses.map((address) => cache.add(address)));
  },
  after: async () => {
    const names = await caches.keys();
    // The prefix limits the clean-up to this worker's own caches: "brontavel-highways" belongs to
    // another worker on the same origin and stays.
    const old = names.filter((name) => name.startsWith(cachePrefix) && name !== cacheName);
    await Promise.all(old.map((name) => caches.delete(name))).catch(() => {});
  },
});

worker.addEventListener('fetch', (event) => {
  const { request } = event;
  const { origin, pathname } = new URL(request.url);
  // The slash matters: "/api/jobs" is the backend's, "/apis" is not.
  const isBackend = pathname === '/api' || pathname.startsWith('/api/') || pathname.startsWith('/auth/');
  if (request.method !== 'GET' || isBackend || origin !== worker.location.origin) return;

  if (request.mode === 'navigate' || request.headers.get('Accept')?.includes('text/html')) {
    // Only pages under "/subcontractor/" have an offline answer; for other pages a failed request
    // stays failed.
    event.respondWith(pathname.startsWith('/subcontractor/') ? portalPage(request) : fresh(request));
  } else if (staticFile.test(pathname)) {
    event.respondWith(fileOnce(request));
  }
});

/**
 * "no-store" passes by the browser's HTTP cache, so a page is the server's current one.
 */
const fresh = (request: Request) => fetch(request, { cache: 'no-store' });

/**
 * Falls back only when the request itself fails; a 404 or 500 from the server is passed on. Pages
 * are not stored as they are visited, so the kept dashboard stands in for any portal page that has
 * no entry of its own, and a plain 503 for that.
 */
async function portalPage(request: Request) {
  try {
    return await fresh(request);
  } catch {
    const kept = (await caches.match(request, { cacheName })) ?? (await caches.match(dashboard, { cacheName }));
    return kept ?? new Response('Offline', { status: 503, headers: { 'Content-Type': 'text/plain' } });
  }
}

/**
 * A kept file is returned without asking the network, so a change under the same address shows
 * only after cacheName changes. A failed request becomes an empty 503, which is not ok and
 * therefore never stored.
 */
async function fileOnce(request: Request) {
  const kept = await caches.match(request, { cacheName });
  if (kept) return kept;
  const response = await fetch(request).catch(() => new Response(null, { status: 503 }));
  if (response.ok && !/no-store/i.test(response.headers.get('Cache-Control') ?? '')) {
    // A device without room for the file can still show it.
    await store(request, response.clone()).catch(() => {});
  }
  return response;
}

/**
 * Takes a clone from fileOnce, because storing reads the body and a body can be read only once.
 */
async function store(request: Request, response: Response) {
  const cache = await caches.open(cacheName);
  await cache.put(request, response);
}
