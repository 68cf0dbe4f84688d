import type { Block } from '../engine/definition.ts';

/** Boxes of which any number can be ticked. The record lists the ticked ones. */
export interface TicksBlock extends Block<string[]> {
  kind: 'ticks';
  label: string;
  items: readonly string[];
}

export const ticks = (options: Omit<TicksBlock, 'kind' | 'bind'>): TicksBlock => ({
  kind: 'ticks',
  ...options,
  bind(root) {
    const boxes = [...root.querySelectorAll('input')];
    return {
      collect: () => boxes.filter(({ checked }) => checked).map(({ value }) => value),
      reset: () => boxes.forEach((box) => (box.checked = false)),
    };
  },
});
