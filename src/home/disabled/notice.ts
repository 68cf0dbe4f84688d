/** Says in place of a screen that its module is not there yet. */

export interface ModuleNotice {
  title?: string;
  message?: string;
  backHref?: string;
  backLabel?: string;
  /**
   * Null or left out shows the hint; otherwise the value's truthiness decides, so 0 hides it.
   */
  showAdminHint?: unknown;
}

/**
 * Empty strings fall back to the general words just as missing ones do, because || is used for
 * them and not ??.
 */
export function BVRenderModuleDisabled({ title, message, backHref, backLabel, showAdminHint }: ModuleNotice = {}) {
  const heading = String(title || 'Module not enabled yet');
  document.title = heading;
  // A script in the page's head runs before there is a body.
  if (!document.body) return;

  const main = document.createElement('main');
  Object.assign(main.style, { maxWidth: '900px', margin: '40px auto 0', padding: '0 16px' });
  // Text goes in through textContent, so markup in a message appears as plain characters and
  // creates no elements.
  const add = (name: string, text: unknown) => {
    const element = document.createElement(name);
    element.textContent = String(text);
    element.style.marginBottom = '16px';
    main.append(element);
    return element;
  };
  add('h1', heading);
  add('p', message || 'This module is not enabled yet.');
  if (showAdminHint ?? true) add('p', 'Ask your admin to enable this module.');
  const back = add('a', backLabel || 'Back to Dashboard');
  back.setAttribute('href', String(backHref || '/subcontractor/subcontractor-dashboard'));
  Object.assign(back.style, { display: 'inline-block', padding: '10px 0', fontWeight: '700', textDecoration: 'none' });

  Object.assign(document.body.style, { margin: '0', fontFamily: 'system-ui, sans-serif' });
  // The new main takes the place of everything in the body, so a second call replaces the first
  // notice instead of adding to it.
  document.body.replaceChildren(main);
}

declare global {
  interface Window {
    BVRenderModuleDisabled?: typeof BVRenderModuleDisabled;
  }
}

export const publishModuleNotice = () => void (window.BVRenderModuleDisabled = BVRenderModuleDisabled);
