import { html } from 'lit-html';

/** Plain text with its line breaks, and **two asterisks** as bold. Nothing else in it is markup. */
export const richText = (text: unknown) =>
  html`<span class="bv-lines"
    >${String(text ?? '')
      .split(/\*\*(.+?)\*\*/s)
      .map((piece, position) => (position % 2 ? html`<strong>${piece}</strong>` : piece))}</span
  >`;
