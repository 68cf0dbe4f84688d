import type { Block, BoundBlock, Field, FormPage, Part, Row } from './definition.ts';

export const isBlock = (part: Part): part is Block => 'bind' in part;
export const isField = (part: Part): part is Field => part.kind === undefined || part.kind === 'field';

/** Makes the blocks among these parts work, each in its own element, and adds them to `bound` under their names. */
export function bindBlocks(
  parts: readonly Part[],
  bound: Map<string, BoundBlock>,
  container: HTMLElement,
  page: FormPage,
  row?: Row,
) {
  const found = parts.filter(isBlock).map((block) => {
    const element = container.querySelector<HTMLElement>(`[data-block="${block.name}"]`);
    if (!element) throw new Error(`Nothing was drawn for the block "${block.name}"`);
    return { block, element };
  });
  for (const { block, element } of found) bound.set(block.name, block.bind(element, page, row));
}
