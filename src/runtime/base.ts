import { isLocalDevelopment, isLocalHost, isNativeShell } from './page.ts';
import { hosts } from './settings.ts';

/** The backend base: what stands in front of every backend path. Empty text means the page's own origin. */

declare global {
  interface Window {
    BRONTAVEL_API?: string;
    __BRONTAVEL_API_BASE__?: string;
    /** A page that knows better where the backend is may say so. */
    brontavelApiBase?: () => unknown;
    RUNTIME_CONFIG?: { apiBase?: string };
    __BRONTAVEL_CONFIG_VERSION__?: string;
    /** Tells whatever embeds a page that its configuration script has arrived. */
    __BRONTAVEL_RUNTIME_CONFIG_LOADED__?: boolean;
  }
}

export const withoutTrailingSlashes = (text: unknown) => String(text ?? '').replace(/\/+$/, '');

const trimmedBase = (text: unknown) => withoutTrailingSlashes(String(text ?? '').trim());

const servesPagesOnly = (host: string) => {
  const { frontendHostingSuffix, productDomain } = hosts;
  return (
    (frontendHostingSuffix !== '' && host.endsWith(frontendHostingSuffix)) ||
    (productDomain !== '' && (host === productDomain || host.endsWith(`.${productDomain}`)))
  );
};

/** The base that the runtime configuration gives a page; the first source with a value wins. */
export function resolveBase(page: Window = window): string {
  if (page.BRONTAVEL_API?.trim()) return page.BRONTAVEL_API;

  const { protocol, hostname, search, origin } = page.location;
  const host = hostname.toLowerCase();
  const ownOrigin = origin && origin !== 'null' ? withoutTrailingSlashes(origin) : '';
  if (protocol === 'file:') return hosts.defaultBackend;

  if (isLocalDevelopment(page)) {
    const parameters = new URLSearchParams(search);
    const override = trimmedBase(parameters.get('apiBase')) || trimmedBase(parameters.get('api'));
    if (override) return override;
  }
  const preset = trimmedBase(page.__BRONTAVEL_API_BASE__);
  if (preset) return preset;

  if (isLocalHost(host)) return isNativeShell(page) ? hosts.defaultBackend : ownOrigin || hosts.localBackend;
  if (hosts.backendHostingSuffix && host.endsWith(hosts.backendHostingSuffix) && ownOrigin) return ownOrigin;
  if (servesPagesOnly(host)) return hosts.defaultBackend;
  return ownOrigin || hosts.defaultBackend;
}

/** The simpler rule of the older configuration scripts; only the second of them knows the phone app. */
export function resolveOlderBase(knowsNativeShell: boolean, page: Window = window): string {
  const host = page.location.hostname.toLowerCase();
  const inShell = knowsNativeShell && isNativeShell(page);
  const byHost = () => {
    if (inShell || servesPagesOnly(host)) return hosts.defaultBackend;
    return isLocalHost(host) ? hosts.localBackend : '';
  };
  const sources = [
    () => page.BRONTAVEL_API,
    () => page.document.querySelector<HTMLMetaElement>('meta[name="brontavel-api"]')?.content,
    () => storedOverride(page),
    byHost,
  ];
  for (const source of sources) {
    const value = source();
    if (value) return withoutTrailingSlashes(value);
  }
  return '';
}

function storedOverride(page: Window) {
  try {
    return page.localStorage.getItem('BRONTAVEL_API');
  } catch {
    return '';
  }
}

/** The base in force now, as the page's configuration script has left it. */
export const backendBase = () =>
  trimmedBase(window.brontavelApiBase?.()) ||
  trimmedBase(window.BRONTAVEL_API) ||
  trimmedBase(window.RUNTIME_CONFIG?.apiBase) ||
  trimmedBase(window.__BRONTAVEL_API_BASE__);

export function joinUrl(base: string, path: string): string {
  if (!base || /^https?:\/\//i.test(path)) return path;
  return `${withoutTrailingSlashes(base)}${path.startsWith('/') ? '' : '/'}${path}`;
}

export function isCrossOrigin(address: string): boolean {
  try {
    return new URL(address, location.href).origin !== location.origin;
  } catch {
    return false;
  }
}
