import { keep } from '../../../workers/keep.ts';
import { takeOver, worker } from '../../../workers/worker.ts';

/** Highways jobs live on the device and are done at the roadside: their screens open without a signal. */

const cacheName = 'brontavel-highways';
const screens = ['highways-home', 'mobile-works-jobs', 'job', 'ao-dashboard', 'Completed%20packs%20list'];
const patienceForWeakSignal = 4000;

takeOver({
  before: async () => {
    const cache = await caches.open(cacheName);
    const kept = new Set<string>();
    await Promise.all(screens.map((screen) => keep(cache, `/subcontractor/highways/${screen}`, kept)));
    const outdated = (await cache.keys()).filter(({ url }) => !kept.has(new URL(url).pathname));
    await Promise.all(outdated.map((request) => cache.delete(request)));
  },
});

worker.addEventListener('fetch', (event) => {
  const { origin, pathname } = new URL(event.request.url);
  const isOfScreens = /^\/(subcontractor\/highways|_astro|js|images)\//.test(pathname);
  if (event.request.method === 'GET' && origin === worker.location.origin && isOfScreens) {
    event.respondWith(freshOrKept(event.request, pathname));
  }
});

async function freshOrKept(request: Request, path: string) {
  const kept = await caches.match(path, { cacheName, ignoreVary: true });
  if (!kept) return fetch(request);
  // A built file's name changes with its content.
  if (path.startsWith('/_astro/')) return kept;
  const tooLate = new Promise<Response>((resolve) => setTimeout(resolve, patienceForWeakSignal, kept));
  return Promise.race([fetch(request).catch(() => kept), tooLate]);
}
