/** The page's banner for what went wrong with the site itself; empty text takes it away. */
export function showError(text: string) {
  const banner = document.getElementById('errBanner')!;
  banner.textContent = text;
  banner.hidden = !text;
}
