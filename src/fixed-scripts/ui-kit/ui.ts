import { closeDrawer, ensureDrawer, openDrawer } from '../../ui/kit/drawer.ts';
import { initMobileNav, setHeader } from '../../ui/kit/header.ts';
import { apiBase, kitFetch } from '../../ui/kit/request.ts';
import { initGlobalSearch } from '../../ui/kit/search.ts';
import { toast } from '../../ui/toast.ts';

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

// The page's own script ran before this one and may have put members of its own here.
window.BV = Object.assign(window.BV ?? {}, kit);
