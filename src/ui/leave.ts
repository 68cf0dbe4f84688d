/**
 * Opens the page, after a moment in which a message can be read.
 * Never resolves, so that a busy button stays busy until the page is gone.
 */
export function leaveFor(address: string, ms = 0): Promise<never> {
  setTimeout(() => location.assign(address), ms);
  // Whoever comes back by the browser's own button finds the page as new, not with its button still busy.
  addEventListener('pageshow', ({ persisted }) => persisted && location.reload());
  return new Promise(() => {});
}
