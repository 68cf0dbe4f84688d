import { keep } from '../workers/keep.ts';
import { takeOver, worker } from '../workers/worker.ts';

/** Opens the digital forms page without a signal: what it keeps is answered from the cache, the rest by the network. */

const cacheName = 'brontavel-forms-v1';
const keptAddresses = ['/', '/forms-digital', '/admin.css', '/images/logo.png'];

takeOver({
  before: async () => {
    const cache = await caches.open(cacheName);
    await Promise.all(keptAddresses.map((address) => keep(cache, address)));
  },
});

worker.addEventListener('fetch', (event) => {
  if (event.request.method !== 'GET') return;
  event.respondWith(caches.match(event.request, { cacheName }).then((kept) => kept ?? fetch(event.request)));
});
