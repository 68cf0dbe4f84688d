import type { CompanyBranding } from '../company/records.ts';
import { patienceFor } from '../drive/records.ts';
import { patienceForAi } from '../rams/records.ts';
import { apiData, apiFetch, type ApiOptions, refusalText } from '../runtime/request.ts';
import { asRecord, safeArray } from '../runtime/text.ts';
import {
  type CardType,
  groupByCategory,
  type LearnedTemplate,
  type TemplateGroups,
  type ToolboxTemplate,
} from './records.ts';

interface Catalogue {
  templates: ToolboxTemplate[];
  count: number;
  categories: string[];
  by_category: Record<string, ToolboxTemplate[]>;
}

export async function requestCatalogue() {
  const reply = await apiData<Partial<Catalogue>>('/api/toolbox-library/templates');
  if (!['templates', 'categories', 'by_category'].every((field) => field in reply))
    throw new Error('This is no catalogue');
  const templates = safeArray<ToolboxTemplate>(reply.templates);
  const groups: TemplateGroups = reply.by_category
    ? // As a key of JSON, the lack of a category reads "null".
      Object.entries(reply.by_category).map(([name, group]) => [name === 'null' ? '' : name, safeArray(group)])
    : groupByCategory(templates);
  const categories = safeArray<string>(reply.categories).filter(Boolean);
  return { templates, count: reply.count ?? templates.length, categories, groups };
}

export const requestBranding = (companyId: string) =>
  apiData<{ branding?: Partial<CompanyBranding> }>(`/api/toolbox-library/branding/${encodeURIComponent(companyId)}`)
    .then(({ branding }) => branding)
    .catch(() => undefined);

export const countUse = (id: number, company_id: string) =>
  void apiFetch(`/api/toolbox-library/templates/${encodeURIComponent(id)}/use`, {
    method: 'POST',
    body: { company_id },
  }).catch(() => {});

export const requestTalk = (risk_explanation: string, card_type: CardType) =>
  apiData<{ toolbox_talk?: string }>('/toolbox/ai-generate', {
    method: 'POST',
    body: { risk_explanation, card_type },
    patience: patienceForAi,
  });

/** What any of the AI safety hub's requests may answer. */
export interface AiReply {
  error?: string;
  message?: string;
  ai_analysis?: string;
  toolbox_talk?: string;
  briefing?: string;
  updated_html?: string;
  review?: string;
  compliance_score?: number;
  regulations_checked?: string[];
  trade_type?: string;
  template_id?: string;
}

/** A photo goes inside the text, and a template may be a file. */
const sizeOf = (body: object) =>
  body instanceof FormData ? new Blob([...body.values()]).size : JSON.stringify(body).length;

/** A refusal with a reason is a reply with `error`. Whatever else is no proper answer throws. */
export async function askAi(path: string, body: object, through?: ApiOptions['through']): Promise<AiReply> {
  const { ok, status, data } = await apiFetch<AiReply>(path, {
    method: 'POST',
    body,
    through,
    patience: patienceFor({ size: sizeOf(body) }),
  });
  if (data.error) return { error: refusalText(data, status) };
  if (!ok || 'raw' in asRecord(data)) throw new Error(refusalText(data, status));
  return data;
}

export const learnedTemplates = (company_id: string) =>
  apiData<{ templates?: LearnedTemplate[] }>('/api/rams/list-templates', { query: { company_id } });
