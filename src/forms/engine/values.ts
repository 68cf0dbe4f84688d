import type { BoundBlock, Values } from './definition.ts';

type Control = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

const isControl = (element: Element | null): element is Control => Boolean(element?.matches('input, select, textarea'));
const isTick = (control: Control): control is HTMLInputElement => control.type === 'checkbox';

/** Reads and writes what stands on the page, or in one added row. `find` knows where a name belongs there. */
export function valuesOf(
  element: HTMLElement,
  find: (name: string) => HTMLElement | null,
  blocks: ReadonlyMap<string, BoundBlock>,
): Values {
  const field = (name: string) => {
    const found = find(name);
    if (!isControl(found)) throw new Error(`There is no field "${name}"`);
    return found;
  };
  const block = (name: string) => {
    const bound = blocks.get(name);
    if (!bound) throw new Error(`There is no block "${name}"`);
    return bound;
  };
  const answer = (name: string): unknown => {
    if (blocks.has(name)) return block(name).collect();
    const control = field(name);
    if (isTick(control)) return control.checked;
    const isTyped = control.type === 'text' || control.type === 'textarea';
    return isTyped && !('verbatim' in control.dataset) ? control.value.trim() : control.value;
  };
  return {
    element,
    field,
    value: (name) => field(name).value,
    text: (name) => field(name).value.trim(),
    ticked: (name) => (field(name) as HTMLInputElement).checked,
    set(name, value) {
      const found = find(name);
      if (!found) throw new Error(`There is no "${name}"`);
      if (!isControl(found)) found.textContent = String(value);
      else if (isTick(found)) found.checked = Boolean(value);
      else found.value = String(value);
    },
    block: <Bound extends BoundBlock>(name: string) => block(name) as Bound,
    answer,
    pick: (...names) => Object.fromEntries(names.map((name) => [name, answer(name)])),
  };
}
