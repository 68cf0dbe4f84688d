import { asText } from '../../runtime/text.ts';

/** A stored path, fit to stand at the end of an address. Empty for one that would lead out of its place. */
export function encodedPath(stored: unknown) {
  const segments = asText(stored).split(/[\\/]/);
  const leadsOut = segments[0] === '' || segments.includes('..');
  return leadsOut ? '' : segments.map(encodeURIComponent).join('/');
}
