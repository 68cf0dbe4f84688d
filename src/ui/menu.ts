import { html, nothing } from 'lit-html';

/** A record's actions: one in sight, the others in a menu, and there the destructive ones apart. */

export interface MenuAction {
  label: string;
  /** Gets the button that stays in sight, for `whileBusy`. */
  run?: (button: HTMLButtonElement) => unknown;
  /** A link in place of a button. */
  href?: string;
  opensNewTab?: boolean;
  isDestructive?: boolean;
}

type Offered = MenuAction | false | undefined;

/** The first action is the main one. `name` tells a screen reader whose menu it is. */
export function recordActions(name: string, actions: readonly Offered[]) {
  const [main, ...others] = actions.filter((action) => !!action);
  if (!main) return nothing;
  return html`<div class="bv-actions">
    ${control(main, `bv-btn small ${main.isDestructive ? 'destructive' : ''}`, (button) => button)}
    ${others.length > 0 ? menu(`More for ${name}`, others) : nothing}
  </div>`;
}

/** Without a `face` the button shows three dots. */
export function menu(label: string, actions: readonly Offered[], face?: string) {
  const offered = actions.filter((action) => !!action);
  const opener = (item: HTMLElement) => item.closest('.bv-menu')!.querySelector('button')!;
  const items = (areDestructive: boolean) =>
    offered
      .filter(({ isDestructive = false }) => isDestructive === areDestructive)
      .map((action) => control(action, areDestructive ? 'destructive' : '', opener));
  return html`<div class="bv-menu">
    <button
      type="button"
      class="bv-btn ${face ? '' : 'small dots'}"
      aria-label=${face ? nothing : label}
      aria-expanded="false"
      @click=${toggleMenu}
    >
      ${face}
    </button>
    <div class="bv-card" role="group" aria-label=${label} hidden>${items(false)}${items(true)}</div>
  </div>`;
}

const control = (action: MenuAction, classes: string, inSight: (pressed: HTMLButtonElement) => HTMLButtonElement) =>
  action.href
    ? html`<a class=${classes} href=${action.href} target=${action.opensNewTab ? '_blank' : nothing} rel="noopener"
        >${action.label}</a
      >`
    : html`<button
        type="button"
        class=${classes}
        @click=${({ currentTarget }: Event) => action.run?.(inSight(currentTarget as HTMLButtonElement))}
      >
        ${action.label}
      </button>`;

let closeOpenMenu: (() => void) | undefined;

/** For the button of a `.bv-menu`; the list is the element after it. */
export function toggleMenu({ currentTarget }: Event) {
  const button = currentTarget as HTMLButtonElement;
  const list = button.nextElementSibling as HTMLElement;
  const wasOpen = !list.hidden;
  closeOpenMenu?.();
  if (wasOpen) return;

  const listening = new AbortController();
  const whileOpen = { signal: listening.signal, capture: true };
  const close = () => {
    listening.abort();
    if (list.contains(document.activeElement)) button.focus({ preventScroll: true });
    list.hidden = true;
    button.setAttribute('aria-expanded', 'false');
    closeOpenMenu = undefined;
  };
  closeOpenMenu = close;
  list.hidden = false;
  button.setAttribute('aria-expanded', 'true');
  place(list, button);

  addEventListener('click', ({ target }) => button.contains(target as Node) || close(), whileOpen);
  addEventListener('focusin', ({ target }) => button.parentElement!.contains(target as Node) || close(), whileOpen);
  for (const move of ['scroll', 'resize']) addEventListener(move, () => place(list, button), whileOpen);
  addEventListener('keydown', (event) => answerKey(event, list, close), whileOpen);
}

function answerKey(event: KeyboardEvent, list: HTMLElement, close: () => void) {
  const items = [...list.children] as HTMLElement[];
  const position = items.indexOf(document.activeElement as HTMLElement);
  if (event.key === 'Escape') close();
  else if (event.key === 'ArrowDown') items[(position + 1) % items.length]?.focus();
  else if (event.key === 'ArrowUp') items.at(Math.max(position, 0) - 1)?.focus();
  else return;
  event.preventDefault();
  event.stopPropagation();
}

/** Fixed to the window, so that no scrolling table cuts it off; above its button where there is no room below. */
function place(list: HTMLElement, button: HTMLElement) {
  const { top, bottom, right } = button.getBoundingClientRect();
  const gap = 4;
  const fitsBelow = bottom + list.offsetHeight + 2 * gap < innerHeight;
  list.style.top = `${Math.max(gap, fitsBelow ? bottom + gap : top - gap - list.offsetHeight)}px`;
  list.style.left = `${Math.max(gap, right - list.offsetWidth)}px`;
}
