/**
 * Whoever works by keyboard loses their place when the element with the focus goes: a visitor is signed out, a record
 * deleted, "Try again" gives way to the list. This remembers the place. The function that it gives puts the focus on
 * what stands there now: on the next record itself, never on its button, or a second Enter would act on it too.
 */
export function rememberPlace(element = globalThis.document?.activeElement) {
  if (!element || element === document.body) return () => {};
  const place: [parent: Element, position: number][] = [];
  for (let part = element.closest('tr, li') ?? element; part.parentElement; part = part.parentElement) {
    place.push([part.parentElement, [...part.parentElement.children].indexOf(part)]);
  }
  return () => {
    if (element.isConnected || ![document.body, null].includes(document.activeElement as HTMLElement | null)) return;
    const [parent, position] = place.find(([{ isConnected }]) => isConnected)!;
    const isList = parent === place[0]![0];
    const heir = ((isList && (parent.children[position] ?? parent.lastElementChild)) || parent) as HTMLElement;
    if (heir === document.body) return;
    if (!heir.hasAttribute('tabindex')) heir.tabIndex = -1;
    heir.focus({ preventScroll: true });
  };
}
