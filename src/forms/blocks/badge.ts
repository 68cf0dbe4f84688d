/*
 * Describes a badge and binds it to its elements: the form calls show with each new state, and
 * collect reads the word back from the page. The element's text is the only place where the state
 * is kept.
 */
import type { Block, BoundBlock } from '../engine/definition.ts';

export type Tone = 'good' | 'warn' | 'bad';

/** A state worked out by the form, in a word, with a line that explains it. */
export interface BadgeBlock extends Block<string> {
  kind: 'badge';
  label?: string;
  text: string;
  tone?: Tone;
  detail?: string;
}

export interface BoundBadge extends BoundBlock<string> {
  show(text: string, tone?: Tone, detail?: string): void;
}

export const badge = (options: Omit<BadgeBlock, 'kind' | 'bind'>): BadgeBlock => ({
  kind: 'badge',
  ...options,
  bind(root): BoundBadge {
    const word = root.querySelector<HTMLElement>('.badge')!;
    const line = root.querySelector<HTMLElement>('.detail')!;
    // Leaving out the detail clears the line of the state before.
    const show: BoundBadge['show'] = (text, tone, detail = '') => {
      word.textContent = text;
      // Rebuilds the whole class list, so an earlier tone cannot remain: "warn" gives "bv-badge
      // badge warn", no tone gives "bv-badge badge".
      word.className = ['bv-badge badge', tone].filter(Boolean).join(' ');
      line.textContent = detail;
    };
    return {
      show,
      collect: () => word.textContent,
      // Returns to the state given in the options.
      reset: () => show(options.text, options.tone, options.detail),
    };
  },
});
