import { freshOrKept, keep } from '../../../workers/keep.ts';
import { takeOver, worker } from '../../../workers/worker.ts';

/** Highways jobs live on the device and are done at the roadside: their screens open without a signal. */

const cacheName = 'brontavel-highways';
const screens = [
  'highways-home',
  'mobile-works-jobs',
  'job',
  'ao-dashboard',
  'packs',
  'standards',
  'Completed%20packs%20list',
].map((screen) => `/subcontractor/highways/${screen}`);

takeOver({ before: () => keep(cacheName, screens) });

worker.addEventListener('fetch', (event) => {
  const { origin, pathname } = new URL(event.request.url);
  const isOfScreens = /^\/(subcontractor\/highways|_astro|js|images)\//.test(pathname);
  if (event.request.method === 'GET' && origin === worker.location.origin && isOfScreens) {
    event.respondWith(freshOrKept(cacheName, event.request, pathname));
  }
});
