import { freshOrKept, keep } from '../workers/keep.ts';
import { takeOver, worker } from '../workers/worker.ts';

/** Opens the digital forms page without a signal. With one it comes from the network, as its latest build. */

const cacheName = 'brontavel-forms-v1';
const keptAddresses = ['/', '/forms-digital', '/admin.css', '/images/logo.png'];

takeOver({ before: () => keep(cacheName, keptAddresses) });

worker.addEventListener('fetch', (event) => {
  const { origin, pathname, search } = new URL(event.request.url);
  if (event.request.method !== 'GET' || origin !== worker.location.origin) return;
  event.respondWith(freshOrKept(cacheName, event.request, pathname + search));
});
