import { whileBusy } from './busy.ts';

/** What a button does; a word for the time of its request keeps it from being pressed twice. */
export interface Action {
  run: () => unknown;
  busy?: string;
}

/** Lets each button with `data-do` in there do the action of that name. */
export function wireActions(root: HTMLElement, actions: Record<string, Action>) {
  root.addEventListener('click', ({ target }) => {
    const button = (target as Element).closest<HTMLButtonElement>('button[data-do]');
    const action = actions[button?.dataset.do ?? ''];
    if (!button || !action) return;
    if (action.busy) void whileBusy(button, action.busy, async () => action.run());
    else void action.run();
  });
}
