import { html } from 'lit-html';
import { tell } from '../ui/dialogs.ts';
import { printDocument } from '../ui/print-window.ts';

/** What the works pack and the competence pack have in common on paper. */

export async function print(title: string, content: unknown) {
  const paper = Promise.resolve(content).then((boxes) => html`<div class="highwaysPaper">${boxes}</div>`);
  if (!(await printDocument(title, paper))) {
    await tell('The browser did not open the print window. Allow pop-ups for this site, then try again.');
  }
}

export const box = (heading: string, content: unknown) =>
  html`<section>
    <h2>${heading}</h2>
    ${content}
  </section>`;
export const line = (label: string, value: unknown) => html`<div><b>${label}</b> ${value}</div>`;
export const lines = (text = '') => html`<div class="typed">${text}</div>`;
export const bullets = (items: readonly string[]) =>
  html`<ul>
    ${items.map((item) => html`<li>${item}</li>`)}
  </ul>`;
