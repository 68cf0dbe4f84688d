import { html } from 'lit-html';

export type Tone = 'good' | 'warn' | 'bad' | 'blue' | '';

export const badge = (text: unknown, tone: Tone = '') => html`<span class="bv-badge ${tone}">${text}</span>`;

/** The one mark of figures and records that are fixed or invented. In a page: `<span class="bv-sample">Sample data</span>`. */
export const sampleMark = html`<span class="bv-sample">Sample data</span>`;
