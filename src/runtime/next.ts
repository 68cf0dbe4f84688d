import { inAddress } from './page.ts';

/** Addresses that come from outside: where to go after signing in, and back to where somebody came from. */

/** The present address as the value of a `next` parameter. */
function buildNextParam(): string {
  try {
    return encodeURIComponent(`${location.pathname || '/'}${location.search}${location.hash}`);
  } catch {
    return '';
  }
}

export const signInAddress = () => {
  const next = buildNextParam();
  return next ? `/login?next=${next}` : '/login';
};

/**
 * The address if it stays on this site, else empty text.
 * Browsers drop tabs and line breaks and read a backslash as a slash, so "/\t/other.example" would leave the site.
 */
export function sameSitePath(address: string | null | undefined, origin = location.origin): string {
  const path = (address ?? '').trim();
  // oxlint-disable-next-line no-control-regex
  if (!path || /[\\\u0000-\u001f\u007f]/.test(path)) return '';
  try {
    const target = new URL(path, origin);
    if (target.origin !== origin || target.pathname.startsWith('//')) return '';
    return `${target.pathname}${target.search}${target.hash}`;
  } catch {
    return '';
  }
}

/** The page to open after signing in: a path of this site other than the sign-in page, unchanged, or empty text. */
export function normalizeSafeNextPath(next: string | null | undefined, origin = location.origin): string {
  const path = (next ?? '').trim();
  if (!path.startsWith('/') || path.startsWith('//') || path.endsWith('/login')) return '';
  return sameSitePath(path, origin) ? path : '';
}

export const parseNextFromQuery = () => inAddress('next');
