import { resolveBase, withoutTrailingSlashes } from '../../runtime/base.ts';
import { wrapRequests } from '../../runtime/wrapper.ts';

/** Runs in the head of nearly every screen, before anything is asked of the backend. Each step stands alone. */

try {
  window.BRONTAVEL_API = resolveBase();
} catch {
  // Without a base, requests go to the page's own origin.
}
window.RUNTIME_CONFIG ??= {};
window.RUNTIME_CONFIG.apiBase ||= withoutTrailingSlashes(window.BRONTAVEL_API);
wrapRequests();
window.__BRONTAVEL_RUNTIME_CONFIG_LOADED__ = true;
