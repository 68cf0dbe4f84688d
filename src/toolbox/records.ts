/** Toolbox talks: the library's templates, and the card that says how serious a talk's occasion is. */

export type CardType = 'yellow' | 'red';

export interface ToolboxTemplate {
  id: number;
  title?: string;
  category?: string;
  trade?: string;
  duration_minutes?: number;
  usage_count?: number;
  introduction?: string;
  key_points?: string[];
  hazards?: string[];
  controls?: string[];
  ppe_required?: string[];
  legal_requirements?: string;
  discussion_questions?: string[];
}

export interface LearnedTemplate {
  template_id: string;
  template_name: string;
  use_count: number;
}

export type TemplateGroups = [category: string, templates: ToolboxTemplate[]][];

/** Categories stand in the order of their first template. */
export function groupByCategory(templates: readonly ToolboxTemplate[]): TemplateGroups {
  const groups = new Map<string, ToolboxTemplate[]>();
  for (const template of templates) {
    const { category = '' } = template;
    if (!groups.has(category)) groups.set(category, []);
    groups.get(category)!.push(template);
  }
  return [...groups];
}

export function filterTemplates(
  templates: readonly ToolboxTemplate[],
  wanted: { search: string; category: string; trade: string },
) {
  const search = wanted.search.toLowerCase();
  return templates.filter(
    ({ title, introduction, category, trade }) =>
      [title, introduction, category].some((text) => (text ?? '').toLowerCase().includes(search)) &&
      (!wanted.category || category === wanted.category) &&
      (!wanted.trade || trade === wanted.trade),
  );
}

export const tradesOf = (templates: readonly ToolboxTemplate[]) => [
  ...new Set(templates.flatMap(({ trade }) => (trade ? [trade] : []))),
];

/** A review without a score is never called good. */
export function complianceBand(score: number) {
  if (score >= 7) return { label: 'Good', tone: 'good' } as const;
  if (score >= 5) return { label: 'Needs Improvement', tone: 'warn' } as const;
  return { label: 'Critical Issues', tone: 'bad' } as const;
}
