import { takeOver, worker } from '../workers/worker.ts';

/** Takes control of the pages and leaves every request to the browser. */
takeOver();
worker.addEventListener('fetch', () => {});
