/** An address from a reply or a record may be anything, a script too. This says whether a link or frame may have it. */
export const isWebAddress = (address: unknown): address is string =>
  /^(https?:\/\/|\/(?![/\\]))/i.test(String(address));

/** Opens a page of ours or of others in a new tab that cannot reach this one, nor learn its address. */
export function openInNewTab(address: string) {
  const { protocol } = new URL(address, location.href);
  if (protocol === 'https:' || protocol === 'http:') window.open(address, '_blank', 'noopener,noreferrer');
}
