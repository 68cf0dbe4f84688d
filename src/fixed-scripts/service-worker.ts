import { freshOrKept, keep } from '../workers/keep.ts';
import { takeOver, worker } from '../workers/worker.ts';

/** Opens the digital forms page without a signal: what it keeps is answered from the cache, the rest by the network. */

const cacheName = 'brontavel-forms-v1';
const keptAddresses = ['/', '/forms-digital', '/admin.css', '/images/logo.png'];
/** Every screen loads this, and those that come from the network need the settings of their own deployment. */
const settings = '/js/runtime-config.js';

takeOver({ before: () => keep(cacheName, keptAddresses) });

worker.addEventListener('fetch', (event) => {
  const { request } = event;
  if (request.method !== 'GET') return;
  event.respondWith(
    request.url === worker.location.origin + settings
      ? freshOrKept(cacheName, request, settings)
      : caches.match(request, { cacheName }).then((kept) => kept ?? fetch(request)),
  );
});
