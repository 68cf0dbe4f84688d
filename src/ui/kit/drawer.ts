import { html, render } from 'lit-html';
import { write } from '../by-id.ts';

/** The one panel at the page's right edge. Its open state is a class on the root element, as is the navigation's. */

const root = document.documentElement;

/** Whoever holds entries in the drawer cancels it, and asks first. */
export const drawerClosingEvent = 'brontavel:drawer-closing';

let opener: Element | null = null;

export function ensureDrawer() {
  if (document.querySelector('.bv-drawer')) return;
  const overlay = document.createElement('div');
  overlay.className = 'bv-drawerOverlay';
  // The second half of a double press that has opened the drawer.
  overlay.addEventListener('click', ({ detail }) => detail > 1 || closeDrawer());

  const drawer = document.createElement('aside');
  drawer.className = 'bv-drawer';
  drawer.tabIndex = -1;
  drawer.setAttribute('role', 'dialog');
  drawer.setAttribute('aria-modal', 'true');
  drawer.setAttribute('aria-labelledby', 'bvDrawerTitle');
  render(
    html`<div class="bv-drawerHeader">
        <div>
          <h2 class="bv-drawerTitle" id="bvDrawerTitle">Details</h2>
          <div class="bv-meta" id="bvDrawerMeta"></div>
        </div>
        <button type="button" class="bv-btn" id="bvDrawerCloseBtn" @click=${closeDrawer}>Close</button>
      </div>
      <div class="bv-drawerBody" id="bvDrawerBody"></div>`,
    drawer,
  );
  document.body.append(overlay, drawer);
  document.addEventListener('keydown', ({ key }) => {
    if (key === 'Escape' && root.matches('.bv-drawerOpen, .bv-mobileNavOpen')) closeDrawer();
  });
}

/** `markup` is shown as it is: whoever builds it escapes each value in it. */
export function openDrawer({ title = '', meta = '', html: markup = '' } = {}) {
  ensureDrawer();
  write('bvDrawerTitle', title || 'Details');
  write('bvDrawerMeta', meta);
  const body = document.getElementById('bvDrawerBody');
  if (body) body.innerHTML = markup;
  if (!root.classList.contains('bv-drawerOpen')) opener = document.activeElement;
  root.classList.add('bv-drawerOpen');
  keepFocusInDrawer(true);
  document.querySelector<HTMLElement>('.bv-drawer')?.focus();
}

export function closeDrawer() {
  const wasOpen = root.classList.contains('bv-drawerOpen');
  if (wasOpen && !dispatchEvent(new Event(drawerClosingEvent, { cancelable: true }))) return;
  root.classList.remove('bv-drawerOpen', 'bv-mobileNavOpen');
  document.getElementById('bvHamburger')?.setAttribute('aria-expanded', 'false');
  if (!wasOpen) return;
  keepFocusInDrawer(false);
  if (opener instanceof HTMLElement) opener.focus();
}

/** What lies under the overlay can be reached neither by touch nor by keyboard. */
function keepFocusInDrawer(isOpen: boolean) {
  for (const part of document.body.children) {
    if (part instanceof HTMLElement && !part.matches('.bv-drawer, .bv-drawerOverlay, .bv-toasts, dialog')) {
      part.inert = isOpen;
    }
  }
}
