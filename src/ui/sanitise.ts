import DOMPurify from 'dompurify';

/**
 * The one way in for markup from the backend, an editor or a file. It weighs 9 KB: load it with `import()` where a
 * screen can start without it.
 */

const allowed = {
  ALLOWED_TAGS: [
    ...'h1 h2 h3 h4 h5 h6 p div span section article header footer blockquote pre code br hr'.split(' '),
    ...'b strong i em u s small sub sup mark a img figure figcaption'.split(' '),
    ...'ul ol li dl dt dd table caption thead tbody tfoot tr th td'.split(' '),
  ],
  // Neither ids nor classes nor styles: with them a text could pass for a part of the screen, or cover it.
  ALLOWED_ATTR: 'href src alt title width height colspan rowspan scope start'.split(' '),
  ALLOW_DATA_ATTR: false,
  ALLOW_ARIA_ATTR: false,
};

DOMPurify.addHook('afterSanitizeAttributes', (node) => {
  if (node.tagName !== 'A') return;
  node.setAttribute('target', '_blank');
  node.setAttribute('rel', 'noopener noreferrer');
});

/** Nodes for a template or `replaceChildren`. Show them inside `.bv-prose`. */
export const sanitised = (markup: string) =>
  DOMPurify.sanitize(markup, { ...allowed, RETURN_DOM_FRAGMENT: true }) ?? new DocumentFragment();

/** The same as text, to be stored or saved as a file. */
export const sanitisedText = (markup: string) => DOMPurify.sanitize(markup, allowed);
