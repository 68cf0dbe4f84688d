import { html } from 'lit-html';
import { badge } from '../ui/badge.ts';
import { initials } from '../ui/formats.ts';
import { badgeOf } from './records.ts';

export function statusBadge(status: string) {
  const { label, tone } = badgeOf(status);
  return badge(label, tone);
}

/** The first letter of the name picks one of eight colours. */
export const avatar = (name = '') =>
  html`<span class="avatar" aria-hidden="true" style="--shade: ${(name.charCodeAt(0) || 0) % 8}"
    >${initials(name) || '--'}</span
  >`;

export const figures = (counts: Record<string, number>) =>
  Object.entries(counts).map(
    ([label, count]) => html`<div class="bv-card figure"><span class="bv-meta">${label}</span><b>${count}</b></div>`,
  );
