/*
 * Publishes one resolved base under three window globals before wrapping requests;
 * `__BRONTAVEL_API_BASE__` alone keeps a truthy value already there.
 */
import { resolveOlderBase } from './base.ts';
import { wrapOlderRequests } from './wrapper.ts';

export function configureOlderScreen(options: { knowsNativeShell: boolean }) {
  const base = resolveOlderBase(options.knowsNativeShell);
  window.BRONTAVEL_API = base;
  window.RUNTIME_CONFIG ??= {};
  window.RUNTIME_CONFIG.apiBase = base;
  window.__BRONTAVEL_API_BASE__ ||= base;
  wrapOlderRequests();
}
