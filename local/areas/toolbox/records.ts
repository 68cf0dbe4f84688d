import type { Paper } from '../../paper.ts';
import { kind } from '../../store.ts';
import { allOf, regulationsOf, type Topic } from './topics.ts';

export { allOf, regulationsOf, type Topic, topicsFor, topicsNamedIn, warningFor } from './topics.ts';

/** How often a company has opened a template of the library. */
export const templateUses = kind<{ template_id: number }>('toolbox_template_uses');

export const writeTalk = (
  title: string,
  occasion: string,
  found: readonly Topic[],
  facts: Paper['facts'],
  ppe = allOf(found, 'ppe'),
): Paper => ({
  title,
  facts,
  sections: [
    ...(occasion ? [{ heading: 'Why we are talking', text: occasion }] : []),
    ...found.map(({ title, introduction, controls }) => ({ heading: title, text: introduction, items: controls })),
    { heading: 'Hazards', items: allOf(found, 'hazards') },
    { heading: 'PPE', items: ppe },
    { heading: 'The law', items: regulationsOf(found) },
    { heading: 'Questions for the team', items: allOf(found, 'questions') },
  ],
});
