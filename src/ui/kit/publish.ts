import { closeDrawer, ensureDrawer, openDrawer } from './drawer.ts';
import { initMobileNav, setHeader } from './header.ts';
import { apiBase, kitFetch } from './request.ts';
import { initGlobalSearch } from './search.ts';
import { toast } from '../toast.ts';

const kit = {
  apiBase,
  apiFetch: kitFetch,
  toast,
  ensureDrawer,
  openDrawer,
  closeDrawer,
  setHeader,
  initMobileNav,
  initGlobalSearch,
};

declare global {
  interface Window {
    BV?: Partial<typeof kit>;
  }
}

/** The page's own script may have put members of its own there. */
export const publishKit = () => void (window.BV = Object.assign(window.BV ?? {}, kit));
