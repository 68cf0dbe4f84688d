/** The little that the workers use of their surroundings; the page's own types know nothing of them. */

interface LastingEvent extends Event {
  waitUntil(work: Promise<unknown>): void;
}

interface RequestEvent extends LastingEvent {
  request: Request;
  respondWith(response: Promise<Response>): void;
}

interface Worker {
  location: Location;
  clients: { claim(): Promise<void> };
  skipWaiting(): Promise<void>;
  addEventListener(type: 'install' | 'activate', listener: (event: LastingEvent) => void): void;
  addEventListener(type: 'fetch', listener: (event: RequestEvent) => void): void;
}

export const worker = self as unknown as Worker;

/** A new version takes over at once, open pages included. */
export function takeOver({ before, after }: { before?: () => Promise<unknown>; after?: () => Promise<unknown> } = {}) {
  worker.addEventListener('install', (event) => event.waitUntil(Promise.all([before?.(), worker.skipWaiting()])));
  worker.addEventListener('activate', (event) =>
    event.waitUntil(Promise.resolve(after?.()).then(() => worker.clients.claim())),
  );
}
