import { html, render } from 'lit-html';
import { dressLikeThisPage } from './own-window.ts';

/**
 * Opens a document in a window of its own and prints it, once its pictures are there. The kit's classes and the
 * page's style sheets hold in it. Call it while a press is being answered; false when the browser refused the window.
 */
export async function printDocument(title: string, content: unknown, windowFeatures = ''): Promise<boolean> {
  const view = window.open('', '_blank', windowFeatures);
  if (!view) return false;
  const dressed = dressLikeThisPage(view.document, title);
  render(html`<main class="bv-document">${await content}</main>`, view.document.body);
  await Promise.allSettled([dressed, ...[...view.document.images].map((picture) => picture.decode())]);
  view.focus();
  view.print();
  return true;
}
