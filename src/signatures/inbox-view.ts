import { html, nothing, type TemplateResult } from 'lit-html';
import { templateContent } from 'lit-html/directives/template-content.js';
import { asText } from '../runtime/text.ts';
import { signableDocuments, type SignatureInboxItem, signOffAddress } from './records.ts';

/** How the signature inbox looks: what an operative has to sign, or has signed lately. */

export const inboxFilters = [
  ['outstanding', 'All outstanding'],
  ['rams', 'RAMS'],
  ['toolbox', 'Toolbox Talks'],
  ['permits', 'Permits'],
  ['signed_recent', 'Signed recently'],
] as const;
export type InboxFilter = (typeof inboxFilters)[number][0];

function kindOf(item: SignatureInboxItem): string {
  const kind = asText(item.doc_type).toUpperCase();
  return signableDocuments[kind as keyof typeof signableDocuments] ?? (kind || 'Document');
}

const dayFormat = new Intl.DateTimeFormat([], { day: '2-digit', month: 'short', year: 'numeric' });

function issueDate(value: unknown): string {
  const date = new Date(asText(value));
  if (Number.isNaN(date.getTime())) return asText(value) || '—';
  return dayFormat.format(date);
}

/** The page brings the drawings along, so that they need no request. */
const icon = (id: string) => templateContent(document.getElementById(id) as HTMLTemplateElement);

const statuses: Record<string, { label: string; tone: string }> = {
  PENDING: { label: 'Outstanding', tone: 'warn' },
  SIGNED: { label: 'Signed', tone: 'good' },
};

export function documentCard(item: SignatureInboxItem, returnTo: string): TemplateResult {
  const status = asText(item.status).toUpperCase();
  const { label, tone } = statuses[status] ?? { label: status, tone: '' };
  const title = asText(item.title) || `${kindOf(item)} #${asText(item.doc_id)}`;
  const version = item.version || 1;
  const address = signOffAddress({
    doc_type: asText(item.doc_type).toUpperCase(),
    doc_id: asText(item.doc_id),
    version,
    operative_id: item.operative_id,
    return_to: returnTo,
  });
  return html`<article class="bv-card document">
    <div class="bv-row">
      <span class="bv-meta marked">${icon('documentIcon')}${kindOf(item)}</span>
      <span class="bv-badge end ${tone}">${label}</span>
    </div>
    <h2>${title}</h2>
    <p class="marked">${icon('siteIcon')}${asText(item.site_name) || 'Site —'}</p>
    <p class="bv-meta">Version: ${version} · Date issued: ${issueDate(item.date_issued || item.created_at)}</p>
    <div class="buttons">
      ${
        status === 'PENDING'
          ? html`<a class="bv-btn primary" href=${address} aria-label="Sign now: ${title}">Sign now</a>`
          : nothing
      }
      <a class="bv-btn" href=${address} target="_blank" rel="noopener" aria-label="Open: ${title}">Open</a>
    </div>
  </article>`;
}

export const notice = (heading: string, advice: string) =>
  html`<div class="bv-empty" role="status">
    <b>${heading}</b>
    <p>${advice}</p>
  </div>`;

export const loading = html`<p class="bv-visuallyHidden" role="status">Loading…</p>
  ${[1, 2].map(() => html`<div class="bv-card document"><span class="bv-skeleton" style="height: 150px"></span></div>`)}`;
