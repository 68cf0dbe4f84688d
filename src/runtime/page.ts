/** Where the page runs: from the web site, in the phone app, on a developer's machine, or straight from a file. */

interface NativeShell {
  isNativePlatform?: () => boolean;
}

declare global {
  interface Window {
    /** Set by the phone app that carries these pages. */
    BrontavelShell?: NativeShell;
  }
}

/** The phone app serves its pages under this scheme, or from "localhost". */
const shellScheme = 'brontavel:';

export function isNativeShell(page: Window = window): boolean {
  try {
    if (page.location.protocol === shellScheme) return true;
    const shell = page.BrontavelShell;
    if (!shell) return false;
    return shell.isNativePlatform ? Boolean(shell.isNativePlatform()) : true;
  } catch {
    return false;
  }
}

export const isLocalHost = (host: string) => ['localhost', '127.0.0.1'].includes(host.toLowerCase());

/** The phone app's own origin is "localhost" too, and is no developer's machine. */
export const isLocalDevelopment = (page: Window = window) =>
  isLocalHost(page.location.hostname) && !isNativeShell(page);

/** A parameter of the page's address, or empty text. */
export const inAddress = (name: string) => new URLSearchParams(location.search).get(name)?.trim() ?? '';

/** For a script with an address of its own, which a page may load in its head. */
export function whenParsed(start: () => void) {
  if (document.readyState === 'loading') document.addEventListener('DOMContentLoaded', start);
  else start();
}
