import { html, render } from 'lit-html';
import { byId } from '../../ui/by-id.ts';
import { tell } from '../../ui/dialogs.ts';
import type { LearnedTemplate } from '../records.ts';
import { learnedTemplates } from '../requests.ts';

/** The company's own RAMS styles that the backend has learned. The chosen one goes with every RAMS from then on. */

export let selectedTemplateId: string | undefined;

function useTemplate(id: string) {
  selectedTemplateId = id;
  byId('ramsMode').click();
  void tell('Template selected! Fill in activity details and generate RAMS using this template style.');
}

const templateRow = ({ template_id, template_name, use_count }: LearnedTemplate) =>
  html`<li>
    <div><b>${template_name}</b><span class="bv-meta">ID: ${template_id} | Used: ${use_count} times</span></div>
    <button class="bv-btn small" @click=${() => useTemplate(template_id)}>✨ Use This Template</button>
  </li>`;

export async function loadTemplateList(companyId: string) {
  const reply = await learnedTemplates(companyId).catch(() => undefined);
  if (!reply) return;
  render(
    reply.templates?.length
      ? html`<h2>📚 Your Templates:</h2>
          <ul class="bv-list">
            ${reply.templates.map(templateRow)}
          </ul>`
      : 'No templates saved yet.',
    byId('templateList'),
  );
}
