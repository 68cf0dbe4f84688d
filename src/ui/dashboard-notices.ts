/** The places of `components/DashboardNotices.astro`, where a home screen says what it could not load. */

export function showErrorBanner(message: string) {
  const banner = document.getElementById('bvDashError');
  if (!banner) return;
  banner.hidden = false;
  write(banner, message);
}

export function hideErrorBanner() {
  const banner = document.getElementById('bvDashError');
  if (!banner) return;
  banner.hidden = true;
  write(banner, '');
}

function write(banner: HTMLElement, message: string) {
  const place = banner.querySelector('[data-bv-error-msg]');
  if (place) place.textContent = message;
}

export function showAccessDenied() {
  const panel = document.getElementById('bvAccessDenied');
  if (!panel) return showErrorBanner('Access denied. You do not have permission to view this data.');
  panel.hidden = false;
  const main = document.getElementById('bvDashMain');
  if (main) main.hidden = true;
}
