import { readStored, removeStored, writeStored } from '../../runtime/stored.ts';
import { byId } from '../../ui/by-id.ts';
import { closeDrawer } from '../../ui/kit/drawer.ts';
import { initMobileNav } from '../../ui/kit/header.ts';
import { initGlobalSearch } from '../../ui/kit/search.ts';
import { toast } from '../../ui/toast.ts';
import { currentRoutes, labelOf } from './routes.ts';
import { startRouting, startSiteBar } from './shell.ts';

/** Admin mode only shows more links in this browser. It grants no right: the modules and the backend decide those. */
const adminKey = 'bv_admin';

const routes = currentRoutes.flatMap((group) => group.routes);
const adminRoutes = routes.filter(({ isAdmin }) => isAdmin);
const adminEnabled = () => readStored(adminKey) === '1';

function applyAdminVisibility() {
  for (const element of document.querySelectorAll<HTMLElement>('[data-admin]')) element.hidden = !adminEnabled();
  const searchable = [...routes.filter(({ isAdmin }) => !isAdmin), ...(adminEnabled() ? adminRoutes : [])];
  window.BV_SEARCH_INDEX = searchable.map((route) => ({
    label: labelOf(route),
    meta: route.meta,
    href: `#${route.name}`,
    // The link also leads back from a page that the module has opened in its place, where the hash stays the same.
    onSelect: () => document.querySelector<HTMLAnchorElement>(`[data-route="${route.name}"]`)!.click(),
  }));
}

function setAdminEnabled(isOn: boolean, [enabled, disabled] = ['Enabled', 'Disabled']) {
  if (isOn) writeStored(adminKey, '1');
  else removeStored(adminKey);
  applyAdminVisibility();
  toast({ title: 'Admin mode', description: adminEnabled() ? enabled : disabled });
}

function readAdminFromQuery() {
  const asked = new URLSearchParams(location.search).get('admin');
  if (asked !== null) setAdminEnabled(/^(1|true)$/i.test(asked.trim()), ['Enabled for this browser.', 'Disabled.']);
}

function wireAdminSwitches() {
  byId('hubLogo').addEventListener('click', ({ altKey }) => altKey && setAdminEnabled(!adminEnabled()));
  addEventListener('keydown', (event) => {
    if (!(event.ctrlKey && event.altKey && event.shiftKey && event.key.toLowerCase() === 'a')) return;
    event.preventDefault();
    setAdminEnabled(!adminEnabled());
  });
  byId('adminPill').addEventListener('click', () => {
    setAdminEnabled(false);
    if (adminRoutes.some(({ name }) => location.hash === `#${name}`)) location.hash = 'dashboard';
  });
}

readAdminFromQuery();
applyAdminVisibility();
startSiteBar({
  missing: () => toast({ title: 'Site ID required', description: 'Enter a site id to filter module pages.' }),
  refused: (description) => toast({ title: 'Site not applied', description, tone: 'bad' }),
  applied: () => toast({ title: 'Site applied', description: 'Site ID saved for this browser.' }),
  cleared: () => toast({ title: 'Cleared', description: 'Site filter removed.' }),
});
initMobileNav();
byId('hubNavigation').addEventListener('click', ({ target }) => (target as Element).closest('a') && closeDrawer());
initGlobalSearch();
wireAdminSwitches();
startRouting(currentRoutes, ({ isAdmin }) => !isAdmin || adminEnabled());
