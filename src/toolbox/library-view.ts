import { html, nothing } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import type { CompanyBranding } from '../company/records.ts';
import { backendBase, joinUrl } from '../runtime/base.ts';
import { safeArray } from '../runtime/text.ts';
import { badge } from '../ui/badge.ts';
import { tell } from '../ui/dialogs.ts';
import { emptyList } from '../ui/list-card.ts';
import { growingList } from '../ui/table.ts';
import type { TemplateGroups, ToolboxTemplate } from './records.ts';

type Open = (template: ToolboxTemplate) => void;

export function templateGroups(groups: TemplateGroups, open: Open) {
  if (groups.length === 0) return emptyList('📭 No templates found matching your criteria');
  const length = groups.reduce((sum, [, templates]) => sum + templates.length, 0);
  return growingList({ length, view: (shown) => [...categorySections(groups, shown, open)] });
}

function* categorySections(groups: TemplateGroups, room: number, open: Open) {
  for (const [category, templates] of groups) {
    if (room <= 0) return;
    yield html`<section class="bv-grid">
      <div class="bv-row">
        <h2>${category || 'Other'}</h2>
        ${badge(`${templates.length} templates`)}
      </div>
      <div class="templates">
        ${repeat(
          templates.slice(0, room),
          ({ id }) => id,
          (template) => templateCard(template, open),
        )}
      </div>
    </section>`;
    room -= templates.length;
  }
}

function templateCard(template: ToolboxTemplate, open: Open) {
  const { title, trade, duration_minutes, usage_count, introduction } = template;
  return html`<article class="bv-card bv-cardBody template" @click=${() => open(template)}>
    <h3>${title}</h3>
    <p class="bv-chips">
      ${trade ? html`<span>${trade}</span>` : nothing}<span>⏱️ ${duration_minutes ?? '—'} mins</span
      ><span>✅ ${usage_count ?? 0} uses</span>
    </p>
    <p>${(introduction ?? '').slice(0, 150)}...</p>
    <button class="bv-btn">📄 Use This Template<span class="bv-visuallyHidden">: ${title}</span></button>
  </article>`;
}

const list = (entries: unknown) =>
  html`<ul>
    ${safeArray(entries).map((entry) => html`<li>${entry}</li>`)}
  </ul>`;

const pdfMessage = `🎉 Generating branded PDF...

This will create a professional PDF with:
• Your company logo and details
• Full template content
• Sign-in sheet for attendees
• HSE compliant formatting`;

const wordMessage = '📝 Exporting to Word format...\n\nYou can edit the document before printing.';

export function templateDetail(template: ToolboxTemplate, brandingSection: unknown, close: () => void) {
  const sections = {
    '📖 Introduction': html`<p class="bv-lines">${template.introduction}</p>`,
    '🎯 Key Points': list(template.key_points),
    '⚠️ Hazards': list(template.hazards),
    '🛡️ Control Measures': list(template.controls),
    '🦺 PPE Required': list(template.ppe_required),
    '⚖️ Legal Requirements': html`<p class="bv-lines">${template.legal_requirements}</p>`,
    '💬 Discussion Questions': list(template.discussion_questions),
  };
  return html`<div>
      <div class="bv-dialogHead">
        <h2>${template.title}</h2>
        <button class="bv-btn" aria-label="Close" @click=${close}>×</button>
      </div>
      <p class="bv-chips">
        ${[template.category, template.trade, `⏱️ ${template.duration_minutes ?? '—'} minutes`].map((text) => (text ? html`<span>${text}</span>` : nothing))}
      </p>
      ${Object.entries(sections).map(
        ([heading, content]) =>
          html`<section>
            <h3>${heading}</h3>
            ${content}
          </section>`,
      )}
      ${brandingSection}
      <p class="bv-meta">The two exports are announcements only: no file is made yet.</p>
    </div>
    <div class="bv-dialogButtons">
      <button class="bv-btn" @click=${() => tell(wordMessage)}>📝 Export to Word</button>
      <button class="bv-btn primary" @click=${() => tell(pdfMessage)}>📄 Generate Branded PDF</button>
    </div>`;
}

export function brandingView(branding: Partial<CompanyBranding> | undefined, companyId: string) {
  const { company_name, address_line1, city, postcode, logo_url } = branding ?? {};
  const logo = logo_url?.startsWith('/') ? joinUrl(backendBase(), logo_url) : logo_url;
  return html`<section class="bv-grid">
    <h3>Company Branding</h3>
    <div class="bv-row">
      <div class="logoBox">${logo ? html`<img src=${logo} alt="Company logo" />` : 'Your Logo'}</div>
      <div>
        <b>${branding ? company_name : 'Your Company Name'}</b>
        <p class="bv-meta">
          ${branding ? [address_line1, city, postcode].join(' ') : 'Company details will appear here'}
        </p>
      </div>
      <a class="bv-btn small end" href="/safety-hub/company-branding?company_id=${encodeURIComponent(companyId)}"
        >✏️ Edit Company Branding</a
      >
    </div>
  </section>`;
}
