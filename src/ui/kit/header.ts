import { write } from '../by-id.ts';
import { ensureDrawer } from './drawer.ts';

export function setHeader({ title = '', subtitle = '' } = {}) {
  write('bvPageTitle', title);
  write('bvPageSub', subtitle);
}

/** On a narrow screen the side navigation slides in over the page; a touch beside it closes it again. */
export function initMobileNav() {
  const button = document.getElementById('bvHamburger');
  if (!button) return;
  ensureDrawer();
  button.setAttribute('aria-expanded', 'false');
  button.addEventListener('click', () => {
    const isOpen = document.documentElement.classList.toggle('bv-mobileNavOpen');
    button.setAttribute('aria-expanded', String(isOpen));
  });
}
