/*
 * Turns templates into markup text that can be kept and edited, and sends such text to a printer
 * or a file. markupOf makes the text; printMarkup and downloadHtml both pass it through cleaned,
 * which loads the sanitiser when it is first needed.
 */
import { render } from 'lit-html';
import { tell } from '../../ui/dialogs.ts';
import { printDocument } from '../../ui/print-window.ts';
import { saveFile } from '../../ui/save-file.ts';

/** Documents are kept as markup that their user may edit. None is shown, printed or saved as a file uncleaned. */

export const cleaned = async (markup: string) => (await import('../../ui/sanitise.ts')).sanitised(markup);

/** One block to a line, for whoever edits it. */
export function markupOf(template: unknown) {
  const holder = document.createElement('div');
  render(template, holder);
  // The order matters: lit-html's comment markers go first, then runs of white space shrink to one
  // space, and only then are line breaks added, which the shrinking would otherwise undo.
  return holder.innerHTML
    .replace(/<!--.*?-->/g, '')
    .replace(/\s+/g, ' ')
    .replace(/(<\/(?:h\d|p|li|ul|ol)>|<[uo]l>) ?/g, '$1\n')
    .trim();
}

export async function printMarkup(title: string, markup: string) {
  // The cleaning is passed on as an unfinished promise. Awaiting it first would delay the call
  // past the press of the button, and browsers tend to block windows opened late.
  if (!(await printDocument(title, cleaned(markup))))
    await tell('Allow this site to open a window, then press Print again.');
}

export async function downloadHtml(title: string, fileName: string, markup: string) {
  const page = document.implementation.createHTMLDocument(title);
  const encoding = page.createElement('meta');
  encoding.setAttribute('charset', 'utf-8');
  // A full address, because a file opened from disk has no site to resolve a relative one against.
  const href = `${location.origin}/subcontractor/shared-responsive.css`;
  page.head.prepend(encoding, Object.assign(page.createElement('link'), { rel: 'stylesheet', href }));
  page.documentElement.lang = 'en-GB';
  page.body.className = 'bv-prose';
  page.body.style.cssText = 'font-family: Arial, sans-serif; padding: 16px';
  page.body.append(await cleaned(markup));
  saveFile(`${fileName}.html`, `<!doctype html>\n${page.documentElement.outerHTML}`, 'text/html;charset=utf-8');
}
