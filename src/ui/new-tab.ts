/** An address from a reply or a record may be anything, a script too. This says whether a link or frame may have it. */
export const isWebAddress = (address: unknown): address is string =>
  /^(https?:\/\/|\/(?![/\\]))/i.test(String(address));

/** Opens a page of ours or of others in a new tab that cannot reach this one, nor learn its address. */
export function openInNewTab(address: string) {
  const { protocol } = new URL(address, location.href);
  if (protocol === 'https:' || protocol === 'http:') window.open(address, '_blank', 'noopener,noreferrer');
}

/**
 * For an address that has to be asked for first. A browser opens a tab while a press is being answered, not when the
 * answer has come over a weak signal.
 */
export async function openWhenKnown(ask: () => Promise<string>) {
  const tab = window.open('', '_blank');
  if (tab) {
    tab.opener = null;
    tab.document.body.textContent = 'Loading…';
  }
  try {
    const address = await ask();
    if (!isWebAddress(address)) throw new Error('No address came that can be opened.');
    if (tab) tab.location.replace(new URL(address, location.href));
    else openInNewTab(address);
  } catch (error) {
    tab?.close();
    throw error;
  }
}
