import { byId, input, write } from '../../ui/by-id.ts';
import { applySite, clearSite, currentSite } from '../../ui/hub-site.ts';
import { setHeader } from '../../ui/kit/header.ts';
import { whenSubmitted } from '../../ui/submit.ts';
import { mayDiscard } from '../../ui/unsent.ts';
import { modules, type RouteGroup, type SafetyHubRoute } from './routes.ts';

/** What both shells do: show the module that the hash names, and keep the current site. */

const frame = byId<HTMLIFrameElement>('moduleFrame');
const hashOf = ({ name }: SafetyHubRoute) => `#${name}`;

/** Replacing adds no step of the frame's own to the history, so that Back takes one press for each module. */
const showInFrame = (page: string) => frame.contentWindow!.location.replace(page);

/**
 * A frame that was taken out and put back has no history, and the browser does not ask about its entries. Else "Back"
 * would move the frame by itself, beside the shell: two questions at once, and whoever stays may lose the entries.
 */
const renewFrame = () => frame.replaceWith(frame);

/** Undefined while the frame shows another origin. */
function pageInFrame() {
  return frame.contentDocument?.location.pathname;
}

/** The browser will ask before the module goes, and whoever has entries there may stay. */
function isModuleHeld() {
  const leaving = new Event('beforeunload', { cancelable: true });
  return frame.contentDocument?.defaultView?.dispatchEvent(leaving) === false;
}

export function startRouting(groups: readonly RouteGroup[], mayShow: (route: SafetyHubRoute) => boolean = () => true) {
  const routes = groups.flatMap((group) => group.routes);
  const home = routes[0]!;
  const routeTo = (page?: string) => routes.find(({ name }) => modules[name].page === page);
  let active = home;

  function mark(route: SafetyHubRoute) {
    active = route;
    for (const link of document.querySelectorAll<HTMLAnchorElement>('.bv-nav a')) {
      link.setAttribute('aria-current', link.hash === hashOf(route) ? 'page' : 'false');
    }
    document.querySelector('.legacy [aria-current="page"]')?.scrollIntoView({ block: 'nearest', inline: 'center' });
    setHeader(modules[route.name]);
    frame.title = modules[route.name].title;
  }

  function setActive(hash: string) {
    const named = routes.find((route) => hashOf(route) === hash) ?? home;
    const route = mayShow(named) ? named : home;
    const isHeld = isModuleHeld();
    if (isHeld || !hash || route !== named) history.replaceState(null, '', hashOf(isHeld ? active : route));
    if (!isHeld) {
      mark(route);
      renewFrame();
    }
    showInFrame(modules[route.name].page);
  }

  function navigateFrame(page: string) {
    const route = routeTo(page);
    if (!route) return showInFrame(page);
    // Setting `location.hash` would activate the route a second time, through its event.
    if (location.hash !== hashOf(route)) history.pushState(null, '', hashOf(route));
    setActive(hashOf(route));
  }

  // A module may lead to another by a link of its own, or go after all; the header must not go on naming the first.
  frame.addEventListener('load', () => {
    const route = routeTo(pageInFrame());
    if (!route || route === active || !mayShow(route)) return;
    history.replaceState(null, '', hashOf(route));
    mark(route);
  });
  byId('hubNavigation').addEventListener('click', ({ target }) => {
    const isActiveLink = (target as Element).closest('a')?.hash === location.hash;
    if (isActiveLink && pageInFrame() !== modules[active.name].page) setActive(location.hash);
  });
  addEventListener('hashchange', () => setActive(location.hash));
  Object.assign((window.BV ??= {}), { navigateFrame });
  setActive(location.hash);
}

interface SiteBarMessages {
  missing: () => unknown;
  refused: (reason: string) => unknown;
  applied?: () => unknown;
  cleared?: () => unknown;
}

const siteOfModule = () => frame.contentDocument?.documentElement.dataset.site ?? currentSite();

/** Asked before the site changes: whoever stays for the module's entries stays on their site, too. */
const isModuleGivenUp = async () => !isModuleHeld() || (await mayDiscard());

/** Without the query of its address, in which a link may have named another site and a hazard of it. */
function loadModuleAnew() {
  const page = pageInFrame();
  // One that is still on its way will read the new site by itself.
  if (!page?.startsWith('/')) return;
  renewFrame();
  showInFrame(page);
}

/** The header names the site that the module works on, and only "Apply" and "Clear" change the site of the hub. */
export function startSiteBar({ missing, refused, applied, cleared }: SiteBarMessages) {
  const field = input('siteId');

  function showSite({ isTyping = false } = {}) {
    const site = siteOfModule();
    write('shownSite', `Site ${site}`);
    if (!isTyping) field.value = site;
  }
  const followModule = () => showSite({ isTyping: document.activeElement === field });

  async function apply() {
    const site = field.value.trim();
    if (!site) return missing();
    if (!(await isModuleGivenUp())) return showSite();
    if (!applySite(site)) {
      showSite();
      return refused('The site could not be saved: this device has no room left.');
    }
    loadModuleAnew();
    applied?.();
  }

  async function clear() {
    if (!(await isModuleGivenUp())) return;
    clearSite();
    field.value = '';
    loadModuleAnew();
    cleared?.();
  }

  showSite();
  frame.addEventListener('load', () => {
    const module = frame.contentDocument?.documentElement;
    if (module) {
      // One that does not say it has read the applied site.
      module.dataset.site ??= currentSite();
      new MutationObserver(followModule).observe(module, { attributeFilter: ['data-site'] });
    }
    followModule();
  });
  // Whoever has typed a site and goes on in the module has not applied it.
  addEventListener('blur', () => document.activeElement === frame && showSite());
  whenSubmitted(byId<HTMLFormElement>('siteBar'), apply);
  byId('clearSite').addEventListener('click', clear);
  // On a phone the site bar is folded away, for the module needs the room.
  byId('showTools').addEventListener('click', () => {
    byId('showTools').setAttribute('aria-expanded', String(byId('hubTools').classList.toggle('open')));
  });
}
